import { dateOfParts, daysInMonth, isCalendarDate, splitDate } from '@zarvo/values/calendar-date';

/** A printed date as YYYY-MM-DD: a month alone means its last day, and what is no date is empty. */
export function readDate(text: string): string {
  const date = text.trim();
  if (isCalendarDate(date)) return date;
  if (!/^\d{4}-\d{2}$/.test(date)) return '';
  const [year, month] = splitDate(date);
  return dateOfParts(year, month, daysInMonth(year, month)) ?? '';
}

/** Nothing is made after it is billed: a month alone would say so of goods made in the month of the bill. */
export function readMadeDate(text: string, billDate: string): string {
  const made = readDate(text);
  return billDate && made > billDate ? billDate : made;
}
