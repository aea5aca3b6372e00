import { splitDate, twoDigits } from '@zarvo/values/calendar-date';

// While a date is typed the field shows a mask: day, month and year, each with its digits or its placeholder.

export type Segment = 'day' | 'month' | 'year';
export type DateParts = Readonly<Record<Segment, string>>;

const SEGMENTS: readonly Segment[] = ['day', 'month', 'year'];

const PLACEHOLDERS: DateParts = { day: 'DD', month: 'MM', year: 'YYYY' };

export const NO_PARTS: DateParts = { day: '', month: '', year: '' };

export function hasNoDigits(parts: DateParts): boolean {
  return SEGMENTS.every(segment => !parts[segment]);
}

export function maskText(parts: DateParts): string {
  return hasNoDigits(parts) ? '' : SEGMENTS.map(segment => parts[segment] || PLACEHOLDERS[segment]).join('-');
}

export function readMask(text: string): DateParts | null {
  const found = /^(DD|\d{2})-(MM|\d{2})-(YYYY|\d{1,4})$/.exec(text);
  if (!found) return null;
  const [day = '', month = '', year = ''] = found.slice(1).map(part => part.replace(/\D+/, ''));
  return { day, month, year };
}

export function partsOf(date: string): DateParts {
  const [year, month, day] = splitDate(date);
  return { day: twoDigits(day), month: twoDigits(month), year: String(year) };
}

/** Where a segment stands in the text of the mask. */
export function segmentRange(segment: Segment, text: string): [start: number, end: number] {
  if (segment === 'day') return [0, 2];
  return segment === 'month' ? [3, 5] : [6, Math.max(6, text.length)];
}

/** The segment that holds the whole selection; null when it spans several. */
export function segmentAt(text: string, start: number, end: number): Segment | null {
  const holds = (segment: Segment) => {
    const [from, to] = segmentRange(segment, text);
    return start >= from && end <= to;
  };
  return SEGMENTS.find(holds) ?? null;
}

/** The segment on one side of another; the first and the last stay where they are. */
export function neighbour(segment: Segment, step: number): Segment {
  const place = Math.max(0, Math.min(SEGMENTS.indexOf(segment) + step, SEGMENTS.length - 1));
  return SEGMENTS[place] ?? segment;
}
