import { expect, test } from 'vitest';
import { followYear } from '../../testing/follow-year';
import { goodsReceipt } from '../../testing/goods-receipt';
import { nextBooks } from '../../testing/next-books';
import { createMovement, removeMovement, updateMovement } from '../goods-movements/save-movement';
import { openSample } from '../sample/open-sample';
import { SMALL_YEAR } from '../sample/sample-books';
import { saveInvoice } from '../sample/save-invoice';
import { Change } from '../writing/change';
import { followedYear } from './followed-year';

/** Ten units came in March, and a sale of 50 had more of another item than there was. */
function march() {
  const { database: old, masters } = openSample(SMALL_YEAR);
  const change = new Change(old);
  const [item, other] = masters.items;
  const [supplier] = masters.suppliers;
  const [customer] = masters.customers;
  const [batch] = other?.batches ?? [];
  if (!item || !other || !batch || !supplier || !customer) throw new Error('The sample has no goods.');
  const bill = { date: '2026-03-25', payment: 'credit' } as const;
  const lines = [{ item: other, units: 9_999, batch }];
  saveInvoice(change, masters, { ...bill, type: 'SIN', party: customer, lines });
  const goods = goodsReceipt({ masters }, '2026-03-25');
  const id = createMovement(change, goods);
  const next = nextBooks(old);
  return {
    ...{ old, next, change, id, goods },
    billInApril() {
      const taken = [{ movement_id: id, quantity: 10, reference: '', movement_date: '2026-03-25' }];
      const lines = [{ item, units: 10, taken }];
      const april = { ...bill, date: '2026-04-05', party: supplier };
      saveInvoice(new Change(next), masters, { ...april, type: 'PIN', lines });
    },
  };
}

test('a new year keeps what was told when it was made, without what its users see elsewhere', () => {
  const { next } = march();
  const { notices } = followedYear(next);
  expect(notices).toContainEqual(expect.stringMatching(/opens below zero, with -\d+\.$/));
  expect(notices.filter(text => text.includes('series'))).toEqual([]);
});

test.each([
  ['gone', 0, "last year's entry of them is gone: enter 10 there again, or take as many off the bill."],
  ['smaller', 6, "last year's entry has 4 fewer now: enter 4 there again, or take as many off the bill."],
])('goods that are billed here alone say so once their entry is %s', (_, left, advice) => {
  const { old, next, change, id, goods, billInApril } = march();
  billInApril();
  if (left) updateMovement(change, id, { ...goods, quantity_change: left });
  else removeMovement(change, id);
  expect(followYear(next, old)).toContain(`The goods of 25-03-2026 (DC 7) are billed here, but ${advice}`);
});
