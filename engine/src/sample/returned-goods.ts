/*
 * Chooses the goods for a return, either of a sale or of a purchase. returnedGoods draws one of
 * the latest bills up to the date, and billedLines finds what of its products can still go back.
 * If either step yields nothing, one unit of a favourite item is returned without an account.
 */
import { type BooksDatabase, row, values } from '@zarvo/service/database';
import { returnLines } from '../bills/return-lines';
import type { Masters } from './masters';
import type { Random } from './random';
import type { GoodsLine } from './typed-lines';

/** A few units of what one of the latest bills brought; without any such bill, goods that nobody remembers. */
export function returnedGoods(
  database: BooksDatabase,
  random: Random,
  masters: Masters,
  type: 'SR' | 'PR',
  date: string,
): { account: string; lines: GoodsLine[] } {
  // Skips up to 20 newer bills. Where the books hold fewer than that, no row is found and the
  // fallback below applies.
  const bill = row<{ id: string; account: string }>(
    database,
    `SELECT id, party_account AS account FROM invoice_master
     WHERE invoice_type = ? AND date <= ? AND party_account IS NOT NULL
     ORDER BY date DESC, entry DESC LIMIT 1 OFFSET ?`,
    type === 'SR' ? 'SIN' : 'PIN',
    date,
    random.between(0, 20),
  );
  const found = bill ? billedLines(database, masters, type, bill, date) : [];
  const lines = found.slice(0, random.between(1, 2)).map(({ left, ...line }) => ({
    ...line,
    units: Math.min(left, random.between(1, 3)),
  }));
  if (bill && lines.length) return { account: bill.account, lines };
  const item = random.pickFavourite(masters.items);
  return {
    account: '',
    lines: [{ item, units: 1, batch: random.pick(item.batches), rate: item.purchasePrice }],
  };
}

function billedLines(
  database: BooksDatabase,
  masters: Masters,
  type: 'SR' | 'PR',
  bill: { id: string; account: string },
  date: string,
) {
  const products = values<string>(
    database,
    'SELECT DISTINCT product_id FROM invoice_items WHERE invoice = ? AND product_id IS NOT NULL',
    bill.id,
  );
  const query = { type, account: bill.account, gstin: '', name: '', products, exclude: '' };
  const seen = new Set<string>();
  // The query names the account and the products but not the bill, so dates are checked again
  // here. An item is marked as seen after the other checks have passed, so a line that is used up
  // doesn't hide a later one of the same item.
  return returnLines(database, query).lines.flatMap(original => {
    const item = masters.items.find(({ id }) => id === original.product_id);
    const left = original.bill_quantity - original.returned;
    if (!item || left <= 0 || original.invoice_date > date || seen.has(item.id)) return [];
    seen.add(item.id);
    return { item, original, left };
  });
}
