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
  // In a year that has ended, new work is dated on its last day.
  const day = today === calendarDate() ? 'Today is' : 'The working date is';
  return `This entry still has the date on which it was typed, ${formatDate(date)}. ${day} ${formatDate(today)}.`;
}
