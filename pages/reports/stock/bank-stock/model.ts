import type { BankStockRow } from '@zarvo/native-contract/books/reports/stock/bank-stock';
import { roundSixDecimals, roundToPaise } from '@zarvo/values/rounding';
import { compareCodeOrder } from '@zarvo/values/text-order';
import type { ColumnTable } from '~/kit/report/list-columns';
import {
  isGroupRow,
  type ReportLine,
  type ReportModelResult,
  type ReportRow,
  reportLineMatcher,
} from '~/kit/report/report-view';
import { buildVariantView, type VariantGrouping } from '~/kit/report/variant-view';
import { byNameAndId } from '../stock-fallback-order';
import { type BankStockSearch, bankStockSortKeys } from './route';

const byCategory: VariantGrouping = {
  of: line => line.text.category ?? '',
  label: category => category || '(No category)',
  compare: (a, b) => compareCodeOrder(a.value, b.value),
};

export function buildBankStock(
  rows: readonly BankStockRow[],
  { report, rate, pct, sort, q }: Pick<BankStockSearch, 'report' | 'rate' | 'pct' | 'sort' | 'q'>,
  table: ColumnTable<ReportLine>,
): ReportModelResult {
  const isByValue = report === 'new';
  const isFound = reportLineMatcher(q);
  const lines = rows
    // Items below zero lower the value that a bank lends on, so a statement by value has them. They are no part of a
    // category's stock.
    .filter(row => (isByValue ? row.closing_stock !== 0 : row.closing_stock > 0))
    .map(row => bankLine(row, isByValue ? row.rate : adjustBankRate(row.rate, rate, pct)))
    .filter(isFound);
  const byAmount = (a: ReportLine, b: ReportLine) =>
    (b.figures.amount ?? 0) - (a.figures.amount ?? 0) || byNameAndId(a, b);
  return buildVariantView(lines, {
    sort,
    sortKeys: bankStockSortKeys,
    table,
    fallback: isByValue ? byAmount : byNameAndId,
    group: isByValue ? undefined : byCategory,
  });
}

/** Price and amount are what paper says of them: a bank multiplies and adds up what it reads. */
function bankLine(row: BankStockRow, exactPrice: number): ReportLine {
  const price = roundToPaise(exactPrice);
  return {
    kind: 'line',
    id: row.item_id,
    item: row.item_id,
    name: row.item_name,
    text: { category: row.group.trim() },
    figures: {
      qty: row.closing_stock,
      price,
      amount: roundToPaise(row.closing_stock * price),
      belowZero: Number(row.closing_stock < 0),
    },
  };
}

export function adjustBankRate(price: number, rate: BankStockSearch['rate'], pct: string): number {
  const change = (price * (Number(pct) || 0)) / 100;
  return price + { actual: 0, increase: change, decrease: -change }[rate];
}

const amountOf = (line: ReportLine) => line.figures.amount ?? 0;

/** The worth of the marked lines among those that are listed: what Find hides isn't printed either. */
export function markedAmount(lines: readonly ReportLine[], marked: readonly string[]): number {
  const ids = new Set(marked);
  return lines.reduce((sum, line) => (ids.has(line.id) ? roundSixDecimals(sum + amountOf(line)) : sum), 0);
}

/** How far a sum may miss a whole amount: sums of products in rupees do so by the last digit of a number. */
const TOLERANCE = 1e-9;

/** Marks or unmarks one line. A bank that asked for stock up to an amount is never shown more. */
export function toggleMarkToTarget(
  lines: readonly ReportLine[],
  marked: readonly string[],
  line: ReportLine,
  target: number,
): { selected: string[]; refused: '' | 'empty' | 'over' } {
  if (marked.includes(line.id)) return { selected: marked.filter(id => id !== line.id), refused: '' };
  const refused = () => {
    if (!(target > 0)) return '';
    if ((line.figures.qty ?? 0) <= 0) return 'empty';
    return markedAmount(lines, marked) + amountOf(line) > target + TOLERANCE ? 'over' : '';
  };
  const reason = refused();
  return { selected: reason ? [...marked] : [...marked, line.id], refused: reason };
}

/**
 * Marks lines from the top up to the amount, and ends at the first one that would pass it; unmarks when any is marked.
 */
export function markToTarget(
  lines: readonly ReportLine[],
  marked: readonly string[],
  target: number,
): string[] {
  if (lines.some(line => marked.includes(line.id))) return [];
  if (!(target > 0)) return lines.map(line => line.id);
  const selected: string[] = [];
  let sum = 0;
  for (const line of lines) {
    const amount = amountOf(line);
    if (amount <= 0) continue;
    if (sum + amount > target + TOLERANCE) break;
    sum = roundSixDecimals(sum + amount);
    selected.push(line.id);
  }
  return selected;
}

export function groupAmountSummary(rows: readonly ReportRow[]): { label: string; amount: number }[] {
  return rows.filter(isGroupRow).map(({ label, figures }) => ({ label, amount: figures.amount ?? 0 }));
}
