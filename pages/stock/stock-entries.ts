import type { StockBatch } from '@zarvo/native-contract/books/items/items';
import { batchLabel, formatBatchDate, noBatchLabel, splitBatches } from '@zarvo/values/batch-dates';
import type { SelectOption } from '~/kit/fields/select';
import { formatReportQuantity } from '~/kit/figures/formats';

// What the registers of stock moved by hand have in common.

/** A quantity with its sign, +5 or −5, which tells the way that the stock went. */
export function formatStockChange(quantity: number): string {
  return `${quantity > 0 ? '+' : ''}${formatReportQuantity(quantity)}`;
}

interface BatchChoice {
  /** The id of the batch that the entry holds now. */
  value: string;
  number: string;
  withStock: boolean;
}

/**
 * The item's batches to choose from; an empty value is its stock without one. A batch that the entry holds and the item
 * no longer lists is still among them.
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
