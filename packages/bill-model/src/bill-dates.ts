import { formatBatchDate } from '@zarvo/values/batch-dates';

export const DUE_BEFORE_RECEIVED =
  'The due date cannot be before the received date: credit days run from the day the goods were received.';

export const DUE_BEFORE_BILL = 'The due date cannot be before the date of the bill.';

export function datedAfterReceivedMessage(what: string, receivedDate: string): string {
  const received = formatBatchDate(receivedDate);
  return `The ${what} is dated after it was received (${received}). Correct its date or the received date.`;
}
