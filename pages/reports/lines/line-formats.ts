import { formatBatchDate } from '@zarvo/values/batch-dates';
import { formatFixedAmount } from '~/kit/figures/formats';

/** A day as batches have theirs, which registers write so, too: 01/04/2025. */
export const formatBillLineDate: (date: string) => string = formatBatchDate;

/** An amount, with nothing for one that nobody knows. */
export function formatBillLineMoney(amount: number | null): string {
  return amount === null || Number.isNaN(amount) ? '' : formatFixedAmount(amount);
}
