/*
 * Checks how a return made in the new year lowers the value of stock brought over from the old
 * one. Two purchases and a sale leave 12 units in the old books, the new books are opened from
 * these, and the return is saved there against a bill of last year. The stock layers left at the
 * end of April are then compared.
 */
import { value } from '@zarvo/service/database';
import { expect, test } from 'vitest';
import { billedLine } from '../../testing/billed-line';
import { nextBooks } from '../../testing/next-books';
import { valueStockOf } from '../figures/value-stock';
import { openSample } from '../sample/open-sample';
import { saveInvoice } from '../sample/save-invoice';
import { Change } from '../writing/change';

/** Last year's closing stock is valued by its newest purchase: 10 units at 100, and 2 that were free. */
test.each([
  ['which was counted in', 'new', 100, 4, [[8, 600]]],
  ['which was sold by then', 'old', 90, 6, [[6, 500]]],
] as const)('goods go back of a purchase of last year %s', (_, number, rate, units, left) => {
  const { database: old, masters } = openSample();
  const [party] = masters.suppliers;
  const [customer] = masters.customers;
  const [item] = masters.items;
  const [batch] = item?.batches ?? [];
  if (!party || !customer || !item || !batch) throw new Error('The sample has parties and items.');
  // Free units get a line of their own at rate 0, so the March bill brings 12 units for 1000.
  const buy = (date: string, number: string, rate: number, free: number) =>
    saveInvoice(new Change(old), masters, {
      ...{ type: 'PIN', date, number, party, payment: 'credit' },
      lines: [
        { item, batch, units: 10, rate, gst_rate: 0 },
        ...(free ? [{ item, batch, units: free, rate: 0, gst_rate: 0 }] : []),
      ],
    });
  buy('2026-01-10', 'old', 90, 0);
  buy('2026-03-10', 'new', 100, 2);
  // Read after both purchases, so it includes what the sample already held, and selling all but 12
  // leaves as many units as the March bill brought.
  const held =
    value<number>(old, 'SELECT sum(quantity) / 1000 FROM stock_moves WHERE item = ?', item.id) ?? 0;
  const sold = [{ item, batch, units: held - 12, rate: 150, gst_rate: 0 }];
  saveInvoice(new Change(old), masters, {
    type: 'SIN',
    date: '2026-03-20',
    party: customer,
    payment: 'credit',
    lines: sold,
  });

  const next = nextBooks(old);
  const original = billedLine(old, { party, item: item.id, number, batch: batch.number, rate });
  saveInvoice(new Change(next), masters, {
    ...{ type: 'PR', date: '2026-04-10', party, payment: 'credit' },
    lines: [{ item, units, original }],
  });
  const [stock] = valueStockOf(next, [item.id], '2026-04-30', 'exclusive');
  // Four units of the newer bill leave at their rate: 1000 - 400 = 600. Six of the older one take
  // their share of the closing value, 1000 × 6 / 12 = 500, not 6 × 90 = 540.
  expect(stock?.layers.map(({ quantity, value }) => [quantity / 1000, value / 100])).toEqual(left);
});
