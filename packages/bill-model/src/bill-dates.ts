import { formatBatchDate } from '@zarvo/values/batch-dates';
import { laterDate } from '@zarvo/values/calendar-date';
import { formatDate } from '@zarvo/values/format';

export const DUE_BEFORE_RECEIVED =
  'The due date cannot be before the received date: credit days run from the day the goods were received.';

export const DUE_BEFORE_BILL = 'The due date cannot be before the date of the bill.';

export function datedAfterReceivedMessage(what: string, receivedDate: string): string {
  const received = formatBatchDate(receivedDate);
  return `The ${what} is dated after it was received (${received}). Correct its date or the received date.`;
}

interface Dated {
  invoice_date: string;
  posting_date?: string | undefined;
}

/**
 * The dates that change with those that were typed. Goods that came before today have a paper of that day at the latest;
 * where its date isn't today's, somebody has typed it, and it stays.
 */
export function changedDates<Dates extends Partial<Dated>>(
  dates: Dates,
  { invoice_date }: Dated,
  workingDate: string,
): Dates {
  const { posting_date: received = '' } = dates;
  const follows = received !== '' && received < invoice_date && invoice_date === workingDate;
  return follows ? { invoice_date: received, ...dates } : dates;
}

/**
 * The due date after a change of the day from which credit days run: without any it is still that day, and it is never an
 * earlier one.
 */
export function changedDue(due: string, runFrom: { before: string; now: string }): string {
  return due === runFrom.before ? runFrom.now : laterDate(runFrom.now, due);
}

/** Of a bill or a note, with its field. The books take a party's own paper under the day on which it came. */
export function datedAheadDoubts(paper: Dated, isReceived: boolean, workingDate: string) {
  const { invoice_date, posting_date } = paper;
  const date = (isReceived && posting_date) || invoice_date;
  const text = datedAheadDoubt(date, workingDate);
  return text ? [{ at: isReceived ? 'received' : 'date', text }] : [];
}

/** What is in the books under a day to come is missing from every list and balance of today. */
export function datedAheadDoubt(date: string, workingDate: string): string {
  if (date <= workingDate) return '';
  const today = formatDate(workingDate);
  return `${formatDate(date)} is later than the working date, ${today}. Correct the date, or save again to keep it.`;
}
