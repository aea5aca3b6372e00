import type { LineToCredit } from '@zarvo/bill-model/rate-difference-note';
import type {
  AgreedPriceChange,
  RateDifferenceRow,
} from '@zarvo/native-contract/books/reports/goods/rate-difference';
import { roundSixDecimals } from '@zarvo/values/rounding';
import { compareCodeOrder } from '@zarvo/values/text-order';
import type { ColumnTable } from '~/kit/report/list-columns';
import {
  type ReportGroup,
  type ReportLine,
  type ReportModelResult,
  type ReportRow,
  reportLineMatcher,
} from '~/kit/report/report-view';
import { buildVariantView } from '~/kit/report/variant-view';
import { type RateDifferenceSearch, rateDifferenceSortKeys } from './route';

/** The kinds of bill in the order of the paper. */
export const rateDifferenceKinds = ['PIN', 'PR', 'SIN', 'SR'] as const;
export type DifferenceKind = (typeof rateDifferenceKinds)[number];
export type ByKind = Record<DifferenceKind, number>;

export const rateDifferenceKindTitles: Readonly<Record<DifferenceKind, string>> = {
  PIN: 'Purchases',
  PR: 'Purchase Returns',
  SIN: 'Sales',
  SR: 'Sales Returns',
};

/** The prices that were typed and aren't saved yet, by line. */
export type TypedPrices = ReadonlyMap<string, number>;

export interface RateDifferences extends ReportModelResult {
  /** The differences by kind of bill, of every line of the party, whatever Find shows. */
  byKind: ByKind;
}

/**
 * An amount to the paisa, halves upwards. 1.005 is a little less as a binary fraction, and counts as a half all the
 * same.
 */
export function roundDifference(amount: number): number {
  return Math.round((amount + 2 ** -52) * 100) / 100;
}

export function rateDifferenceFigures(quantity: number, billed: number, agreed: number) {
  const rate = agreed === 0 ? 0 : roundSixDecimals(billed - agreed);
  return { qty: quantity, billed, agreed, rate, diff: roundDifference(quantity * rate) };
}

export function buildRateDifferenceLines(
  rows: readonly RateDifferenceRow[],
  { q, sort }: Pick<RateDifferenceSearch, 'q' | 'sort'>,
  table: ColumnTable<ReportLine>,
  typed: TypedPrices = new Map(),
): RateDifferences {
  const lines = rows.map(row => differenceLine(row, typed));
  const view = buildVariantView(lines.filter(reportLineMatcher(q)), {
    sort,
    sortKeys: rateDifferenceSortKeys,
    table,
  });
  return { ...view, byKind: sumByKind(lines) };
}

function differenceLine(row: RateDifferenceRow, typed: TypedPrices): ReportLine {
  const agreed = typed.get(row.line_id) ?? row.agreed_rate;
  return {
    kind: 'line',
    id: row.line_id,
    item: row.product_id,
    name: row.product_name.trim(),
    text: {
      invoice: row.invoice_number.trim(),
      date: (row.invoice_date || row.date).slice(0, 10),
      printDate: (row.date || row.invoice_date).slice(0, 10),
      kind: row.kind,
      company: row.company.trim(),
    },
    hidden: {
      // Only bills of the open year can be opened.
      invoice: row.year ? '' : row.invoice_id,
      credited: row.credited_note_id,
      typed: typed.has(row.line_id) ? 'typed' : '',
    },
    figures: rateDifferenceFigures(row.quantity, row.billed_rate, agreed),
  };
}

function sumByKind(lines: readonly ReportLine[]): ByKind {
  const sums = { PIN: 0, PR: 0, SIN: 0, SR: 0 };
  for (const kind of rateDifferenceKinds) {
    for (const { text, figures } of lines) {
      if (text.kind === kind) sums[kind] = roundDifference(sums[kind] + (figures.diff ?? 0));
    }
  }
  return sums;
}

/** The differences of purchases and of sales, less those of their returns. */
export function rateDifferenceNets({ PIN, PR, SIN, SR }: ByKind): { purchases: number; sales: number } {
  return { purchases: roundDifference(PIN - PR), sales: roundDifference(SIN - SR) };
}

/** The rows as paper has them: under a heading for each kind, and one for each company in it. */
export function rateDifferencePrintRows(lines: readonly ReportLine[]): { rows: ReportRow[]; byKind: ByKind } {
  const rows = rateDifferenceKinds.flatMap(kind => {
    const own = lines.filter(({ text }) => text.kind === kind);
    if (!own.length) return [];
    const sorted = own.toSorted(
      (a, b) =>
        compareCodeOrder(a.text.company ?? '', b.text.company ?? '') ||
        compareCodeOrder(a.name, b.name) ||
        compareCodeOrder(a.text.printDate ?? '', b.text.printDate ?? ''),
    );
    let last = '';
    const listed = sorted.flatMap((line): ReportRow[] => {
      const company = line.text.company ?? '';
      const isNew = company !== '' && company !== last;
      last = company;
      return isNew ? [heading(1, `company:${kind}:${company}`, company), line] : [line];
    });
    return [heading(0, `type:${kind}`, rateDifferenceKindTitles[kind].toUpperCase()), ...listed];
  });
  return { rows, byKind: sumByKind(lines) };
}

function heading(level: number, id: string, label: string): ReportGroup {
  return { kind: 'group', level, id, label, value: '', note: '', count: 0, figures: {} };
}

/** The changes that are sent to the books, which refuse a line that says something else by now. */
export function agreedPriceChanges(
  rows: readonly RateDifferenceRow[],
  typed: TypedPrices,
): AgreedPriceChange[] {
  return rows.flatMap(row => {
    const agreed_price = typed.get(row.line_id);
    if (agreed_price === undefined) return [];
    const { line_id, invoice_id, product_id, batch } = row;
    return {
      line_id,
      invoice_id,
      product_id,
      batch,
      agreed_price,
      expected_agreed_price: row.agreed_rate,
      expected_quantity: row.quantity,
    };
  });
}

/** Whether a line is a sale or sales return whose difference no note has credited. */
export function isRateDifferenceOpen({ text, hidden, figures }: ReportLine): boolean {
  return (text.kind === 'SIN' || text.kind === 'SR') && Boolean(figures.diff) && !hidden?.credited;
}

export function withRateDifference(row: RateDifferenceRow, { text, figures }: ReportLine): LineToCredit {
  const { rate = 0, diff = 0 } = figures;
  const isReturn = text.kind === 'SR' || text.kind === 'PR';
  return { ...row, difference_rate: rate, difference: diff, net_difference: isReturn ? -diff : diff };
}
