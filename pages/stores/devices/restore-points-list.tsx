/*
 * Lists the backups of the chosen year and turns the opening of a row into a question for the
 * parent to ask. The rows come from a query that tries again by itself after a failure. Once the
 * user agrees, restoreBackup gets the row, whether this is the main device, and a function that
 * asks for the PIN, whose dialog is rendered beside the grid.
 */
import { useQuery } from '@tanstack/react-query';
import type { RefObject } from 'react';
import { ReportGrid } from '~/kit/grid/report-grid';
import { listBackups } from '~/runtime/control/control-client';
import { ControlServiceError } from '~/runtime/control/control-request';
import { showActionError, showActionNotice } from '../action-state';
import { restoreBackup } from '../device-actions';
import { isMainDeviceHere } from '../main-device';
import type { DecisionInput } from '../open-decision';
import type { AfterOpen } from '../open-year';
import { type RestorePointRow, restorePoints } from '../restore-points';
import type { StoreDirectory } from '../store-directory';
import type { Question } from './confirmation';
import { useRestorePin } from './restore-pin';
import { restorePointColumns } from './restore-point-columns';
import { restoreQuestion } from './restore-question';
import { useShownBackup } from './store-facts';

interface RestorePointsListProps {
  account: StoreDirectory;
  input: DecisionInput;
  gridRef: RefObject<HTMLDivElement | null>;
  onOpened: AfterOpen;
  onQuestion: (question: Question) => void;
}

/**
 * Applies only while the query stands in error; a successful read ends the polling.
 */
const AGAIN_AFTER_MS = 3000;

/** Whoever has damaged books and no internet finds the way out here only, and has to know what to wait for. */
function unreadText(error: Error): string {
  // Status 0 counts as no answer at all, and only then is the user told to wait. An error with
  // status 403, for example, shows its message alone.
  const isSilent = error instanceof ControlServiceError && error.status === 0;
  const wait = isSilent ? ' They come by themselves once it answers.' : '';
  return `The restore points could not be read. ${error.message}${wait}`;
}

/** The backups that the year can be restored to, or shown as. */
export function RestorePointsList({ account, input, gridRef, onOpened, onQuestion }: RestorePointsListProps) {
  const { store, ledger, native } = input;
  const { session, base, offline } = account;
  const latestId = ledger?.latest_verified_backup_id ?? '';
  const shownId = useShownBackup(input)?.id ?? '';
  const { askPin, pinDialog } = useRestorePin();
  // The latest backup id is part of the key, so a new one fetches the list again; without it the
  // rows would stay as they were until some other refetch.
  const points = useQuery({
    queryKey: ['control-restore-points', store.store_id, ledger?.ledger_id, latestId],
    queryFn: async () =>
      restorePoints(
        session && ledger ? await listBackups(base, session.token, store.store_id, ledger.ledger_id) : [],
      ),
    enabled: native && ledger !== null && session !== null && store.authority.status !== 'unmanaged',
    refetchInterval: ({ state }) => state.status === 'error' && AGAIN_AFTER_MS,
  });

  // The checks run in this order: the backup already shown gets a mere notice, even offline. After
  // that, being offline stops the main device only, as its current data has to be backed up first;
  // another device goes on to the question.
  const open = (point: RestorePointRow) => {
    if (!native || !ledger) return;
    if (point.id === shownId) return showActionNotice(`This copy shows ${point.taken} now.`);
    const isMain = isMainDeviceHere(store.authority, input.deviceId);
    if (isMain && offline) {
      return showActionError(
        'Restoring needs the internet: the current data is backed up first. Nothing was changed.',
      );
    }
    onQuestion({
      ...restoreQuestion(input, ledger, point.taken, isMain),
      // Uses the isMain found when the row was opened, so the restore does what the question said
      // even if the main device changes while the dialog is open.
      run: () => void restoreBackup(account, input, { point, asMain: isMain, askPin }, onOpened),
    });
  };
  return (
    <>
      <ReportGrid
        label="Restore points"
        gridRef={gridRef}
        columns={restorePointColumns(shownId, latestId)}
        rows={points.data ?? []}
        rowKey={pointKey}
        jumpText={pointTaken}
        activeKey={shownId || undefined}
        selected={new Set([shownId])}
        showTotals={false}
        loading={points.isLoading}
        emptyText={points.isError ? unreadText(points.error) : 'No verified backups yet.'}
        belowRem={2}
        onOpen={open}
      />
      {pinDialog}
    </>
  );
}

/**
 * The rows must be keyed by backup id, because activeKey and selected hold the id of the shown
 * backup and would match no row otherwise.
 */
const pointKey = (point: RestorePointRow) => point.id;
const pointTaken = (point: RestorePointRow) => point.taken;
