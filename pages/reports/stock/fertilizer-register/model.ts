/*
 * Turns the rows of the fertilizer register into lines with bags and tonnes, filters them by
 * product and find text, and sums what is left. Lines are made for the whole answer first, as the
 * choice of products must go on offering those that the filter hides. It also settles the texts of
 * the letterhead, which the print asks for separately.
 */
import type { FertilizerRegisterRow } from '@zarvo/native-contract/books/reports/stock/fertilizer-register';
import { roundToKilograms } from '@zarvo/values/rounding';
import { rowMatcher } from '~/kit/choose/fuzzy-search';
import { summedView } from '~/kit/report/column-sums';
import { filledBy } from '~/kit/report/filled';
import type { ColumnTable } from '~/kit/report/list-columns';
import type { ReportLine, ReportModelResult } from '~/kit/report/report-view';
import type { FertilizerRegisterSearch } from './route';

export interface FertilizerRegisterView extends ReportModelResult {
  /** All products of the answer, to choose from. */
  options: { value: string; label: string }[];
}

/**
 * Finds by the product's name and its packing; the item's own name is not searched when it
 * differs.
 */
const matcher = rowMatcher(({ name, text }: ReportLine) => [name, text.packing ?? '']);

export function buildFertilizerRegister(
  rows: readonly FertilizerRegisterRow[],
  { products, q }: Pick<FertilizerRegisterSearch, 'products' | 'q'>,
  table: ColumnTable<ReportLine>,
): FertilizerRegisterView {
  const all = rows.map(registerLine);
  // An empty list of products means no restriction, so all lines pass on to the find text.
  const lines = all.filter(({ id }) => !products.length || products.includes(id)).filter(matcher(q));
  // Tests whether a line has a figure other than 0 under the key, for three columns that many
  // registers leave at zero. It is given the whole answer as well as the filtered lines.
  const moved = (key: string) => filledBy(all, lines, ({ figures }) => Boolean(figures[key]));
  return {
    ...summedView(lines, table),
    filled: {
      sales_returns: moved('sales_returns'),
      purchase_returns: moved('purchase_returns'),
      adjustment: moved('adjustment'),
    },
    options: all.map(({ id, name, text }) => ({
      value: id,
      label: [name, text.packing].filter(Boolean).join(' - '),
    })),
  };
}

/**
 * The line of a product. Without a weight there are no tonnes, and no total of them either: NaN stays what it is in
 * every sum.
 */
function registerLine(row: FertilizerRegisterRow): ReportLine {
  // A weight of 0 or less counts as not recorded. NaN is falsy, so the packing below stays empty
  // instead of reading "NaN kg".
  const weight = row.pack_weight_kg > 0 ? row.pack_weight_kg : Number.NaN;
  // Kilograms to tonnes: 30 bags of 45 kg are 1350 kg, or 1.35. With a weight of NaN the product
  // is NaN even for 0 bags.
  const tonnes = (bags: number) => roundToKilograms((bags * weight) / 1000);
  // The sign of leakage is turned round so that the adjustment reads as a change of stock: a
  // leakage of 3 gives -3. missingWeight is 1 or 0, so its sum is the number of products without a
  // weight.
  return {
    kind: 'line',
    id: row.item_id,
    item: row.item_id,
    name: row.product_name.trim() || row.item_name.trim(),
    text: {
      itemName: row.item_name,
      packing: row.packing_label.trim() || (weight ? `${weight} kg` : ''),
    },
    figures: {
      opening: row.opening_stock,
      opening_mt: tonnes(row.opening_stock),
      received: row.purchase_quantity,
      received_mt: tonnes(row.purchase_quantity),
      sales: row.sale_quantity,
      sales_returns: row.sale_return_quantity,
      purchase_returns: row.purchase_return_quantity,
      adjustment: -row.leakage,
      closing: row.closing_stock,
      closing_mt: tonnes(row.closing_stock),
      missingWeight: Number(Number.isNaN(weight)),
    },
  };
}

/** The texts of the letterhead: as they were typed, else as the company's particulars have them. */
export function fertilizerDeclaration(
  search: Pick<FertilizerRegisterSearch, 'business' | 'ifms' | 'proprietor' | 'to' | 'declaration'>,
  company: ReadonlyMap<string, string>,
) {
  const of = (key: string) => company.get(key)?.trim() ?? '';
  const officer = ['The Agriculture Officer', 'Department of Agriculture'];
  // The fallbacks differ: business has a fixed text, ifms and proprietor come from the
  // particulars, and the declaration has none and is left out of the print when empty. With the
  // state Kerala the addressee ends in "Government of Kerala"; without a state it stops after the
  // department.
  return {
    business: search.business || 'Fertilizer Retailer',
    ifms: search.ifms || of('ifms_id'),
    proprietor: search.proprietor || of('owner'),
    to: search.to || [...officer, ...(of('state') ? [`Government of ${of('state')}`] : [])].join(', '),
    declaration: search.declaration,
  };
}
