/*
 * Turns the rows of the product analysis into report lines and those lines into the sorted view
 * with its totals. `itemAnalysisLine` prepares the figures that the columns later sort and sum by,
 * and `buildItemAnalysisLines` narrows the lines by the find text before building the view.
 */
import type { ProductAnalysisRow } from '@zarvo/native-contract/books/reports/analytics/product-analysis';
import { roundSixDecimals } from '@zarvo/values/rounding';
import { filledBy } from '~/kit/report/filled';
import type { ColumnTable } from '~/kit/report/list-columns';
import { type ReportLine, type ReportModelResult, reportLineMatcher } from '~/kit/report/report-view';
import { buildVariantView } from '~/kit/report/variant-view';
import { averagePrice } from '../average-price';
import { type ItemAnalysisSearch, itemAnalysisSortKeys } from './route';

export interface ItemAnalysisLine extends ReportLine {
  /** How many goods were received whose cost nobody knows. */
  unpriced: number;
}

/**
 * Here `unpriced` is the sum over the lines found, not over the whole answer.
 */
interface ItemAnalysisView extends ReportModelResult<ItemAnalysisLine> {
  unpriced: number;
}

export function itemAnalysisLine(row: ProductAnalysisRow): ItemAnalysisLine {
  const { product_id, product, sku, hsn, register_page, quantity, analysis_amount: amount } = row;
  // Units without a price would pull the average down, so they are taken off: 37 less 7 leaves 30.
  // A row that does not tell them counts as fully priced.
  const pricedQty = roundSixDecimals(quantity - (row.unpriced_quantity ?? 0));
  return {
    kind: 'line',
    id: product_id,
    item: product_id,
    name: product,
    text: { hsn: hsn.trim().toUpperCase(), page: register_page.trim(), code: sku },
    figures: {
      ...{ qty: quantity, amount, pricedQty },
      rate: averagePrice(amount, pricedQty),
      page: pageOrderKey(register_page),
    },
    unpriced: row.unpriced_lines,
  };
}

/** The number by which register pages are sorted: page 12-3 stands between 12 and 13. */
export function pageOrderKey(page: string): number {
  // Page 12-3 becomes 12,000,003 and 12/11 becomes 12,000,011, both below 13,000,000. Text that
  // does not start with a number gives 0 and sorts first. The part must stay under a million, or
  // it would run into the next page.
  const [, number = 0, part = 0] = /^\s*([+-]?\d+(?:\.\d+)?)(?:\D+(\d+))?/.exec(page) ?? [];
  return Number(number) * 1_000_000 + Number(part);
}

/** The lines of items, which come by their names. */
export function buildItemAnalysisLines(
  lines: readonly ItemAnalysisLine[],
  { q, sort }: Pick<ItemAnalysisSearch, 'q' | 'sort'>,
  table: ColumnTable<ItemAnalysisLine>,
): ItemAnalysisView {
  // Comes first, so that the totals and the unpriced count cover only what is found.
  const found = lines.filter(reportLineMatcher(q));
  const view = buildVariantView(found, {
    sort,
    sortKeys: itemAnalysisSortKeys,
    table,
  });
  return {
    ...view,
    unpriced: found.reduce((sum, line) => sum + line.unpriced, 0),
    filled: { page: filledBy(lines, found, line => line.text.page !== '') },
  };
}
