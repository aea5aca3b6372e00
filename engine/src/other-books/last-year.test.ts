/*
 * Checks how one year's books look into others beside them, using files of two sample years. The
 * first test returns goods in the new year against a bill of the old one and expects the old
 * bill's line to show it. The second spoils, links and updates books on disk and expects them to
 * be listed with a reason or left out.
 */
import { mkdtempSync, readFileSync, rmSync, symlinkSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { OWN_COMPANIES_FILE } from '@zarvo/native-contract/own-companies';
import { row } from '@zarvo/service/database';
import Database from 'better-sqlite3';
import { expect, onTestFinished, test } from 'vitest';
import { twoYears } from '../../testing/two-years';
import { saveInvoice } from '../sample/save-invoice';
import { Change } from '../writing/change';
import { findBooks } from './other-books';

interface OldBill {
  id: string;
  invoice_number: string;
  invoice_date: string;
  party_account: string;
  product_id: string;
  quantity: number;
}

test('returns and past rates look into last year’s books', async () => {
  const { lastFile, database, masters, books } = twoYears();
  const old = new Database(lastFile);
  // Takes the latest line that suits: more than 3 units, as quantities are in thousandths, so that
  // one can go back. Bills that have a product on two lines are left out, because the line is
  // later found by the bill's number alone.
  const bill = row<OldBill>(
    old,
    `SELECT bill.id, invoice_number, invoice_date, party_account, product_id, quantity
     FROM invoice_master bill JOIN invoice_items line ON line.invoice = bill.id
     WHERE invoice_type = 'PIN' AND party_account IS NOT NULL AND line_type = 'ITEM' AND quantity > 3000
       AND calculation_mode <> 'amount' AND bill.id NOT IN (SELECT invoice FROM invoice_items GROUP BY invoice, product_id
         HAVING count(*) > 1)
     ORDER BY date DESC`,
  );
  if (!bill) throw new Error('The sample bought nothing on credit.');
  old.close();

  const query = `type=PR&account=${bill.party_account}&products=${bill.product_id}`;
  // Reads through the route at each call, so the same line can be compared before and after the
  // return.
  const original = async () => {
    const { data } = await books.read(`return-bill-lines?${query}`);
    expect(data).toMatchObject({ previous_year: '2025-26', notice: '' });
    return data.lines.find((line: { invoice_no: string }) => line.invoice_no === bill.invoice_number);
  };
  const before = await original();
  expect(before).toMatchObject({ year: '2025-26', batch_id: '', bill_quantity: bill.quantity / 1000 });

  const item = masters.items.find(({ id }) => id === bill.product_id);
  const party = masters.suppliers.find(({ account }) => account === bill.party_account);
  const [batch] = item?.batches ?? [];
  if (!item || !party || !batch) throw new Error('The bill has a stranger on it.');
  // Passing the line as it was read is what ties this return to the old bill.
  const lines = [{ item, units: 1, batch, original: before }];
  saveInvoice(new Change(database), masters, {
    type: 'PR',
    date: '2026-04-02',
    party,
    payment: 'credit',
    lines,
  });
  // The bill lies in last year's file and the return in this year's database, so the count is
  // right only if both are looked at.
  expect((await original()).returned).toBe(before.returned + 1);

  const history = await books.read(`items/${bill.product_id}/price-history?kind=purchase`);
  expect(history.data.previous_year).toBe('2025-26');
  expect(history.data.lines[0].year).toBe('2025-26');
});

test('books of another version say so, and nothing outside the folder is read', async () => {
  const { root, place, lastFile, database, books } = twoYears();
  const outside = mkdtempSync(join(tmpdir(), 'zarvo-outside-'));
  onTestFinished(() => rmSync(outside, { recursive: true }));
  writeFileSync(join(outside, 'installation.json'), '{}');
  // The copy is taken before the version is changed below, so these are readable books and only
  // their place outside the folder can keep them off the list.
  writeFileSync(join(outside, 'data.db'), readFileSync(lastFile));
  symlinkSync(outside, join(root, 'shop/linked'));
  writeFileSync(place('other/broken'), 'no books');
  const newer = new Database(lastFile);
  // SQLite leaves this number in the file to the application; 99 stands for a version above the
  // one known here.
  newer.pragma('user_version = 99');
  newer.close();

  // The folder "other" is not listed until the companies file names it. The linked folder appears
  // in neither list.
  expect(findBooks(database).map(({ path }) => path)).toEqual(['shop/last', 'shop/own']);
  writeFileSync(join(root, OWN_COMPANIES_FILE), JSON.stringify({ account: 'asha', companies: ['other'] }));
  expect(findBooks(database).map(({ path, error, isHere }) => [path, error, isHere])).toEqual([
    ['other/broken', 'These books cannot be read.', false],
    ['shop/last', 'These books were made by a newer version of Zarvo.', false],
    ['shop/own', '', true],
  ]);
  // Books that can't be read give no lines and no previous year, but the notice still names the
  // year and the reason.
  const { data } = await books.read('return-bill-lines?type=SR&account=none');
  expect(data).toEqual({
    entered: [],
    previous_year: '',
    notice: "Last year's books (2025-26): These books were made by a newer version of Zarvo.",
    lines: [],
  });
});
