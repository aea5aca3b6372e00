import { formatDate } from '@zarvo/values/format';
import { calendarDate, useWorkingDate } from '~/runtime/working-date';
import type { EntryDraftContext } from './draft-context';

/**
 * A word about an entry that comes back on a later day, dated on the one on which it was typed: nobody chose that
 * date. Empty for any other.
 */
export function useOldDate({ loaded }: EntryDraftContext, date: string): string {
  const today = useWorkingDate();
  const isOfItsDay = loaded?.updated.slice(0, date.length) === date;
  if (!date || !isOfItsDay || date >= today) return '';
  return `This entry still has the date on which it was typed, ${formatDate(date)}. ${dayOf(today)}`;
}

/** A word beside the date of a new entry that isn't the working date; empty for that one. */
export function useOtherDay(date: string): string {
  const today = useWorkingDate();
  return date && date !== today ? dayOf(today) : '';
}

function dayOf(today: string): string {
  // In a year that has ended, new work is dated on its last day.
  return `${today === calendarDate() ? 'Today is' : 'The working date is'} ${formatDate(today)}.`;
}
