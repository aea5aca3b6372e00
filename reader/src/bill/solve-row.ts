import { toPaise } from '@zarvo/values/rounding';
import {
  addsUp,
  amountFor,
  besideRate,
  factorBetween,
  grossOf,
  type LineFigures,
  percentFor,
  quantityFor,
  rateFor,
} from './arithmetic';
import { couldBe } from './figures';
import { lineFigures, ROUNDED_RATE, type Roles } from './roles';
import type { TableRow } from './table-rows';

export interface SolvedRow {
  row: TableRow;
  figures: LineFigures;
  /** `printed`: adds up as it was read. `mended`: one figure follows from the others. `open`: something is wrong. */
  state: 'printed' | 'mended' | 'open';
}

export function solveRow(row: TableRow, roles: Roles): SolvedRow {
  const read = lineFigures(row, roles);
  if (addsUp(read, roles.slack)) return { row, figures: read, state: 'printed' };
  const mended = mendRow(row, roles, read);
  return mended ? { row, figures: mended, state: 'mended' } : { row, figures: read, state: 'open' };
}

/** With the amount as it was printed, where the sums of the page prove it. */
export function keepAmount({ row, state, figures }: SolvedRow, roles: Roles): SolvedRow {
  if (state === 'printed') return { row, state, figures };
  const read = lineFigures(row, roles);
  if (addsUp(read, ROUNDED_RATE)) return { row, figures: read, state: 'printed' };
  return solveWithAmount(row, roles, read.amount) ?? { row, figures: read, state: 'open' };
}

/** With another amount, which the sums of the page ask for. */
export function solveWithAmount(row: TableRow, roles: Roles, amount: number): SolvedRow | null {
  const figures = { ...lineFigures(row, roles), amount };
  if (addsUp(figures, roles.slack)) return { row, figures, state: 'mended' };
  const mended = mendRow(row, roles, figures, true);
  return mended ? { row, figures: mended, state: 'mended' } : null;
}

const DOZEN = 12;

/** The one figure whose change makes the line add up; none where several could be it. */
function mendRow(row: TableRow, roles: Roles, read: LineFigures, amountIsSure = false): LineFigures | null {
  const text = (role: 'quantity' | 'rate' | 'amount') => row.figures.get(roles[role])?.word.text ?? '';
  const found: LineFigures[] = [];

  // One that makes the amount once GST is added was read well, and so was one at a rate for the dozen.
  const wasRead =
    factorBetween(read, roles.slack) || addsUp({ ...read, rate: read.rate / DOZEN }, roles.slack);
  const quantity = read.rate && read.amount && !wasRead ? quantityFor(read) : null;
  // A lone "1" is often overlooked, or taken for another digit or a ruled line.
  const isLoneDigit =
    Number.isInteger(quantity) &&
    (text('quantity') === '' || (text('quantity').length === 1 && Number(quantity) < 10));
  if (quantity && (isLoneDigit || couldBeQuantity(quantity, text('quantity')))) {
    found.push({ ...read, quantity });
  }
  const rate = read.quantity && read.amount ? rateFor(read) : null;
  if (rate && (!text('rate') || couldBe(rate, 2, text('rate')))) found.push({ ...read, rate });

  const amount = !amountIsSure && read.quantity && read.rate ? amountFor(read) : 0;
  if (amount && (!text('amount') || couldBe(amount / 100, 2, text('amount'))))
    found.push({ ...read, amount });

  const percents = roles.discounts.filter(({ type }) => type === 'percent');
  if (percents.length === 1 && roles.discounts.length === 1 && read.quantity && read.rate && read.amount) {
    const value = percentFor(read);
    if (value) found.push({ ...read, discounts: [{ type: 'percent', value }] });
    if (read.discounts.length && addsUp({ ...read, discounts: [] })) found.push({ ...read, discounts: [] });
  }
  const amounts = roles.discounts.filter(({ type }) => type === 'amount');
  const [discount] = amounts;
  if (discount && roles.discounts.length === 1 && read.quantity && read.rate) {
    const value = (grossOf(read) - besideRate(read)) / 100;
    const printed = row.figures.get(discount.column)?.word.text ?? '';
    if (value === 0) found.push({ ...read, discounts: [] });
    else if (value > 0 && couldBe(value, 2, printed))
      found.push({ ...read, discounts: [{ type: 'amount', value }] });
  }
  // Many bills print the gross amount, too: it tells between several that would add up.
  const isPrinted = (figures: LineFigures) =>
    [...row.figures].some(
      ([column, { value }]) =>
        column !== roles.amount && column.kind === 'amount' && toPaise(value) === grossOf(figures),
    );
  const [only] =
    found.length === 1 ? found : found.filter(isPrinted).length === 1 ? found.filter(isPrinted) : [];
  return only ?? null;
}

/** A point is easily overlooked, but where none is printed nothing else makes 66 of 0.66. */
function couldBeQuantity(quantity: number, text: string): boolean {
  const isPart = !Number.isInteger(quantity) && /^\d+$/.test(text);
  const digits = quantity.toFixed(decimalsOf(quantity)).replace('.', '');
  return isPart ? digits === text : couldBe(quantity, decimalsOf(quantity), text);
}

function decimalsOf(value: number): number {
  return String(value).split('.')[1]?.length ?? 0;
}
