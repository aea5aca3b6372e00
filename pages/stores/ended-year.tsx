import { formatDate } from '@zarvo/values/format';
import { Button } from '~/kit/fields/button';
import { classNames } from '~/kit/theme/class-names';
import { useTouchMode } from '~/runtime/appearance/input-mode';
import { keyText } from '~/runtime/keyboard/key-text';
import { useActiveSession } from '~/runtime/session/active-session';
import { isSnapshotReadonly } from '~/runtime/session/runtime-config';
import { useEndedYear } from '~/runtime/working-date';
import styles from './books-status-band.module.css';
import { openCompanyAndYear } from './company-band-button';
import { useStoreDirectory } from './store-directory';
import { todayIst, yearForDate, yearLabel } from './years';

/** Says of a year that is over where today's work belongs; over an entry also what becomes of late ones. */
export function EndedYear({ isEntry = false }: { isEntry?: boolean }) {
  const end = useEndedYear();
  // Whoever reads a backup enters nothing, here or elsewhere, and needs no such word.
  return end && !isSnapshotReadonly() && <Ended end={end} isEntry={isEntry} />;
}

function Ended({ end, isEntry }: { end: string; isEntry: boolean }) {
  const newer = useNewerYear(end);
  const touch = useTouchMode();
  const key = keyText('company');
  return (
    <section aria-label="This year has ended" className={classNames(styles.band, styles.error)}>
      <p role="status" className={styles.text}>
        <strong>This year ended on {formatDate(end)}.</strong>{' '}
        {newer
          ? `Today’s work belongs in ${newer}: open it with ${touch ? '“Company and year”' : key}.`
          : `The next one is made by itself, and then stands among the company’s years${touch ? '' : ` (${key})`}.`}
        {isEntry && newer && ` What is entered here late, ${newer} takes over.`}
      </p>
      {!isEntry && (
        <Button size="small" onClick={openCompanyAndYear}>
          Company and year
        </Button>
      )}
    </section>
  );
}

/** The name of the year after this one, such as 2026-27; empty where the company has none yet. */
function useNewerYear(end: string): string {
  const session = useActiveSession();
  const { stores, now } = useStoreDirectory();
  const years = stores.find(({ store_id }) => store_id === session?.storeId)?.ledgers ?? [];
  const newer = yearForDate(
    years.filter(year => year.fy_start > end),
    todayIst(now),
  );
  return newer ? yearLabel(newer) : '';
}
