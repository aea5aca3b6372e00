import { type ReportLine, type ReportModelResult, reportLineMatcher } from '~/kit/report/report-view';
import { buildVariantView, type VariantViewOptions } from '~/kit/report/variant-view';
import { byNameAndId } from './stock-fallback-order';

interface ItemStockChoices {
  /** The id of a category; empty for all. */
  category: string;
  sort: string;
  q: string;
}

interface ItemStockOptions<Row> extends Omit<VariantViewOptions<ReportLine>, 'sort'> {
  lineOf: (row: Row) => ReportLine;
}

/** The items of a category that Find finds, in the order of their names where nothing else is said. */
export function buildItemStock<Row extends { item_id: string }>(
  rows: readonly Row[],
  items: ReadonlyMap<string, { category: string }>,
  { category, sort, q }: ItemStockChoices,
  { lineOf, ...options }: ItemStockOptions<Row>,
): ReportModelResult {
  const isFound = reportLineMatcher(q);
  const lines = rows
    .filter(row => !category || items.get(row.item_id)?.category === category)
    .map(lineOf)
    .filter(isFound);
  return buildVariantView(lines, { sort, fallback: byNameAndId, ...options });
}
