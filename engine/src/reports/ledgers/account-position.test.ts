/*
 * Checks that a price agreed below the billed one lowers an account's position once: as an open
 * rate difference at first, and through the ledger when a note credits it. A helper writes bills,
 * returns and notes for one party and reads the position back as a signed closing. The first test
 * stays within one year; the second bills in last year's books and credits in this year's, then
 * takes the old file away. Days and amounts build on the steps before them, so the order of the
 * calls matters.
 */
import { rmSync } from 'node:fs';
import { type BooksDatabase, run, value } from '@zarvo/service/database';
import Database from 'better-sqlite3';
import { expect, onTestFinished, test } from 'vitest';
import { followYear } from '../../../testing/follow-year';
import { twoYears } from '../../../testing/two-years';
import type { Masters, Party } from '../../sample/masters';
import { openSample } from '../../sample/open-sample';
import { saveInvoice } from '../../sample/save-invoice';
import { Change } from '../../writing/change';
import { accountSummary } from './account-summary';

/** Somebody's bills of 100 units, and what his account comes to with the agreed prices, in rupees. */
function priced(books: BooksDatabase, masters: Masters, party: Party | undefined, year: string) {
  const [item] = masters.items;
  const [batch] = item?.batches ?? [];
  if (!party || !item || !batch) throw new Error('The sample has parties and items.');
  const change = new Change(books);
  const named = (bill: string) => {
    // The column name is put into the SQL as text, since a column can't be bound as a parameter;
    // it only takes the two names given below.
    const field = (name: string) =>
      String(value(books, `SELECT ${name} FROM invoice_master WHERE id = ?`, bill));
    return { original_invoice_number: field('invoice_number'), original_invoice_date: field('invoice_date') };
  };
  // Without GST a document comes to units times rate: 100 units at 84 make 8400 rupees.
  const write = (type: 'SIN' | 'SR' | 'PIN', date: string, rate: number, units = 100) =>
    saveInvoice(change, masters, {
      ...{ type, date, party, payment: 'credit', number: `${type} ${date}` },
      lines: [{ item, batch, rate, units, gst_rate: 0 }],
    });
  return {
    bill(type: 'SIN' | 'PIN', date: string, rate: number, agreed_unit_price: number) {
      const id = write(type, date, rate);
      // The agreed price is written straight into the saved lines, so the ledger keeps the billed
      // amount and only the position can show the difference.
      run(books, 'UPDATE invoice_items SET agreed_unit_price = ? WHERE invoice = ?', agreed_unit_price, id);
      return id;
    },
    bringBack(bill: string, date: string, rate: number, units: number) {
      const { original_invoice_number, original_invoice_date } = named(bill);
      // The return is saved while these arguments are put together, so its id exists before the
      // update runs and ties it to the bill by number and date.
      run(
        books,
        'UPDATE invoice_items SET original_invoice_number = ?, original_invoice_date = ? WHERE invoice = ?',
        ...[original_invoice_number, original_invoice_date, write('SR', date, rate, units)],
      );
    },
    // A bill of these books is given by its id. One of other books has to come as the result of
    // `named` from there, as its id can't be looked up here.
    note(type: 'CNI' | 'CNR', date: string, amount: number, bill: string | ReturnType<typeof named>) {
      const about = typeof bill === 'string' ? named(bill) : bill;
      const amounts = [{ name: 'Rate difference', amount, tax_rate: 0, ...about }];
      return saveInvoice(change, masters, { type, date, party, amounts });
    },
    named,
    position(day: string) {
      const { position } = accountSummary(books, { start: `${year}-04-01`, end: day }, party.account);
      const { closing_balance, closing_balance_is_credit, rows, notice } = position;
      return {
        closing: closing_balance_is_credit ? -closing_balance : closing_balance,
        isListed: rows.some(({ id }) => id === 'rate_difference'),
        notice,
      };
    },
  };
}

test('an agreed price is taken off once, whoever credits it and whatever comes back', () => {
  const { database, masters } = openSample();
  // Without openings the closings below come from the test's own documents alone.
  run(database, 'UPDATE accounts_master SET opening_balance = 0');
  const supplier = priced(database, masters, masters.suppliers[0], '2025');
  // Billed 8400 and agreed 8000: the ledger owes 8400, and the open difference takes off 400.
  // After the note the ledger itself stands at -8000 and the difference is no longer listed.
  const bought = supplier.bill('PIN', '2025-05-02', 84, 80);
  supplier.note('CNR', '2025-06-10', 400, bought);
  const isOpen = { closing: -8000, isListed: true, notice: '' };
  expect(supplier.position('2025-05-31')).toEqual(isOpen);
  expect(supplier.position('2025-06-30')).toEqual({ ...isOpen, isListed: false });

  const customer = priced(database, masters, masters.customers[0], '2025');
  const sold = customer.bill('SIN', '2025-05-02', 10.5, 9.5);
  customer.bill('SIN', '2025-05-03', 10, 10);
  // The ledger holds 1050 and 1000; the first bill's difference of 100 brings that to 1950, and
  // the second, billed at its agreed price, adds none.
  const both = { closing: 1950, isListed: true, notice: '' };
  expect(customer.position('2025-05-31')).toEqual(both);
  // Something was broken.
  customer.note('CNI', '2025-06-01', 30, sold);
  // The note of 30 lowers the ledger to 2020 but none of the difference: 2020 less 100 is 1920.
  expect(customer.position('2025-06-01')).toEqual({ ...both, closing: 1920 });
  // What comes back counts at its agreed price as well.
  customer.bringBack(sold, '2025-06-02', 10.5, 40);
  // 40 units back at 10.5 take 420 off the ledger, which leaves 1600. The difference now counts
  // for 60 units only, so 60 come off: 1540.
  expect(customer.position('2025-06-02')).toEqual({ ...both, closing: 1540 });
  customer.note('CNI', '2025-06-03', 60, sold);
  // The note of 60 moves the rest into the ledger, so the closing stays while the section goes.
  expect(customer.position('2025-06-03')).toEqual({ ...both, closing: 1540, isListed: false });

  const farmer = priced(database, masters, masters.customers[1], '2025');
  // Once all 100 units are back, neither a balance nor a difference is left.
  farmer.bringBack(farmer.bill('SIN', '2025-05-02', 10.5, 9.5), '2025-05-09', 10.5, 100);
  expect(farmer.position('2025-05-31')).toEqual({ closing: 0, isListed: false, notice: '' });
});

test("last year's agreed prices count on after the first of April, until a note credits them", () => {
  const { lastFile, masters, database } = twoYears();
  const old = new Database(lastFile);
  // The old books are closed even when an expectation fails on the way.
  onTestFinished(() => void old.close());
  const [party] = masters.customers;
  const before = priced(old, masters, party, '2025');
  // The sample has a balance of its own here, so what follows is measured from it.
  const open = before.position('2026-03-31').closing;
  const sold = before.bill('SIN', '2026-03-10', 10.5, 9.5);
  const other = before.bill('SIN', '2026-03-11', 10.5, 9.5);
  before.note('CNI', '2026-03-20', 100, other);
  // This comes after last year's documents are written, as the new year is to go on from them.
  followYear(database, old);

  const now = priced(database, masters, party, '2026');
  // Two bills of 1050 less the note of 100 make 2000 in the ledger; the uncredited difference of
  // the first bill takes off another 100.
  const closing = open + 1900;
  expect(before.position('2026-03-31').closing).toBeCloseTo(closing, 9);
  expect(now.position('2026-04-01')).toMatchObject({ closing, isListed: true, notice: '' });
  // The note stands in this year's books but names last year's bill.
  now.note('CNI', '2026-04-20', 100, before.named(sold));
  expect(now.position('2026-04-30')).toMatchObject({ closing, isListed: false });

  old.close();
  rmSync(lastFile);
  // Without last year's file the position still comes, with a notice that says so; the other
  // customer below gets none.
  expect(now.position('2026-04-01').notice).toMatch(/last year/i);
  expect(priced(database, masters, masters.customers[1], '2026').position('2026-04-01').notice).toBe('');
});
