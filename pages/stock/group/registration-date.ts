import { dateOfParts } from '@zarvo/values/calendar-date';

const DAY_MONTH_YEAR = /^(?:(\d{1,2})[/.-])?(\d{1,2})[/.-](\d{4})$/;
const STORED = /^(\d{4})-(\d{2})-(\d{2})$/;

/** The date as YYYY-MM-DD, or why it is none. Certificates often give the month alone: its first day then counts. */
export function parseRegistrationDate(typed: string, today: string): string | { error: string } {
  const text = typed.trim();
  if (!text) return '';
  const stored = STORED.exec(text)?.slice(1).reverse();
  const [day = '1', month, year] = stored ?? DAY_MONTH_YEAR.exec(text)?.slice(1) ?? [];
  const date = year ? dateOfParts(Number(year), Number(month), Number(day)) : null;
  if (!date) return { error: 'Enter the registration date as DD/MM/YYYY.' };
  return date > today ? { error: 'The registration date cannot be after today.' } : date;
}
