/*
 * Turns purchase rows into the lines of one supplier and one kind of bill, either as they are or
 * summed by product and unit. The find text is applied after that, and the shared view builder
 * then sorts and totals what is left. For paper the sorted rows are grouped once more, under
 * product headings. Summary and paper use the same grouping, which keeps the order in which the
 * keys first come.
 */
import type { PurchaseDiscountRow } from '@zarvo/native-contract/books/reports/analytics/purchase-discounts';
import { roundToPaise } from '@zarvo/values/rounding';
import { compareCodeOrder, compareText } from '@zarvo/values/text-order';
import { sumColumns } from '~/kit/report/column-sums';
import { filledBy } from '~/kit/report/filled';
import type { ColumnTable } from '~/kit/report/list-columns';
import {
  isGroupRow,
  type ReportGroup,
  type ReportLine,
  type ReportModelResult,
  type ReportRow,
  reportLineMatcher,
} from '~/kit/report/report-view';
import { buildVariantView } from '~/kit/report/variant-view';
import { type PurchaseDiscountSearch, purchaseDiscountSortKeys } from './route';

/**
 * The search narrows the lines after the summary is made. A summary line is therefore found or
 * left out as a whole, and its sums never cover just some of its bills.
 */
export function buildPurchaseDiscountView(
  rows: readonly PurchaseDiscountRow[],
  {
    supplier,
    show,
    view,
    q,
    sort,
  }: Pick<PurchaseDiscountSearch, 'supplier' | 'show' | 'view' | 'q' | 'sort'>,
  table: ColumnTable<ReportLine>,
): ReportModelResult {
  const kind = billKind(show);
  const lines = rows
    .filter(row => row.kind === kind && row.supplier_id === supplier)
    .map(purchaseDiscountLine);
  const shown = view === 'summary' ? purchaseDiscountSummaryLines(lines, table) : lines;
  const found = shown.filter(reportLineMatcher(q));
  const result = buildVariantView(found, {
    sort,
    sortKeys: purchaseDiscountSortKeys,
    table,
    // Settles the order where the chosen sort doesn't. The product's id follows its name, so that
    // two products of one name don't get mixed, and date and bill order the lines within a
    // product.
    fallback: (a, b) =>
      compareText(a.name, b.name) ||
      compareCodeOrder(a.item, b.item) ||
      compareText(a.text.unit ?? '', b.text.unit ?? '') ||
      compareCodeOrder(a.text.date ?? '', b.text.date ?? '') ||
      compareText(a.text.bill ?? '', b.text.bill ?? ''),
  });
  // Each column is judged by the lines before the search and by those it left. If only Zinc has
  // charges, a search for Urea gives `found: false` for them.
  return {
    ...result,
    filled: {
      charges: filledBy(shown, found, ({ figures }) => Boolean(figures.charges)),
      less: filledBy(shown, found, ({ figures }) => Boolean(figures.less)),
      batch: filledBy(shown, found, ({ text }) => Boolean(text.batch)),
      expiry: filledBy(shown, found, ({ text }) => Boolean(text.expiry)),
    },
  };
}

/**
 * The screen uses this too, so that the charges it counts are of the same kind of bill as the
 * lines.
 */
export function billKind(show: PurchaseDiscountSearch['show']): PurchaseDiscountRow['kind'] {
  return show === 'returns' ? 'PR' : 'PIN';
}

/**
 * The three taxes are rounded after adding, since binary fractions leave a trace: 0.1 + 0.2 gives
 * 0.30000000000000004, and the line should have 0.3. The bill's id goes under `hidden`, from where
 * the screen opens it.
 */
function purchaseDiscountLine(row: PurchaseDiscountRow): ReportLine {
  return {
    kind: 'line',
    id: row.id,
    item: row.product_id,
    name: row.product,
    text: {
      date: row.date,
      bill: row.invoice_number,
      batch: row.batch,
      expiry: row.expiry,
      unit: row.converted_unit,
    },
    hidden: { invoice: row.invoice_id },
    figures: {
      qty: row.quantity,
      converted: row.converted_quantity,
      price: row.price,
      gross: row.gross,
      discount: row.discount,
      tax: roundToPaise(row.cgst + row.sgst + row.igst),
      charges: row.additions,
      less: row.deductions,
      net: row.net,
      rate: row.net_rate,
    },
  };
}

/** One line for each product and unit. */
export function purchaseDiscountSummaryLines(
  lines: readonly ReportLine[],
  table: ColumnTable<ReportLine>,
): ReportLine[] {
  return byKey(lines, ({ item, name, text }) => [item, name, text.unit].join('\n')).map(
    ([id, first, members]) => {
      const sums = sumColumns(table, members);
      const { qty = 0, gross = 0, net = 0 } = sums;
      // Only what holds for all members is kept from the first line. Its date, bill and batch
      // would be wrong for a sum, so `text` and `hidden` are replaced. Price and rate are worked
      // out from the sums: 10 units for 50 and 30 for 210 make 260 / 40 = 6.5, not the mean of 5
      // and 7. Without a quantity both are 0, which avoids dividing by zero.
      return {
        ...first,
        id,
        text: { unit: first.text.unit ?? '' },
        hidden: {},
        figures: { ...sums, price: qty ? roundRate(gross / qty) : 0, rate: qty ? roundRate(net / qty) : 0 },
      };
    },
  );
}

/** A rate to the paisa. A half goes up where binary fractions put it just below: 2.01 for two is 1.01 each. */
function roundRate(rate: number): number {
  // The nudge follows the sign, so a negative rate is rounded like a positive one: 1.005 becomes
  // 1.01 and -1.005 becomes -1.01. Zero has no sign and stays zero.
  return roundToPaise(rate + Math.sign(rate) * 1e-9);
}

/**
 * Begins the id of a heading and is how one is recognised later, so a line's id must not begin
 * with it.
 */
const HEADING = 'product:';

/** The rows as paper has them: lines under their products, each with its total. */
export function purchaseDiscountPrintRows(
  rows: readonly ReportRow[],
  table: ColumnTable<ReportLine>,
): ReportRow[] {
  // Groups already in the list are dropped, since the paper makes its own.
  const lines = rows.filter((row): row is ReportLine => !isGroupRow(row));
  return byKey(lines, ({ item, name }) => `${item}\n${name}`).flatMap(([key, first, members]) => {
    // Heading and total share their key and figures. The start of the id keeps the two apart.
    const group = (id: string, label: string): ReportGroup => ({
      kind: 'group',
      id: id + key,
      label,
      value: key,
      note: '',
      count: members.length,
      figures: sumColumns(table, members),
    });
    return [group(HEADING, first.name), ...members, group('total:', '')];
  });
}

export function isProductHeading({ id }: ReportRow): boolean {
  return id.startsWith(HEADING);
}

/**
 * A `Map` keeps the order in which keys were added, so a group stands where its first line stood
 * and its lines keep their order: Urea, Zinc, Urea gives Urea with two lines, then Zinc with one.
 * The first line is also among the lines of its group.
 */
function byKey(
  lines: readonly ReportLine[],
  keyOf: (line: ReportLine) => string,
): [key: string, first: ReportLine, lines: ReportLine[]][] {
  const found = new Map<string, [string, ReportLine, ReportLine[]]>();
  for (const line of lines) {
    const key = keyOf(line);
    const known = found.get(key);
    if (known) known[2].push(line);
    else found.set(key, [key, line, [line]]);
  }
  return [...found.values()];
}

/** The suppliers by name; one without an account can't be chosen. */
export function purchaseDiscountSuppliers(
  rows: readonly PurchaseDiscountRow[],
): { value: string; label: string }[] {
  // The map leaves one entry for each id, with the name from the last row that has it. The id
  // settles the order of suppliers with the same name.
  return [...new Map(rows.map(row => [row.supplier_id, row.supplier]))]
    .flatMap(([value, label]) => (value ? { value, label } : []))
    .sort((a, b) => compareText(a.label, b.label) || compareCodeOrder(a.value, b.value));
}
