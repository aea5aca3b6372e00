import { addDays, addMonths, dateOfParts, isCalendarDate, splitDate } from '@zarvo/values/calendar-date';
import { hasNoDigits, readMask, type Segment } from './date-mask';

/** What a typed text means: a date, the empty text for no date, or null when it is neither. */
export function typedDate(rawText: string, reference: string): string | null {
  const text = rawText.trim();
  if (!text) return '';
  if (/^\d{4}-\d{2}-\d{2}$/.test(text)) return isCalendarDate(text) ? text : null;
  const mask = readMask(text);
  if (mask) {
    if (hasNoDigits(mask)) return '';
    return mask.day ? dateOf(mask.day, mask.month, mask.year, reference) : null;
  }
  const pieces = text.split(/[\s/.-]+/);
  if (pieces.length > 3 || pieces.some(piece => !/^\d+$/.test(piece))) return null;
  const [only = '', month = '', year = ''] = pieces;
  if (pieces.length > 1) return dateOf(only, month, year, reference);
  if (![1, 2, 4, 6, 8].includes(only.length)) return null;
  return dateOf(only.slice(0, 2), only.slice(2, 4), only.slice(4), reference);
}

/** The day of a text that is nothing more than a day, or not yet; 0 for any other text. */
export function dayOf(text: string): number {
  return Number(readMask(text)?.day ?? /^\d{1,2}$/.exec(text)?.[0] ?? 0);
}

/** The last part that a text gives; what follows it comes from the reference. */
export function lastTypedPart(text: string): Segment {
  const pieces = text.split(/\D+/).filter(Boolean);
  const [only = ''] = pieces;
  const parts = pieces.length > 1 ? pieces.length : Math.ceil(only.length / 2);
  return parts > 2 ? 'year' : parts > 1 ? 'month' : 'day';
}

/**
 * The date that a day typed alone means on a paper that is never dated ahead. It lies in the month that stands there,
 * or in the one before where that day is still to come. Null where neither month has such a day. The month before the
 * open year counts only where this one has no such day: on 1 April, 31 is yesterday, and the save says that it belongs
 * to the year before.
 */
export function pastDay(day: number, reference: string, today: string, yearStart: string): string | null {
  const [year, month] = splitDate(reference);
  const here = dateOfParts(year, month, day);
  const isToCome = here ? here > today : reference.slice(0, 7) >= today.slice(0, 7);
  if (!isToCome) return here;
  const before = month > 1 ? dateOfParts(year, month - 1, day) : dateOfParts(year - 1, 12, day);
  return before && before <= today && (before >= yearStart || !here) ? before : here;
}

/**
 * How papers are dated: one's own up to today, a cheque also ahead. The other two aren't bound to any year, and keep
 * the one that stands in the field: `free` begins with the day nearest to today, `ahead`, for what expires, with the
 * next one.
 */
export type DatedWhen = 'past' | 'near' | 'free' | 'ahead';

export function keepsYear(when: DatedWhen | undefined): boolean {
  return when === 'free' || when === 'ahead';
}

interface Days {
  min: string;
  max: string;
}

interface UsualDays {
  min: string | undefined;
  max?: string | undefined;
  when: DatedWhen | undefined;
  today: string;
  openYear: Days;
}

const HALF_YEAR_DAYS = 182;

/** Half a year on either side of a day: no day and month comes twice in it. */
export function daysAround(day: string): Days {
  return { min: addDays(day, -HALF_YEAR_DAYS), max: addDays(day, HALF_YEAR_DAYS) };
}

/** The days between which a date typed without its year lies. */
function usualDays({ min = '', max = '', when, today, openYear }: UsualDays): Days {
  if (when === 'ahead') return { min: today, max: yearFrom(today) };
  if (when === 'near' || when === 'free') return daysAround(today);
  if (when === 'past') return { min: min || yearUpTo(today), max: today };
  if (!min && !max) return openYear;
  return { min: min || yearUpTo(max), max: max || yearFrom(min) };
}

/**
 * The first day of the year that ends with `last`. No day and month comes twice in it: otherwise the year would depend
 * on the date that stood there before.
 */
function yearUpTo(last: string): string {
  return addDays(addMonths(last, -12) ?? last, 1);
}

function yearFrom(first: string): string {
  return addDays(addMonths(first, 12) ?? first, -1);
}

/** What a date that was typed without its year means in a field that is bound to some days. */
export function dateOfUsualDays(date: string, usual: UsualDays): string {
  const meant = dateWithinBounds(date, usualDays(usual));
  // Goods may come before the date that stands on their bill, as long as that is still today's, but on no day to come.
  if (usual.when !== 'past' || meant <= usual.today) return meant;
  return dateWithinBounds(date, usualDays({ ...usual, min: undefined }));
}

/** A date typed without its year lies in the year that puts it inside the bounds, where there is one. */
export function dateWithinBounds(date: string, { min, max }: Days): string {
  if ((!min || date >= min) && (!max || date <= max)) return date;
  const [, month, day] = splitDate(date);
  const [firstYear] = splitDate(min || max);
  const [lastYear] = splitDate(max || min);
  for (let year = lastYear; year >= firstYear; year -= 1) {
    const other = dateOfParts(year, month, day);
    if (other && (!min || other >= min) && (!max || other <= max)) return other;
  }
  return date;
}

/** Two digits mean this century; a year of any other length than four is none. */
export function typedYear(digits: string): number | null {
  if (digits.length === 2) return 2000 + Number(digits);
  return digits.length === 4 ? Number(digits) : null;
}

/** The date with these parts; missing ones come from the reference. */
function dateOf(day: string, month: string, year: string, reference: string): string | null {
  if (day.length > 2 || month.length > 2) return null;
  const [referenceYear, referenceMonth] = splitDate(reference);
  const fullYear = year ? typedYear(year) : referenceYear;
  return fullYear === null
    ? null
    : dateOfParts(fullYear, month ? Number(month) : referenceMonth, Number(day));
}
