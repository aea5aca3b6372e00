import { obviousBatch } from '@zarvo/bill-model/item-line';
import type { StockBatch, StockItem } from '@zarvo/native-contract/books/items/items';
import type { StockAdjustment } from '@zarvo/native-contract/books/stock-adjustments/stock-adjustments';
import { splitBatches } from '@zarvo/values/batch-dates';
import { rowMatcher } from '~/kit/choose/fuzzy-search';
import { summedView } from '~/kit/report/column-sums';
import type { ColumnTable } from '~/kit/report/list-columns';
import type { ReportModelResult } from '~/kit/report/report-view';
import { workingDate } from '~/runtime/working-date';

const matcher = rowMatcher((entry: StockAdjustment) => [
  entry.item_name,
  entry.adjustment_date,
  entry.sku,
  entry.batch_number,
  entry.narration,
]);

export function adjustmentsView(
  entries: readonly StockAdjustment[],
  find: string,
  table: ColumnTable<StockAdjustment>,
): ReportModelResult<StockAdjustment> {
  return summedView(find ? entries.filter(matcher(find)) : [...entries], table);
}

export function blankAdjustment(product: string, item: StockItem | undefined): StockAdjustment {
  return {
    id: '',
    ...chooseProduct(product, item),
    adjustment_date: workingDate(),
    quantity_change: 0,
    reason: 'damage',
    narration: '',
    item_name: '',
    sku: '',
    batch_number: '',
  };
}

/** The entry with another item. Where its goods can only have stood in one batch, that is chosen, as on a sale. */
export function chooseProduct(
  product: string,
  item: StockItem | undefined,
): Pick<StockAdjustment, 'product' | 'stock_batch'> {
  const { noBatch } = splitBatches(item?.batches);
  const batch = obviousBatch(item?.batches ?? [], 'SIN');
  return { product, stock_batch: batch && batch.id !== noBatch?.id ? batch.id : '' };
}

/** The quantity as it was typed, with the sign of the entry: stock that was found stays so, whatever sign is typed. */
export function withQuantity(typed: string, isFound: boolean): Partial<StockAdjustment> {
  const size = Math.abs(Number(typed)) || 0;
  return { quantity_change: isFound ? size : -size + 0 };
}

/** Whether a new entry's goods can only have stood in a numbered batch: Enter then takes the only one, or shows them. */
export function needsBatch({ id }: StockAdjustment, batches: readonly StockBatch[] | undefined): boolean {
  const { noBatch, numbered } = splitBatches(batches);
  return id === '' && numbered.length > 0 && !(noBatch && noBatch.closing_stock > 0);
}
