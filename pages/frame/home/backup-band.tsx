/*
 * Shows the primary device how far its books are backed up and lets the user start a backup. The
 * status comes by HTTP from the session's own address, and the helpers of backup-state turn it
 * into a state, a sentence and facts. It is asked for on a timer, after a change of the books and
 * after a backup by hand. The store directory supplies the store and ledger that the button needs,
 * and the time of the latest kept copy.
 */
import { useQuery } from '@tanstack/react-query';
import type { BackupStatus } from '@zarvo/native-contract/backup-record';
import { readBackupStatus } from '@zarvo/native-contract/runtime';
import { isOwnAddress } from '@zarvo/values/own-address';
import { useEffect } from 'react';
import { Button } from '~/kit/fields/button';
import { ContextHelp } from '~/kit/fields/context-help';
import { hostBridge } from '~/runtime/host/bridges';
import { isPageVisible } from '~/runtime/page-visible';
import { type ActiveSession, useActiveSession } from '~/runtime/session/active-session';
import { useActionState } from '~/stores/action-state';
import { backUpNow } from '~/stores/device-actions';
import { useStoreDirectory } from '~/stores/store-directory';
import styles from './backup-band.module.css';
import { askAgainAfterMs, backupFacts, backupSentence, backupState } from './backup-state';

/**
 * A request that hangs is aborted after this time and ends as an error, so that a later question
 * can start afresh.
 */
const TIMEOUT_MS = 6_000;

/** Only the main device makes backups. */
export function BackupBand() {
  const session = useActiveSession();
  return session?.mode === 'managed_primary' ? <Backups session={session} /> : null;
}

function Backups({ session }: { session: ActiveSession }) {
  const directory = useStoreDirectory();
  const { busy, error } = useActionState();
  const running = busy === 'backup';
  const store = directory.stores.find(({ store_id }) => store_id === session.storeId);
  const ledger = store?.ledgers.find(({ ledger_id }) => ledger_id === session.ledgerId);
  // Stays empty when the store, the ledger or its backup is not found, and backupFacts then leaves
  // out "Verified copy".
  const latestAt = ledger?.latest_backup?.captured_at ?? '';
  const { data: status, refetch } = useQuery({
    queryKey: ['runtime-backup', session.apiBaseUrl, session.ledgerId],
    queryFn: () => askForStatus(session),
    // The wait follows from the last answer: 5 seconds without one, during a backup or with the
    // next one at most 30 seconds away, otherwise 30 seconds.
    refetchInterval: ({ state }) => askAgainAfterMs(state.data, new Date()),
    retry: false,
  });
  useEffect(() => {
    const ask = () => {
      if (isPageVisible()) void refetch();
    };
    // What the bridge returns becomes the cleanup of the effect. Without a bridge nothing is
    // returned, and the timer alone keeps the band current.
    return hostBridge()?.onBooksChanged?.(ask);
  }, [refetch]);
  // The band keeps its room without a status: what stands below it has been read by now.
  if (!status) return <div className={styles.band} />;

  const backUp = async () => {
    if (store && ledger) await backUpNow(directory, store, ledger);
    // Asks at once, since the status on screen still dates from before the backup.
    await refetch();
  };
  const now = new Date();
  // `running` shows "backing-up" from the click on, before any status can tell of it.
  const state = backupState(status, running, isOwnAddress(directory.base));
  const urgent = state === 'changes' || state === 'failed';
  return (
    <section role="status" aria-label="Backups" className={styles.band} data-state={state}>
      <span className={styles.sentence}>{backupSentence(state, status, now)}</span>
      {state === 'only-here' && (
        <ContextHelp label="Backups on another disk">
          <OneComputerHelp />
        </ContextHelp>
      )}
      {backupFacts(state, status, latestAt, now).map(([label, value]) => (
        <span key={label}>
          {label} <b>{value}</b>
        </span>
      ))}
      {error && !running && <span className={styles.error}>{error}</span>}
      <Button
        size="small"
        look={urgent ? 'primary' : 'outline'}
        disabled={!ledger || running || status.backing_up || state === 'stopped'}
        className={styles.button}
        onClick={() => void backUp()}
      >
        Back up now
      </Button>
    </section>
  );
}

function OneComputerHelp() {
  return (
    <>
      <p>
        The backups lie on the same disk as the books, and would be lost with it. Where there is no other
        computer for them, close Zarvo after the day's work and copy the whole folder of its books to another
        disk.
      </p>
      <p>
        That folder is %LOCALAPPDATA%\Zarvo on Windows (%APPDATA%\Zarvo where that exists),
        ~/Library/Application Support/Zarvo on macOS and ~/.config/Zarvo on Linux.
      </p>
    </>
  );
}

/**
 * Asks for the answer that the desktop process steers by, too. The engine says that nobody may keep it, so it is never an
 * old one. A request that says so itself would cost two: the browser then asks each time whether it may send it.
 */
async function askForStatus({ apiBaseUrl, headers }: ActiveSession): Promise<BackupStatus> {
  const response = await fetch(apiBaseUrl + readBackupStatus.path, {
    headers,
    signal: AbortSignal.timeout(TIMEOUT_MS),
  });
  // fetch also resolves for HTTP errors. Throwing keeps an error body from being read as a status,
  // and the query holds on to its last good answer.
  if (!response.ok) throw new Error(`backup status ${response.status}`);
  return response.json();
}
