/*
 * Lists the verified backups of one year in a grid and opens a chosen one in this tab or in a new
 * one. The years are read first; from them come the company, the year and the id of that year's
 * latest backup, which is part of the key of the query for backups. A refetch of the years that
 * brings a new latest id therefore loads a new list as well. State holds the chosen year, the
 * active row and the status line, while the rest is derived from the two queries.
 */
import { useInfiniteQuery } from '@tanstack/react-query';
import { formatIstDateTime } from '@zarvo/values/indian-time';
import { useMemo, useRef, useState } from 'react';
import { Button } from '~/kit/fields/button';
import { SelectField } from '~/kit/fields/select';
import { ReportGrid } from '~/kit/grid/report-grid';
import { useScreenKeys } from '~/kit/keyboard/screen-keys';
import { KeyLegend } from '~/kit/legend/key-legend';
import { WorkbenchHeader } from '~/kit/screen/workbench-header';
import { classNames } from '~/kit/theme/class-names';
import { errorMessage } from '~/runtime/books/api-error';
import styles from '../devices/devices.module.css';
import { Fact } from '../devices/fact';
import { restorePointColumns } from '../devices/restore-point-columns';
import { type RestorePointRow, restorePointRow } from '../restore-points';
import { yearLabel } from '../years';
import { backupAge, groupOnlineLedgers, rememberOnlineStore, snapshotAppPath } from './online-books';
import { isSignedOut, listOnlineBackups, onlineBackupsKey, openSnapshot } from './online-client';
import { useOnlineLedgers, useSignedOut } from './use-online';

interface OnlineBackupsScreenProps {
  ledgerId: string;
  /** The backup that this page shows. */
  shownId?: string;
  onBack?: () => void;
  /** The address in the books at which an opened backup begins. */
  next?: string;
}

/** The verified backups of a year, each to be read as the books were then. */
export function OnlineBackupsScreen({ ledgerId, shownId = '', onBack, next = '' }: OnlineBackupsScreenProps) {
  // Takes the prop at the first render; a later change of `ledgerId` doesn't move the choice.
  const [chosen, setChosen] = useState(ledgerId);
  const [active, setActive] = useState<RestorePointRow>();
  const [status, setStatus] = useState('');
  const grid = useRef<HTMLDivElement>(null);
  const ledgers = useOnlineLedgers();
  const companies = groupOnlineLedgers(ledgers.data ?? []);
  const company =
    companies.find(({ years }) => years.some(({ ledger_id }) => ledger_id === chosen)) ?? companies[0];
  // The years stand newest first, so a chosen id that is in no company leads to the newest year of
  // the first one.
  const year = company?.years.find(({ ledger_id }) => ledger_id === chosen) ?? company?.years[0];
  // The key names the year and its latest backup. The old list stays in place only while its key
  // holds the same year: going from y1 to y2 shows no rows of y1 under y2.
  const backups = useInfiniteQuery({
    queryKey: [...onlineBackupsKey, year?.ledger_id, year?.latest_backup_id],
    queryFn: ({ pageParam }) => listOnlineBackups(year?.ledger_id ?? '', pageParam),
    initialPageParam: '',
    // An empty cursor becomes undefined, by which the query library knows that no page follows,
    // and "Load older" goes away.
    getNextPageParam: page => page.next_cursor || undefined,
    retry: false,
    enabled: year !== undefined,
    // A new backup makes a new list. Until that is here, the one before stays, so that nobody's choice moves away.
    placeholderData: (list, before) => (before?.queryKey.includes(year?.ledger_id) ? list : undefined),
  });
  useSignedOut(backups.error);
  useScreenKeys({ back: { run: () => onBack?.(), enabled: onBack !== undefined } });

  const pages = backups.data?.pages;
  // The fallback to an empty list stands inside the memo; outside it, a new array at each render
  // would defeat the memo while nothing is loaded.
  const rows = useMemo(() => (pages ?? []).flatMap(page => page.items.map(restorePointRow)), [pages]);
  // Looks through the loaded pages only. A shown backup that stands further down is unknown until
  // "Load older" reaches it; until then `backupAge` gets an empty id and doesn't call it older.
  const shown = rows.find(({ id }) => id === shownId);
  const { older, latestId, latestAt } = backupAge(shown?.id ?? '', year);
  const open = (row: RestorePointRow | undefined, inNewTab: boolean) => {
    if (!row || !company) return;
    // The shown backup is refused for this tab alone; a new tab may open it a second time.
    if (row.id === shownId && !inNewTab) return setStatus('This backup is shown now.');
    // Remembered before the page is left, since the launcher falls back to this company when its
    // address names no year.
    rememberOnlineStore(company.store_id);
    const address = snapshotAppPath(row.id, next);
    if (inNewTab) {
      // The server begins to open the backup now; the new page asks for it again by itself.
      openSnapshot(row.id).catch(() => undefined);
      // The request above isn't awaited, because browsers tend to block a new window that doesn't
      // directly follow the user's click.
      window.open(address, '_blank', 'noopener');
      return;
    }
    setStatus(`Opening the backup taken ${row.taken}…`);
    location.assign(address);
  };

  // A 401 is kept out of this text, so that it doesn't put an alert in place of the grid.
  const failure = ledgers.error && !isSignedOut(ledgers.error) ? errorMessage(ledgers.error) : '';
  // A failure to load backups becomes the grid's text for an empty list instead of replacing the
  // grid, so rows that are already loaded stay when a further page fails.
  const emptyText = backups.error
    ? errorMessage(backups.error)
    : ledgers.data?.length === 0
      ? 'No financial years you can view.'
      : 'No verified backups yet.';
  // `chosen` holds the id of a year and not of a company, so choosing a company sets its first
  // year, which is the newest.
  return (
    <>
      <WorkbenchHeader title="Backups">
        {company && companies.length > 1 && (
          <SelectField
            label="Company"
            fieldWidth="18rem"
            value={company.store_id}
            options={companies.map(({ store_id, store_name }) => ({ value: store_id, label: store_name }))}
            onValueChange={store =>
              setChosen(companies.find(({ store_id }) => store_id === store)?.years[0]?.ledger_id ?? '')
            }
          />
        )}
        {company && year && (
          <SelectField
            label="Year"
            fieldWidth="9rem"
            value={year.ledger_id}
            options={company.years.map(each => ({ value: each.ledger_id, label: yearLabel(each) }))}
            onValueChange={setChosen}
          />
        )}
      </WorkbenchHeader>
      <div className={styles.line}>
        <dl className={styles.facts}>
          {company?.gstin && <Fact label="GSTIN">{company.gstin}</Fact>}
          {shown && (
            <Fact label="Shown here" className={classNames(older && styles.older)}>
              {shown.taken}
              {older && ' (older backup)'}
            </Fact>
          )}
          {latestAt && <Fact label="Latest backup">{formatIstDateTime(latestAt)}</Fact>}
        </dl>
        <Button size="small" disabled={!active} onClick={() => open(active, true)}>
          New tab
        </Button>
        {backups.hasNextPage && (
          <Button
            size="small"
            disabled={backups.isFetchingNextPage}
            onClick={() => void backups.fetchNextPage()}
          >
            {backups.isFetchingNextPage ? 'Loading…' : 'Load older'}
          </Button>
        )}
      </div>
      {failure ? (
        <p role="alert" className={classNames(styles.status, styles.failure)}>
          {failure}
        </p>
      ) : (
        <ReportGrid
          label="Backups"
          gridRef={grid}
          autoFocus
          columns={restorePointColumns(shownId, latestId || (year?.latest_backup_id ?? ''))}
          rows={rows}
          rowKey={rowKey}
          jumpText={rowTaken}
          activeKey={shown?.id}
          selected={new Set([shownId])}
          showTotals={false}
          loading={ledgers.isLoading || backups.isLoading}
          emptyText={emptyText}
          belowRem={4}
          onActiveChange={setActive}
          onOpen={row => open(row, false)}
        />
      )}
      <p role="status" className={styles.status}>
        {status}
      </p>
      <KeyLegend
        keys={['move', 'jump', ['open', 'Show this backup'], ...(onBack ? (['back'] as const) : [])]}
      />
    </>
  );
}

/**
 * These two stand outside the component so that the grid gets the same functions at each render.
 */
const rowKey = (row: RestorePointRow) => row.id;
const rowTaken = (row: RestorePointRow) => row.taken;
