import type { ProductAnalysisRow } from '@zarvo/native-contract/books/reports/analytics/product-analysis';
import { roundSixDecimals } from '@zarvo/values/rounding';
import type { Figures } from '~/kit/figures/sum-figures';
import { filledBy } from '~/kit/report/filled';
import type { ColumnTable } from '~/kit/report/list-columns';
import { type ReportLine, type ReportModelResult, reportLineMatcher } from '~/kit/report/report-view';
import { buildVariantView } from '~/kit/report/variant-view';
import { type ItemAnalysisSearch, itemAnalysisSortKeys } from './route';

export interface ItemAnalysisLine extends ReportLine {
  /** How many goods were received whose cost nobody knows. */
  unpriced: number;
}

interface ItemAnalysisView extends ReportModelResult<ItemAnalysisLine> {
  unpriced: number;
}

export function itemAnalysisLine(row: ProductAnalysisRow): ItemAnalysisLine {
  const { product_id, product, sku, hsn, register_page, quantity, analysis_amount, unpriced_lines } = row;
  const figures = { qty: quantity, amount: analysis_amount };
  return {
    kind: 'line',
    id: product_id,
    item: product_id,
    name: product,
    text: { hsn: hsn.trim().toUpperCase(), page: register_page.trim(), code: sku },
    figures: { ...figures, rate: itemAnalysisAveragePrice(figures), page: pageOrderKey(register_page) },
    unpriced: unpriced_lines,
  };
}

export function itemAnalysisAveragePrice({ qty = 0, amount = 0 }: Readonly<Figures>): number {
  return qty ? roundSixDecimals(amount / qty) : 0;
}

/** The number by which register pages are sorted: page 12-3 stands between 12 and 13. */
export function pageOrderKey(page: string): number {
  const [, number = 0, part = 0] = /^\s*([+-]?\d+(?:\.\d+)?)(?:\D+(\d+))?/.exec(page) ?? [];
  return Number(number) * 1_000_000 + Number(part);
}

/** The lines of items, which come by their names. */
export function buildItemAnalysisLines(
  lines: readonly ItemAnalysisLine[],
  { q, sort }: Pick<ItemAnalysisSearch, 'q' | 'sort'>,
  table: ColumnTable<ItemAnalysisLine>,
): ItemAnalysisView {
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
