import { formatDate } from '@zarvo/values/format';
import { useWorkingDate } from '~/runtime/working-date';
import type { EntryDraftContext } from './draft-context';

/**
 * A word about an entry that comes back on a later day, dated on the one on which it was typed: nobody chose that
 * date. Empty for any other.
 */
export function useOldDate({ loaded }: EntryDraftContext, date: string): string {
  const today = useWorkingDate();
  const isOfItsDay = loaded?.updated.slice(0, date.length) === date;
  return date && isOfItsDay && date < today
    ? `This entry still has the date on which it was typed, ${formatDate(date)}. Today is ${formatDate(today)}.`
    : '';
}
