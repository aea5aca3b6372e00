import { formatBatchDate } from '@zarvo/values/batch-dates';
import { formatFixedAmount } from '~/kit/figures/formats';

/** Registers write a day as batches do: 01/04/2025. */
export const formatBillLineDate: (date: string) => string = formatBatchDate;

/** An amount, with nothing for one that nobody knows. */
export function formatBillLineMoney(amount: number | null): string {
  return amount === null || Number.isNaN(amount) ? '' : formatFixedAmount(amount);
}
