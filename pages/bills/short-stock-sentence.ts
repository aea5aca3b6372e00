import type { ShortStock } from '@zarvo/native-contract/books/bills/bills';
import { counted } from '@zarvo/values/format';
import { formatGridQuantity } from '~/entry/grid-formats';

const MOST_NAMED = 3;

/** What the books answer to a bill. A main device with an earlier version says less, or nothing. */
export type SavedBill =
  { short_stock?: readonly ShortStock[]; data?: unknown; invoiceID?: string } | undefined;

/** The sentence on what a saved bill has sold beyond the stock; empty where there was enough. */
export function shortStockSentence(saved: SavedBill): string {
  const short = saved?.short_stock ?? [];
  if (!short.length) return '';
  const named = short
    .slice(0, MOST_NAMED)
    .map(({ name, batch_number, godown, units }) =>
      [
        name,
        batch_number && `(batch ${batch_number})`,
        godown && `in ${godown}`,
        `by ${formatGridQuantity(units)}`,
      ]
        .filter(Boolean)
        .join(' '),
    );
  const others = short.length - named.length;
  const rest = others > 0 ? ` and ${counted(others, 'other')}` : '';
  return `More was sold than there is: ${named.join(', ')}${rest}.`;
}
