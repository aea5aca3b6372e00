/*
 * Turns the stock rows of one day into the grouped list. Rows with stock become lines with trimmed
 * texts, the lines pass the packing, manufacturer, technical name and find filters, and the rest
 * goes to the shared view builder. The order picks the text that heads the groups. Filtering comes
 * first, so the builder sees none of the lines that were left out.
 */
import type { StockRow } from '@zarvo/native-contract/books/reports/stock/stock-row';
import { compareText } from '@zarvo/values/text-order';
import type { ColumnTable } from '~/kit/report/list-columns';
import {
  type ReportLine,
  type ReportModelResult,
  reportLineMatcher,
  undefinedGroupLabel,
} from '~/kit/report/report-view';
import { buildVariantView } from '~/kit/report/variant-view';
import { byNameAndId } from '../stock-fallback-order';
import { type PackingStockOrder, type PackingStockSearch, packingStockSortKeys } from './route';

type PackingChoices = Omit<PackingStockSearch, 'date' | 'hide' | 'sel' | 'fold' | 'at'>;

/** For each order, what heads the groups. */
const GROUPS: Readonly<Record<PackingStockOrder, { key: string; unnamed: string }>> = {
  alphabetical: { key: 'packing', unnamed: '(No packing)' },
  company: { key: 'manufacturer', unnamed: '(No manufacturer)' },
  technical: { key: 'technical', unnamed: undefinedGroupLabel },
};

export function buildPackingStock(
  rows: readonly StockRow[],
  search: PackingChoices,
  table: ColumnTable<ReportLine>,
): ReportModelResult {
  const { order, sort, q } = search;
  // Packings are compared in upper case on both sides, so a choice of '1 Ltr' also finds '1 LTR'.
  // Manufacturer and technical name must match exactly.
  const packings = new Set(search.pack.map(pack => pack.toUpperCase()));
  // An empty list lets every line through. Within one list a single match is enough, but a line
  // has to pass all three lists.
  const isChosen = ({ text }: ReportLine) =>
    (!packings.size || packings.has((text.packing ?? '').toUpperCase())) &&
    (!search.mfr.length || search.mfr.includes(text.manufacturer ?? '')) &&
    (!search.tech.length || search.tech.includes(text.technical ?? ''));
  // Zero and negative stock drops out here, before a line is made.
  const lines = rows
    .filter(row => row.closing_stock > 0)
    .map(packingLine)
    .filter(isChosen)
    .filter(reportLineMatcher(q));
  const { key, unnamed } = GROUPS[order];
  return buildVariantView(lines, {
    sort,
    sortKeys: packingStockSortKeys,
    table,
    fallback: byPackingAndName,
    group: {
      // Lines without the text share the group ''. The words for it are put in as a label only, so
      // that group is placed by its empty value and not by "(No packing)".
      of: line => line.text[key] ?? '',
      label: value => value || unnamed,
      compare: (a, b) => compareText(a.value, b.value),
    },
  });
}

/**
 * Trimming keeps ' Acme' and 'Acme' in one group and lets the exact comparison with the chosen
 * names work. A product name of blanks alone gives way to the item name.
 */
function packingLine(row: StockRow): ReportLine {
  return {
    kind: 'line',
    id: row.item_id,
    item: row.item_id,
    name: row.product_name.trim() || row.item_name,
    text: {
      packing: row.packing_label.trim(),
      manufacturer: row.company_name.trim(),
      technical: row.technical_name.trim(),
      itemName: row.item_name,
    },
    figures: { closing: row.closing_stock },
  };
}

/**
 * A result of 0 for equal packings is falsy, so the shared order by name and id then decides.
 */
function byPackingAndName(a: ReportLine, b: ReportLine): number {
  return compareText(a.text.packing ?? '', b.text.packing ?? '') || byNameAndId(a, b);
}
