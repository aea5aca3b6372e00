// Batches are held with dates as YYYY-MM-DD and shown, typed and printed with DD/MM/YYYY.

export const noBatchLabel = 'No batch';

const STORED = /^(\d{4})-(\d{2})-(\d{2})/;
const SHOWN = /^\s*(\d{1,2})\s*[/.-]\s*(\d{1,2})\s*[/.-]\s*(\d{4}|\d{2})\s*$/;
/** Typed without its signs, as the dates over a bill's lines are. */
const DIGITS = /^\s*(\d{2})(\d{2})(\d{4}|\d{2})\s*$/;
const FIRST_YEAR = 1990;
const LAST_YEAR = 2099;

type MaybeText = string | null | undefined;

export function batchLabel(number: MaybeText): string {
  return number?.trim() || noBatchLabel;
}

/** An item's stock without a batch number, and its batches. */
export function splitBatches<Batch extends { number: string }>(
  batches: readonly Batch[] | null | undefined,
): { noBatch: Batch | undefined; numbered: Batch[] } {
  const noBatch = batches?.find(batch => !batch.number.trim());
  return { noBatch, numbered: (batches ?? []).filter(batch => batch !== noBatch) };
}

export function batchDatesWithoutNumberError(
  number: MaybeText,
  manufactured: MaybeText,
  expiry: MaybeText,
): string {
  if (number?.trim() || !(manufactured?.trim() || expiry?.trim())) return '';
  return 'stock without a batch has no dates: enter the batch number or clear the dates.';
}

export function formatBatchDate(text: MaybeText): string {
  const [, year, month, day] = STORED.exec(text ?? '') ?? [];
  return year ? `${day}/${month}/${year}` : (text ?? '');
}

/** The stored form of a date as typed or stored; empty when it is no date of the calendar from 1990 to 2099. */
export function parseBatchDate(text: MaybeText): string {
  return parseShownDate(text?.replace(DIGITS, '$1/$2/$3'));
}

/** The same of a text that may be anything: six or eight digits without signs are a code there, and no date. */
export function parseShownDate(text: MaybeText): string {
  const stored = STORED.exec(text ?? '');
  const [, first = '', month = '', last = ''] = stored ?? SHOWN.exec(text ?? '') ?? [];
  const [year, day] = stored ? [first, last] : [last, first];
  return calendarDate(Number(year.length === 2 ? `20${year}` : year), Number(month), Number(day));
}

/** A typed date as its field shows it once it is left; a text that is none stays as it is. */
export function tidyBatchDate(typed: string): string {
  return formatBatchDate(parseBatchDate(typed)) || typed;
}

function calendarDate(year: number, month: number, day: number): string {
  if (year < FIRST_YEAR || year > LAST_YEAR) return '';
  const date = new Date(Date.UTC(year, month - 1, day));
  const exists = date.getUTCMonth() === month - 1 && date.getUTCDate() === day;
  return exists ? date.toISOString().slice(0, 10) : '';
}

/** A batch without an expiry date never is. */
export function isExpired(expiry: string, day: string): boolean {
  return STORED.test(expiry) && expiry.slice(0, 10) < day;
}

/** What is wrong with a batch's two dates, as sentences to put behind the batch's name. */
export function checkBatchDates(manufactured: MaybeText, expiry: MaybeText): string[] {
  const [from, to] = [parseBatchDate(manufactured), parseBatchDate(expiry)];
  const messages: string[] = [];
  if (manufactured?.trim() && !from) messages.push('enter the manufacturing date as DD/MM/YYYY.');
  if (expiry?.trim() && !to) messages.push('enter the expiry date as DD/MM/YYYY.');
  if (messages.length === 0 && from && to && to < from) {
    messages.push('the expiry date is before the manufacturing date.');
  }
  return messages;
}
