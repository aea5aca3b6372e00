import type { StockBatch } from '@zarvo/native-contract/books/items/items';
import { batchLabel, formatBatchDate, noBatchLabel, splitBatches } from '@zarvo/values/batch-dates';
import { formatDate } from '@zarvo/values/format';
import type { SelectOption } from '~/kit/fields/select';
import { formatReportQuantity } from '~/kit/figures/formats';

// What the registers of stock moved by hand have in common.

/** +5 or −5: which way the stock went. */
export function formatStockChange(quantity: number): string {
  return `${quantity > 0 ? '+' : ''}${formatReportQuantity(quantity)}`;
}

/** Goods that have come, gone or broken did so by now; a mistyped date would hide them from the list. */
export function laterDateDoubt(date: string, today: string): string {
  if (date <= today) return '';
  return `${formatDate(date)} is after the working date, ${formatDate(today)}. Correct it, or save again to keep it.`;
}

interface BatchChoice {
  /** What the entry holds now. */
  value: string;
  number: string;
  withStock: boolean;
}

/**
 * The item's batches; an empty value is its stock without one. A batch that the entry holds and the item no longer
 * lists is still among them.
 */
export function batchChoices(
  batches: readonly StockBatch[] | undefined,
  { value, number, withStock }: BatchChoice,
): SelectOption[] {
  const { noBatch, numbered } = splitBatches(batches);
  const stockOf = (batch: StockBatch | undefined) =>
    withStock && batch ? ` · ${formatReportQuantity(batch.closing_stock)}` : '';
  const options = numbered.map(batch => {
    const expiry = batch.expiry_date && ` · exp ${formatBatchDate(batch.expiry_date)}`;
    return { value: batch.id, label: batch.number + expiry + stockOf(batch) };
  });
  const isKnown = !value || options.some(option => option.value === value);
  return [
    { value: '', label: noBatchLabel + stockOf(noBatch) },
    ...options,
    ...(isKnown ? [] : [{ value, label: batchLabel(number) }]),
  ];
}
