import { formatDate } from '@zarvo/values/format';
import type { ReactNode } from 'react';
import { Button } from '~/kit/fields/button';
import { classNames } from '~/kit/theme/class-names';
import { useTouchMode } from '~/runtime/appearance/input-mode';
import { keyText } from '~/runtime/keyboard/key-text';
import { useActiveSession } from '~/runtime/session/active-session';
import { isSnapshotReadonly } from '~/runtime/session/runtime-config';
import { useCalendarDate, useComingYear, useEndedYear } from '~/runtime/working-date';
import styles from './books-status-band.module.css';
import { openCompanyAndYear } from './company-band-button';
import { useStoreDirectory } from './store-directory';
import { holdsDate, todayIst, yearForDate, yearLabel } from './years';

/**
 * Says of a year that is over, or has yet to begin, where today's work belongs; over an entry also what becomes of late
 * ones. A computer whose battery is empty begins years ago, and all that is entered then gets the year's first date.
 */
export function OutsideYear({ isEntry = false }: { isEntry?: boolean }) {
  const end = useEndedYear();
  const start = useComingYear();
  // Whoever reads a backup enters nothing, here or elsewhere, and needs no such word.
  if (isSnapshotReadonly()) return null;
  if (end) return <Ended end={end} isEntry={isEntry} />;
  return start && <Coming start={start} isEntry={isEntry} />;
}

function Ended({ end, isEntry }: { end: string; isEntry: boolean }) {
  const years = useYears();
  const { now } = useStoreDirectory();
  const newer = yearForDate(
    years.filter(({ fy_start }) => fy_start > end),
    todayIst(now),
  );
  const touch = useTouchMode();
  // Only the service makes a year, and it doesn't trust a clock that is a month ahead of what it saw last.
  const made = useActiveSession()?.offline
    ? 'once the internet is back'
    : 'by itself within minutes, after a break of a month within a day';
  return (
    <Band label="This year has ended" isEntry={isEntry}>
      <strong>This year ended on {formatDate(end)}.</strong>{' '}
      {newer
        ? `Today’s work belongs in ${yearLabel(newer)}: open it with ${pickerName(touch)}.`
        : `The next one is made ${made}, and then stands among the company’s years${touch ? '' : ` (${pickerName(touch)})`}.`}
      {isEntry && newer && ` What is entered here late, ${yearLabel(newer)} takes over.`}
    </Band>
  );
}

function Coming({ start, isEntry }: { start: string; isEntry: boolean }) {
  const today = useCalendarDate();
  const present = useYears().find(year => holdsDate(year, today));
  const touch = useTouchMode();
  return (
    <Band label="This year has yet to begin" isEntry={isEntry}>
      <strong>
        This year begins on {formatDate(start)}, and this device’s date is {formatDate(today)}.
      </strong>{' '}
      If that date is wrong, set it right first: what is entered now is dated {formatDate(start)}.
      {present &&
        ` If it is right, today’s work belongs in ${yearLabel(present)}: open it with ${pickerName(touch)}.`}
    </Band>
  );
}

function Band({ label, isEntry, children }: { label: string; isEntry: boolean; children: ReactNode }) {
  return (
    <section aria-label={label} className={classNames(styles.band, styles.error)}>
      <p role="status" className={styles.text}>
        {children}
      </p>
      {!isEntry && (
        <Button size="small" onClick={openCompanyAndYear}>
          Company and year
        </Button>
      )}
    </section>
  );
}

/** The years of the open company. */
function useYears() {
  const session = useActiveSession();
  const { stores } = useStoreDirectory();
  return stores.find(({ store_id }) => store_id === session?.storeId)?.ledgers ?? [];
}

function pickerName(touch: boolean): string {
  return touch ? '“Company and year”' : keyText('company');
}
