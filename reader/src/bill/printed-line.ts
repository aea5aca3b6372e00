import type { PrintedLine } from '@zarvo/native-contract/control/bill-reads';
import { formatMoney } from '@zarvo/values/format';
import { toPaise } from '@zarvo/values/rounding';
import { grossOf } from './arithmetic';
import type { Balance } from './balance';
import type { ReadItem } from './read-page';

/** The line as the service answers it: what the sums of the bill don't support is left out, and the note says so. */
export function printedLine(
  item: ReadItem,
  gstRate: number | null,
  sound: Pick<Balance, 'agrees' | 'includesTax' | 'net'>,
): PrintedLine {
  const { figures, texts, state, row, unit } = item;
  const { product_code, description, hsn, printed_pack, batch, other_batch, mfg_date, expiry_date } = texts;
  const isOpen = state === 'open';
  const { quantity, rate } = isPossible(item, sound) ? figures : { quantity: 0, rate: 0 };
  const amount = isOpen && !sound.agrees ? 0 : figures.amount;
  return {
    ...{ product_code, description, hsn, printed_pack, batch, other_batch, mfg_date, expiry_date },
    note: [
      noteOf(item, sound),
      row.free ? `Comes with ${row.free} free.` : '',
      texts.scheme && !row.free ? `Scheme ${texts.scheme}: compare how many came.` : '',
      state === 'printed' && rate === 0 ? 'Free goods.' : '',
      texts.unclear.length ? `Unclear on the photo: ${texts.unclear.join(', ')}.` : '',
    ]
      .filter(Boolean)
      .join(' '),
    rate: toPaise(rate) / 100,
    gross: (isOpen || !figures.discounts.length ? amount : grossOf(figures)) / 100,
    rate_includes_tax: sound.includesTax,
    discounts: isOpen ? [] : figures.discounts,
    gst_rate: gstRate,
    taxable: sound.includesTax ? 0 : amount / 100,
    printed_quantity: quantity,
    printed_free: row.free,
    printed_unit: unit,
    ...(unit && texts.unclear.includes('unit') && { unit_unclear: true }),
    printed_rate: (rate && row.printedRate) || rate,
  };
}

/** A line of more than the whole bill has a figure that was read together with another. */
function isPossible({ figures, state }: ReadItem, { net }: Pick<Balance, 'net'>): boolean {
  return state !== 'open' || net === 0 || grossOf(figures) <= net;
}

function noteOf(item: ReadItem, sound: Pick<Balance, 'agrees' | 'net'>): string {
  const { figures, state } = item;
  if (state === 'printed') return '';
  if (state === 'mended')
    return sound.agrees ? '' : 'One figure was unclear and follows from the others: compare this line.';
  const read = `${figures.quantity} × ${formatMoney(figures.rate)}`;
  if (sound.agrees) return `${read} was read, which isn't the line's amount: compare quantity and rate.`;
  const sum = `${read} = ${formatMoney(figures.amount / 100)} was read, which doesn't add up`;
  return isPossible(item, sound) ? `${sum}: compare quantity and rate.` : `${sum}: enter the line's figures.`;
}
