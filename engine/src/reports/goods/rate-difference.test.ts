import { type LineToCredit, rateDifferenceNote, uncreditable } from '@zarvo/bill-model/rate-difference-note';
import type { SavedInvoice } from '@zarvo/native-contract/books/documents/saved-invoice';
import type { RateDifferenceRow } from '@zarvo/native-contract/books/reports/goods/rate-difference';
import { expect, test } from 'vitest';
import { sampleShop } from '../../../testing/sample-shop';

const DAY = '2025-09-12';
const PERIOD = 'start_date=2025-04-01&end_date=2026-03-31';

async function shopWithSale() {
  const shop = sampleShop();
  const { books, page, masters } = shop;
  const bill: SavedInvoice = await books.read(
    `invoice/${await page.save(await page.plainBill('SIN', DAY, 4))}`,
  );
  const party = masters.customers[0]?.account ?? '';
  return {
    ...shop,
    bill,
    party,
    async report(): Promise<{ row: RateDifferenceRow; closing: number }> {
      const accounts = encodeURIComponent(JSON.stringify([party]));
      const address = `special-reports/extended?report=rate-difference&${PERIOD}&accounts=${accounts}`;
      const { rows, account_balances } = (await books.read(address)).data;
      return { row: rows[0], closing: account_balances[0].closing };
    },
    agree: (row: RateDifferenceRow, agreed_price: number, changes = {}) =>
      books.write('PUT', 'special-reports/rate-difference/prices', {
        changes: [
          {
            ...{ line_id: row.line_id, invoice_id: row.invoice_id, product_id: row.product_id },
            ...{ batch: row.batch, expected_agreed_price: row.agreed_rate, expected_quantity: row.quantity },
            agreed_price,
          },
        ],
        confirm_nonpositive: false,
        ...changes,
      }),
  };
}

function toCredit(row: RateDifferenceRow, agreed_rate: number): LineToCredit {
  const difference_rate = row.billed_rate - agreed_rate;
  const difference = Math.round(row.quantity * difference_rate * 100) / 100;
  return { ...row, agreed_rate, difference_rate, difference, net_difference: difference };
}

test('an agreed price becomes a credit note with its tax, and the customer owes the less', async () => {
  const { bill, party, books, masters, report, agree, balance } = await shopWithSale();
  const { row, closing } = await report();
  expect(row).toMatchObject({ kind: 'SIN', quantity: 4, billed_rate: bill.net_amount / 4, agreed_rate: 0 });
  const agreed = row.billed_rate - 11.8;
  await agree(row, agreed);
  const now = await report();
  expect(now.row.agreed_rate).toBe(agreed);

  const line = toCredit(now.row, agreed);
  expect(uncreditable([line])).toBe('');
  const saved: SavedInvoice = await books.read(`invoice/${row.invoice_id}`);
  expect(saved.net_amount).toBe(bill.net_amount);
  const prepared = rateDifferenceNote([line], [saved], DAY);
  if ('problem' in prepared) throw new Error(prepared.problem);
  expect(prepared.note.items).toMatchObject([
    { taxable_amount: 40, cgst_amount: 3.6, sgst_amount: 3.6, net_amount: 47.2, entered_amount: 40 },
  ]);

  const book = masters.book('CNI', '');
  const note = { ...prepared.note, document_series: book.series, debit_account: book.account };
  const { data: id } = await books.write('POST', 'notes', note);
  const after = await report();
  expect(after.row.credited_note_id).toBe(id);
  expect(after.closing).toBeCloseTo(closing - 47.2, 9);
  expect(balance(party)).toBe(
    Math.round(after.closing * 100) - Math.round(closing * 100) + bill.net_amount * 100,
  );
  await expect(books.write('POST', 'notes', note)).rejects.toThrow('already credited');
  await books.write('DELETE', `invoice/${id}`);
  expect((await report()).row.credited_note_id).toBe('');
});

test('a price that another tab changed meanwhile is refused, not overwritten', async () => {
  const { report, agree } = await shopWithSale();
  const { row } = await report();
  await agree(row, 20);
  await expect(agree(row, 30)).rejects.toMatchObject({ status: 409 });
  const { row: now } = await report();
  expect(now.agreed_rate).toBe(20);
  await expect(agree({ ...now, quantity: 5 }, 30)).rejects.toThrow('changed meanwhile');
  await expect(agree(now, 0)).rejects.toMatchObject({ status: 400 });
  await agree(now, 0, { confirm_nonpositive: true });
  expect((await report()).row.agreed_rate).toBe(0);
});
