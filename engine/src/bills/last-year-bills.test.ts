import type { ReturnBillLine } from '@zarvo/native-contract/books/bills/bill-lookups';
import { row } from '@zarvo/service/database';
import Database from 'better-sqlite3';
import { expect, test } from 'vitest';
import { twoYears } from '../../testing/two-years';

/** With another item of the same size, into which it can be merged. */
const SOLD = `
  SELECT bill.party_account AS account, bill.invoice_number AS number, item.id AS item, twin.id AS twin
  FROM invoice_master bill JOIN invoice_items line ON line.invoice = bill.id JOIN stock item ON item.id = line.product_id
  JOIN stock twin ON twin.packing = item.packing AND twin.id <> item.id
  WHERE bill.invoice_type = 'SIN' AND bill.party_account IS NOT NULL AND line.calculation_mode = 'quantity'`;

test("last year's bills are found under the account and the item that they were merged into since", async () => {
  const { lastFile, masters, books } = twoYears();
  const sold = row<Record<'account' | 'number' | 'item' | 'twin', string>>(new Database(lastFile), SOLD);
  const account = masters.customers.find(customer => customer.account !== sold?.account)?.account;
  const item = sold?.twin;
  const named = async () => {
    const { data } = await books.read(`return-bill-lines?type=SR&account=${account}&products=${item}`);
    return data.lines.filter(({ invoice_no }: ReturnBillLine) => invoice_no === sold?.number);
  };
  expect(await named()).toEqual([]);
  await books.write('POST', 'account-merge', { remove: sold?.account, keep: account });
  await books.write('POST', `items/${sold?.item}/merge`, { into: item });
  expect(await named()).toMatchObject([{ product_id: item, year: '2025-26' }]);
  const { data } = await books.read(`items/${item}/price-history?kind=sale&account=${account}`);
  expect(data.lines).toContainEqual(expect.objectContaining({ bill: sold?.number, this_party: true }));
});
