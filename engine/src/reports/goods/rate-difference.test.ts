/*
 * Follows a rate difference through the books' own requests: a price is agreed, a credit note is
 * prepared from it and saved, and the report is read again after each step. The first test does
 * this within one year and checks the tax and the customer's balance. The second covers refused
 * changes, and the third a bill that stands in last year's books while its price and note go into
 * the new ones. The steps within a test build on each other, so their order matters.
 */
import { noteFromSaved } from '@zarvo/bill-model/note';
import { type LineToCredit, rateDifferenceNote, uncreditable } from '@zarvo/bill-model/rate-difference-note';
import type { SavedInvoice } from '@zarvo/native-contract/books/documents/saved-invoice';
import type { RateDifferenceRow } from '@zarvo/native-contract/books/reports/goods/rate-difference';
import { row } from '@zarvo/service/database';
import Database from 'better-sqlite3';
import { expect, test } from 'vitest';
import { answeringBooks } from '../../../testing/answering-books';
import { sampleShop } from '../../../testing/sample-shop';
import { twoYears } from '../../../testing/two-years';
import { AREAS } from '../../areas';

const DAY = '2025-09-12';
/**
 * Dates a note on the last day of the old year, so that the old books can be asked to take it.
 */
const IN_MARCH = { invoice_date: '2026-03-31', due_date: '2026-03-31', delivery_date: '' };
const PERIOD = 'start_date=2025-04-01&end_date=2026-03-31';

/**
 * Starts each test with a fresh shop and a sale of 4 units. The helpers it adds read the
 * customer's first report line and agree a price for it.
 */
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
    // Reads the books anew at each call, so a row kept from an earlier call is a stale one. The
    // accounts travel as a JSON array within the address.
    async report(): Promise<{ row: RateDifferenceRow; closing: number }> {
      const accounts = encodeURIComponent(JSON.stringify([party]));
      const address = `special-reports/extended?report=rate-difference&${PERIOD}&accounts=${accounts}`;
      const { rows, account_balances } = (await books.read(address)).data;
      return { row: rows[0], closing: account_balances[0].closing };
    },
    // Sends back the price and quantity of the given row as the expected ones; passing an old row
    // therefore tests the refusal. `changes` is spread last, so it can override the missing
    // confirmation.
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

/**
 * Works out the fields of a line for an agreed price that the report hasn't computed here.
 * Rounding to whole paise removes the floating-point remainder: 4 units at a difference of 11.8
 * give 47.2.
 */
function toCredit(row: RateDifferenceRow, agreed_rate: number): LineToCredit {
  const difference_rate = row.billed_rate - agreed_rate;
  const difference = Math.round(row.quantity * difference_rate * 100) / 100;
  return { ...row, agreed_rate, difference_rate, difference, net_difference: difference };
}

test('an agreed price becomes a credit note with its tax, and the customer owes the less', async () => {
  const { bill, party, books, masters, report, agree, balance } = await shopWithSale();
  const { row, closing } = await report();
  expect(row).toMatchObject({ kind: 'SIN', quantity: 4, billed_rate: bill.net_amount / 4, agreed_rate: 0 });
  // 11.8 is 10 plus 18 % tax. On 4 units that makes 40 taxable, 3.6 for each of the two taxes and
  // 47.2 in all, the figures expected of the note below.
  const agreed = row.billed_rate - 11.8;
  await agree(row, agreed);
  const now = await report();
  expect(now.row.agreed_rate).toBe(agreed);

  const line = toCredit(now.row, agreed);
  expect(uncreditable([line])).toBe('');
  // The bill is read again after the price was agreed, to show that its own amount hasn't moved.
  const saved: SavedInvoice = await books.read(`invoice/${row.invoice_id}`);
  expect(saved.net_amount).toBe(bill.net_amount);
  const prepared = rateDifferenceNote([line], [saved], DAY);
  if ('problem' in prepared) throw new Error(prepared.problem);
  expect(prepared.note.items).toMatchObject([
    { taxable_amount: 40, cgst_amount: 3.6, sgst_amount: 3.6, net_amount: 47.2, entered_amount: 40 },
  ]);

  const book = masters.book('CNI', '');
  // The prepared note lacks the series and the account of its book; both are filled in before it
  // is posted.
  const note = { ...prepared.note, document_series: book.series, debit_account: book.account };
  const { data: id } = await books.write('POST', 'notes', note);
  const after = await report();
  expect(after.row.credited_note_id).toBe(id);
  // The report's closing is a decimal number in rupees, so it is compared closely rather than
  // exactly. The ledger check after it counts in paise: the bill less 4720.
  expect(after.closing).toBeCloseTo(closing - 47.2, 9);
  expect(balance(party)).toBe(
    Math.round(after.closing * 100) - Math.round(closing * 100) + bill.net_amount * 100,
  );
  // The line remembers its note, so the same note is refused a second time. Deleting the note must
  // open the line again.
  await expect(books.write('POST', 'notes', note)).rejects.toThrow('already credited');
  await books.write('DELETE', `invoice/${id}`);
  expect((await report()).row.credited_note_id).toBe('');
});

test('a price that another tab changed meanwhile is refused, not overwritten', async () => {
  const { report, agree } = await shopWithSale();
  const { row } = await report();
  await agree(row, 20);
  // `row` still expects the price 0, but 20 is stored by now.
  await expect(agree(row, 30)).rejects.toMatchObject({ status: 409 });
  const { row: now } = await report();
  expect(now.agreed_rate).toBe(20);
  // Here the price is right and only the quantity is off, 5 for 4, so this reaches the other half
  // of the check.
  await expect(agree({ ...now, quantity: 5 }, 30)).rejects.toThrow('changed meanwhile');
  // A price of 0 takes the agreement back and needs a confirmation; the line after sends the same
  // change with it.
  await expect(agree(now, 0)).rejects.toMatchObject({ status: 400 });
  await agree(now, 0, { confirm_nonpositive: true });
  expect((await report()).row.agreed_rate).toBe(0);
});

test("last year's lines get their agreed prices and their credit note in the new year", async () => {
  const { lastFile, masters, books } = twoYears();
  const old = new Database(lastFile, { readonly: true });
  // Picks the latest credit sale of last year that fits. Starting the statement on its date makes
  // the period reach from the old year into the new one.
  const sold = row<{ line: string; party: string; date: string }>(
    old,
    `SELECT line.id AS line, party_account AS party, date FROM invoice_items line
     JOIN invoice_master bill ON bill.id = line.invoice JOIN accounts_master ON accounts_master.id = party_account
     WHERE invoice_type = 'SIN' AND payment_mode = 'credit' AND line_type = 'ITEM' AND line.net_amount > 10000 AND line.quantity > 0
     ORDER BY date DESC`,
  );
  old.close();
  if (!sold) throw new Error('The sample has sold nothing on credit.');
  const statement = async (start: string): Promise<{ rows: RateDifferenceRow[]; notice: string }> => {
    const query = `start_date=${start}&end_date=2026-04-30&accounts=["${sold.party}"]`;
    return (await books.read(`special-reports/extended?report=rate-difference&${query}`)).data;
  };
  // An empty notice is part of the check: it shows that last year's books were found and read.
  const reported = async () => {
    const { rows, notice } = await statement(sold.date);
    expect(notice).toBe('');
    const found = rows.find(({ line_id }) => line_id === sold.line);
    if (!found) throw new Error('The line is missing.');
    return found;
  };
  // A period that starts with the new year leaves last year's lines out.
  expect((await statement('2026-04-01')).rows).toEqual([]);
  const before = await reported();
  expect(before).toMatchObject({ year: '2025-26', agreed_rate: 0, credited_note_id: '' });

  // Rounding down and taking 1 off keeps the agreed price at least 1 below the billed one, so
  // there is a difference to credit: 512.4 would become 511.
  const agreed_price = Math.floor(before.billed_rate) - 1;
  const changes = [
    {
      ...{ line_id: before.line_id, invoice_id: before.invoice_id, product_id: before.product_id },
      ...{ batch: before.batch, expected_agreed_price: 0, expected_quantity: before.quantity, agreed_price },
    },
  ];
  const agree = () =>
    books.write('PUT', 'special-reports/rate-difference/prices', { changes, confirm_nonpositive: false });
  await agree();
  // The same request still expects 0. It is refused because the price noted in the new books goes
  // before the 0 in the old ones.
  await expect(agree()).rejects.toThrow('changed meanwhile');
  const line = toCredit(await reported(), agreed_price);

  // This address also answers for a bill of last year, with its records named as the new books
  // know them, so the note can be posted there.
  const bill = await books.read(`special-reports/rate-difference/bills/${line.invoice_id}`);
  const prepared = rateDifferenceNote([line], [bill], '2026-04-30');
  if ('problem' in prepared) throw new Error(prepared.problem);
  const book = masters.book('CNI', '');
  const note = { ...prepared.note, document_series: book.series, debit_account: book.account };
  const { data: id } = await books.write('POST', 'notes', note);
  expect((await reported()).credited_note_id).toBe(id);
  await expect(books.write('POST', 'notes', note)).rejects.toThrow('already credited');
  // The old books are opened for writing this time. They must refuse a note for the line too,
  // although the note that credits it stands in the new books.
  const inOldYear = new Database(lastFile);
  const oldNote = answeringBooks(inOldYear, AREAS).write('POST', 'notes', { ...note, ...IN_MARCH });
  await expect(oldNote).rejects.toThrow('already credited');
  inOldYear.close();

  // A changed note goes on to credit it, and a deleted one leaves it open.
  const saved: SavedInvoice = await books.read(`invoice/${id}`);
  await books.write('PUT', `notes/${id}`, noteFromSaved(saved));
  expect((await reported()).credited_note_id).toBe(id);
  await books.write('DELETE', `invoice/${id}`);
  // Deleting the note clears only the link to it; the agreed price stays, and the line can be
  // credited again.
  expect(await reported()).toMatchObject({ credited_note_id: '', agreed_rate: agreed_price });
});
