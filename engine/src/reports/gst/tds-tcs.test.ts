/*
 * Checks the TDS and TCS report from end to end: each test saves a bill in a sample shop, reads
 * the report for that month and compares it with the books or with a PAN set by SQL.
 */
import { run } from '@zarvo/service/database';
import { expect, test } from 'vitest';
import { sampleShop } from '../../../testing/sample-shop';

test('a supplier without a GSTIN is reckoned with all that he charged, since none of it was GST', async () => {
  const { masters, page, books, balance } = sampleShop();
  const supplier = masters.suppliers.find(({ gstin }) => !gstin);
  if (!supplier) throw new Error('Every supplier has a GSTIN.');
  masters.suppliers.unshift(supplier);
  await page.save(await page.plainBill('PIN', '2025-07-02', 3));
  const { data } = await books.read('reports/tds-tcs?direction=P&start_date=2025-07-01&end_date=2025-07-31');
  // The balance is in paise and below zero for a supplier who is owed; the report tells rupees
  // above zero.
  const billed = -balance(supplier.account) / 100;
  expect(data).toMatchObject([{ gross: billed, net: billed }]);
});

test('a party whose PAN was never typed has that of its GSTIN', async () => {
  const { database, page, books } = sampleShop();
  await page.save(await page.plainBill('SIN', '2025-07-10', 1));
  const pan = async () =>
    (await books.read('reports/tds-tcs?direction=S&start_date=2025-07-01&end_date=2025-07-31')).data[0].pan;
  run(database, "UPDATE accounts_master SET pan = ''");
  run(database, "UPDATE accounts_addresses SET pan = '', gstin = ''");
  expect(await pan()).toBe('');
  // The PAN is the GSTIN without its first two and last three characters: 37 AAAPL1111A 1ZP.
  run(database, "UPDATE accounts_addresses SET gstin = '37AAAPL1111A1ZP'");
  expect(await pan()).toBe('AAAPL1111A');
  run(database, "UPDATE accounts_master SET pan = 'ABCDE1234F'");
  expect(await pan()).toBe('ABCDE1234F');
});
