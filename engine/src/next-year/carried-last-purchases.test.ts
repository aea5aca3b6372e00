import { type BooksDatabase, run } from '@zarvo/service/database';
import { expect, test } from 'vitest';
import { followYear } from '../../testing/follow-year';
import { nextBooks } from '../../testing/next-books';
import { yearBounds } from '../figures/year-bounds';
import { bankStock, bankStockAtCost } from '../reports/stock/bank-stock';
import { LAST_PURCHASES } from '../reports/stock/last-purchase-rates';
import { openSample } from '../sample/open-sample';
import { saveInvoice } from '../sample/save-invoice';
import { Change } from '../writing/change';
import { followedYear, noteFollowedYear } from './followed-year';

/** What the bank is told of the stock on the first or the last day of the year. */
function told(books: BooksDatabase, side: 'start' | 'end') {
  const choice = { end_date: yearBounds(books)[side], include_zero: false };
  return [bankStock, bankStockAtCost].map(report => report(books, choice));
}

test('the bank is told the same prices on 1 April as on 31 March', () => {
  const { database: first, masters } = openSample();
  const [party] = masters.suppliers;
  const [item] = masters.items;
  const [batch] = item?.batches ?? [];
  if (!party || !item || !batch) throw new Error('The sample has goods.');
  for (const rate of [100, 130]) {
    const lines = [{ item, batch, units: 10, rate }];
    saveInvoice(new Change(first), masters, {
      type: 'PIN',
      date: '2026-03-01',
      party,
      payment: 'credit',
      lines,
    });
  }
  // Without a purchase price, both of the bank's lists go by what was bought last.
  run(first, 'UPDATE stock SET purchase_price = 0');
  const closed = told(first, 'end');
  const second = nextBooks(first);
  expect(told(second, 'start')).toEqual(closed);
  expect(told(nextBooks(second), 'start')).toEqual(closed);

  // An earlier version didn't take the prices over: they come when the year follows the one before it.
  run(second, 'DELETE FROM carried_records WHERE kind = ?', LAST_PURCHASES);
  const kinds = followedYear(second).kinds.filter(kind => kind !== LAST_PURCHASES);
  noteFollowedYear(new Change(second), { kinds });
  expect(told(second, 'start')).not.toEqual(closed);
  expect(followYear(second, first)).toEqual([]);
  expect(told(second, 'start')).toEqual(closed);
});
