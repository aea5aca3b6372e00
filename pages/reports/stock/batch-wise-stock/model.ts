/*
 * Turns the rows from the books into the filtered and sorted lines of the list. The bounds are
 * checked on the raw rows; what is left becomes lines, and the text search runs on those because
 * it reads their name and batch label. The shared view builder then sorts them. The choice on
 * batches below zero isn't applied here: it is translated into a word that the screen sends with
 * its query.
 */
import type { BatchStockRow } from '@zarvo/native-contract/books/reports/stock/batch-wise-stock';
import { batchLabel, formatBatchDate } from '@zarvo/values/batch-dates';
import { compareText } from '@zarvo/values/text-order';
import { rowMatcher } from '~/kit/choose/fuzzy-search';
import type { ColumnTable } from '~/kit/report/list-columns';
import type { ReportLine, ReportModelResult } from '~/kit/report/report-view';
import { buildVariantView } from '~/kit/report/variant-view';
import type { StockNegative } from '../stock-choices';
import { type BatchWiseStockSearch, batchWiseSortKeys } from './route';

/** The words by which the books are asked for batches below zero. */
export const batchWiseNegativeParam = {
  hide: 'positive',
  only: 'negative',
  show: 'all',
} as const satisfies Record<StockNegative, string>;

/**
 * Matching on the label and not on the bare number lets "no batch" find stock without one.
 */
const matcher = rowMatcher(({ name, text }: ReportLine) => [name, batchLabel(text.batch)]);

/**
 * Both bounds are inclusive, and a missing one becomes an infinity: 0 to 4 keeps quantities 4 and
 * 0 and drops 9 and -2.
 */
export function buildBatchWiseStock(
  rows: readonly BatchStockRow[],
  { min, max, q, sort }: Pick<BatchWiseStockSearch, 'min' | 'max' | 'q' | 'sort'>,
  table: ColumnTable<ReportLine>,
): ReportModelResult {
  const isFound = matcher(q);
  const lines = rows
    .filter(({ quantity }) => quantity >= (min ?? -Infinity) && quantity <= (max ?? Infinity))
    .map(batchLine)
    .filter(isFound);
  return buildVariantView(lines, {
    sort,
    sortKeys: batchWiseSortKeys,
    table,
    fallback: byNameAndBatch,
  });
}

/**
 * The line of a batch. Its number may come back with other dates: these are a part of the id, by which marks hold on to
 * the line.
 */
function batchLine(row: BatchStockRow): ReportLine {
  const { item_id, batch_number, manufactured, expiry, quantity } = row;
  // The id takes the fields as they came, while the text is trimmed, so a number of mere spaces
  // reads as no batch.
  return {
    kind: 'line',
    id: [item_id, batch_number, manufactured, expiry].join(':'),
    item: item_id,
    name: row.item_name,
    text: {
      batch: batch_number.trim(),
      mfg: formatBatchDate(manufactured.trim()),
      exp: formatBatchDate(expiry.trim()),
    },
    figures: { quantity, belowZero: Number(quantity < 0) },
  };
}

/**
 * Orders by name, then puts numbered batches before the one without a number, then compares
 * numbers. With an empty left and "B2" on the right the middle term is 1 - 0 = 1, so the empty one
 * goes last; it is 0 when both or neither are empty.
 */
function byNameAndBatch(a: ReportLine, b: ReportLine): number {
  const [left = '', right = ''] = [a.text.batch, b.text.batch];
  return compareText(a.name, b.name) || Number(!left) - Number(!right) || compareText(left, right);
}
