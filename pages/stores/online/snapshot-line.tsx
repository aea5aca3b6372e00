/*
 * Compares the backup in the runtime with the latest one in the polled list of years. Any newer
 * backup brings the button and its time, but the red wording appears only when the copy is more
 * than a little behind.
 */
import { Button } from '~/kit/fields/button';
import { classNames } from '~/kit/theme/class-names';
import { useRuntime } from '~/runtime/session/runtime-provider';
import styles from '../books-status-band.module.css';
import { isLittleBehind } from '../restore-points';
import { backupAge, capturedText, snapshotAppPath, snapshotInnerPath } from './online-books';
import { onlineSignOut } from './online-client';
import { useOnlineLedgers } from './use-online';

/** Says under the header as at when these books are, and whether newer ones are to be had. */
export function SnapshotLine() {
  const { backupId = '', ledgerId, capturedAt = '', kind = '', source = '' } = useRuntime();
  const { data: ledgers } = useOnlineLedgers();
  const { older, latestId, latestAt } = backupAge(
    backupId,
    ledgers?.find(({ ledger_id }) => ledger_id === ledgerId),
  );
  // Without a capture time this stays empty, and both wordings below do without the date.
  const taken = capturedAt && capturedText(capturedAt, kind, source);
  // A copy of 04:00 stays a plain read-only copy when the latest is of 04:05, and becomes an older
  // backup when it is of 14:00.
  const isOutdated = older && !isLittleBehind(capturedAt, latestAt);
  const signOut = async () => {
    // Leaves only after a confirmed sign-out. The full page load also drops the books held in
    // memory.
    if (await onlineSignOut()) location.assign('/');
  };
  // The latest backup opens on the screen that stands there now.
  const showLatest = () => location.assign(snapshotAppPath(latestId, snapshotInnerPath(location, backupId)));
  return (
    <section aria-label="The backup shown" className={classNames(styles.band, styles.copy)}>
      <p role="status" className={styles.text}>
        {isOutdated ? (
          <>
            <strong className={styles.failure}>Older backup</strong>
            {`: the books as at ${taken || 'an earlier restore point'}.`}
          </>
        ) : (
          <>
            <strong>Read-only copy</strong>
            {taken && ` of the ${latestId && latestId === backupId ? 'latest ' : ''}backup taken ${taken}`}.
          </>
        )}
        {older && latestAt && ` Latest backup ${capturedText(latestAt, '', '')}.`}
        {' Changes are made in the Zarvo app.'}
      </p>
      {older && (
        <Button size="small" onClick={showLatest}>
          Show the latest backup
        </Button>
      )}
      <Button size="small" onClick={signOut}>
        Sign out
      </Button>
    </section>
  );
}
