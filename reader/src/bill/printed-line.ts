import type { PrintedLine } from '@zarvo/native-contract/control/bill-reads';
import { formatMoney } from '@zarvo/values/format';
import { grossOf } from './arithmetic';
import type { Balance } from './balance';
import type { ReadItem } from './read-page';

interface Surroundings extends Pick<Balance, 'agrees' | 'includesTax'> {
  /** Many lines don't add up by themselves: the supplier counts in a way that he doesn't print. */
  isLoose: boolean;
}

/** The line as the service answers it: what isn't sure is left out, and the note says so. */
export function printedLine(
  item: ReadItem,
  gstRate: number | null,
  { agrees, includesTax, isLoose }: Surroundings,
): PrintedLine {
  const { figures, texts, state } = item;
  const { unit, gstRate: _, unclear, ...names } = texts;
  const isOpen = state === 'open';
  const quantity = isOpen && !(isLoose && agrees) ? 0 : figures.quantity;
  const rate = isOpen ? 0 : figures.rate;
  const amount = isOpen && !agrees ? 0 : figures.amount;
  return {
    ...names,
    note: [noteOf(item, agrees), unclear.length ? `Unclear on the photo: ${unclear.join(', ')}.` : '']
      .filter(Boolean)
      .join(' '),
    rate,
    gross: (isOpen || !figures.discounts.length ? amount : grossOf(figures)) / 100,
    rate_includes_tax: includesTax,
    discounts: isOpen ? [] : figures.discounts,
    gst_rate: gstRate,
    taxable: includesTax ? 0 : amount / 100,
    printed_quantity: quantity,
    printed_unit: unit || unitBeside(item),
    printed_rate: rate,
  };
}

/** Behind the quantity, in its cell or in a column that has its heading, or none. */
function unitBeside({ row, roles }: ReadItem): string {
  const own = row.figures.get(roles.quantity)?.unit;
  const columns = [...row.cells.keys()].sort((a, b) => a.left - b.left);
  const next = columns[columns.indexOf(roles.quantity) + 1];
  const beside =
    next && (!next.kind || next.kind === 'quantity')
      ? (row.cells.get(next) ?? []).map(({ text }) => text).join('')
      : '';
  return (own || (/^[A-Za-z]{2,6}\.?$/.test(beside) ? beside : '')).replace(/[^A-Za-z]/g, '');
}

function noteOf({ figures, state }: ReadItem, agrees: boolean): string {
  if (state === 'printed') return '';
  if (state === 'mended')
    return agrees ? '' : 'One figure was unclear and follows from the others: compare this line.';
  const read = `${figures.quantity} × ${formatMoney(figures.rate)}`;
  return agrees
    ? `${read} was read, which isn't the line's amount: compare quantity and rate.`
    : `${read} = ${formatMoney(figures.amount / 100)} was read, which doesn't add up: enter the line's figures.`;
}
