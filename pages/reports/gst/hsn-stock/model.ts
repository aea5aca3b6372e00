/*
 * Turns the answered rows into report lines, keeps those that match the search text, and hands
 * them to the shared view builder for sorting, grouping and totals. The counts of codes and of
 * lines without one are taken from the same filtered lines, so they agree with what is listed.
 */
import type { HsnStockRow } from '@zarvo/native-contract/books/reports/gst/hsn-stock';
import { filledBy } from '~/kit/report/filled';
import type { ColumnTable } from '~/kit/report/list-columns';
import { type ReportLine, type ReportModelResult, reportLineMatcher } from '~/kit/report/report-view';
import { buildVariantView, type VariantGrouping } from '~/kit/report/variant-view';
import { type HsnStockSearch, hsnStockSortKeys } from './route';

export interface HsnStock extends ReportModelResult {
  /** How many lines have no HSN code. */
  missingHsn: number;
  /** How many different codes there are. */
  codes: number;
}

const noHsnLabel = 'No HSN code';
/**
 * A line without a code falls under the empty key, which still gets a readable label.
 */
const BY_CODE: VariantGrouping = {
  of: line => line.text.hsn ?? '',
  label: code => (code ? `HSN ${code}` : noHsnLabel),
};

export function buildHsnStockLines(
  rows: readonly HsnStockRow[],
  { q, sort, group }: Pick<HsnStockSearch, 'q' | 'sort' | 'group'>,
  table: ColumnTable<ReportLine>,
): HsnStock {
  const all = rows.map(stockLine);
  const lines = all.filter(reportLineMatcher(q));
  const view = buildVariantView(lines, {
    sort,
    sortKeys: hsnStockSortKeys,
    table,
    group: group ? BY_CODE : undefined,
  });
  const codes = new Set(lines.map(({ text }) => text.hsn));
  const missingHsn = lines.filter(({ text }) => !text.hsn).length;
  // The set also holds the empty code when a line lacks one, so that is taken off: '3105' and ''
  // make a size of 2 but one code.
  return {
    ...view,
    missingHsn,
    codes: codes.size - (missingHsn ? 1 : 0),
    filled: { igst: filledBy(all, lines, ({ figures }) => figures.igst !== 0) },
  };
}

/** A line of an item under one HSN code; one that is sold under two codes has two lines. */
function stockLine(row: HsnStockRow): ReportLine {
  const { product_id, product, quantity: qty, taxable, cgst, sgst, igst } = row;
  // Trimming makes a code of mere spaces count as none, both in the grouping and in missingHsn.
  const [hsn, category] = [row.hsn.trim(), row.description.trim()];
  // The id joins item, code and category, because the product id alone would repeat when an item
  // is sold under two codes.
  return {
    kind: 'line',
    id: [product_id, hsn, category].join('|'),
    item: product_id,
    name: product,
    text: { hsn, category },
    figures: { qty, taxable, cgst, sgst, igst },
  };
}
