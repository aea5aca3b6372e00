import { afterDiscounts, amountFor, besideRate, grossOf } from './arithmetic';
import { type Balance, balance } from './balance';
import type { ReadItem } from './read-page';
import { lineFigures } from './roles';
import { keepAmount, solveWithAmount } from './solve-row';
import type { PrintedSum } from './sums';
import type { TaxGroup } from './tax-rows';
import type { TaxSides } from './tax-sides';
import { taxesOfTable } from './tax-table';

export interface Agreed {
  items: ReadItem[];
  /** What the lines come to, as the sums were compared with it. */
  total: number;
  sound: Balance;
  tries: number;
}

/**
 * The sums of the page judge its lines: an amount that they ask for is right, whatever was read. The books work out a
 * line's amount on the side of GST on which its rate stands, so the answer has it there.
 */
export function agreeWithSums(
  items: ReadItem[],
  printed: PrintedSum[],
  groups: TaxGroup[],
  sides: TaxSides,
): Agreed {
  if (sides === 'in the amounts') {
    const untaxed = judge(items.map(withAmountBesideRate), printed, groups);
    if (untaxed.sound.agrees && untaxed.sound.reachesNet) return untaxed;
  }
  const agreed = judge(items, printed, groups);
  if (sides === 'same') return agreed;
  const sound = { ...agreed.sound, includesTax: sides === 'in the rates' };
  return { ...agreed, items: agreed.items.map(withAmountBesideRate), sound };
}

function withAmountBesideRate(item: ReadItem): ReadItem {
  const { figures, state, row, roles } = item;
  const worth = afterDiscounts(grossOf(figures), figures.discounts);
  const amount = state === 'open' ? besideRate(figures) : worth;
  const printed = row.figures.get(roles.amount);
  const cells = printed && new Map(row.figures).set(roles.amount, { ...printed, value: amount / 100 });
  return {
    ...item,
    figures: { ...figures, amount, taxFactor: 1 },
    row: { ...row, figures: cells ?? row.figures, taxFactor: 1 },
  };
}

function judge(items: ReadItem[], printed: PrintedSum[], groups: TaxGroup[]): Agreed {
  const sums = withTaxes(withoutSummedDiscount(printed, items), groups, items);
  const total = items.reduce((sum, { row, roles }) => sum + lineFigures(row, roles).amount, 0);
  const asPrinted = balance(total, sums);
  if (asPrinted.agrees) {
    const kept = items.map(item => ({ ...item, ...keepAmount(item, item.roles) }));
    return { items: kept, total, sound: asPrinted, tries: 1 };
  }
  const read = { items, total: amountOf(items), sound: balance(amountOf(items), sums) };
  const { wanted } = read.sound;
  if (wanted === null) return { ...read, tries: 1 };
  for (const changed of mendedWays(items, wanted)) {
    const better = balance(amountOf(changed), sums);
    if (better.agrees) return { items: changed, total: amountOf(changed), sound: better, tries: 2 };
  }
  return { ...read, tries: 2 };
}

/** Where one line alone is in doubt, it has what is missing; where several are, their rates may still tell. */
function mendedWays(items: ReadItem[], wanted: number): ReadItem[][] {
  const open = items.filter(({ state }) => state === 'open');
  const missing = wanted - amountOf(items);
  const doubtful = open.length ? open : items.filter(({ state }) => state === 'mended');
  const single = doubtful.flatMap(item => {
    const mended =
      open.length > 1 ? null : solveWithAmount(item.row, item.roles, item.figures.amount + missing);
    return mended ? [items.map(other => (other === item ? { ...item, ...mended } : other))] : [];
  });
  return open.length
    ? [...single, items.map(item => (open.includes(item) ? withOwnAmount(item) : item))]
    : single;
}

function withOwnAmount(item: ReadItem): ReadItem {
  const { figures } = item;
  return { ...item, figures: { ...figures, amount: amountFor(figures) }, state: 'mended' };
}

function amountOf(items: ReadItem[]): number {
  return items.reduce((sum, { figures }) => sum + figures.amount, 0);
}

/** A discount that only sums up what the lines have taken off is none, nor is what it's taken from their value. */
function withoutSummedDiscount(sums: PrintedSum[], items: ReadItem[]): PrintedSum[] {
  const gross = items.reduce((sum, { figures }) => sum + grossOf(figures), 0);
  const discount = gross - items.reduce((sum, { figures }) => sum + besideRate(figures), 0);
  const isNear = (amount: number, wanted: number) => Math.abs(Math.abs(amount) - wanted) <= items.length + 1;
  const isSummed = ({ kind, amount, others }: PrintedSum) =>
    kind === 'less' && discount > 0 && [amount, ...others].some(read => isNear(read, discount));
  if (!sums.some(isSummed)) return sums;
  return sums.filter(sum => !isSummed(sum) && !(sum.kind === 'taxable' && isNear(sum.amount, gross)));
}

function withTaxes(sums: PrintedSum[], groups: TaxGroup[], items: ReadItem[]): PrintedSum[] {
  const hasTaxes = sums.some(({ kind }) => kind === 'cgst' || kind === 'sgst' || kind === 'igst');
  return hasTaxes ? sums : [...sums, ...taxesOfTable(groups, amountOf(items))];
}
