/*
 * Saves four bills of one day, of which the report should show two, and compares its figures with
 * those of the saved bills.
 */
import { setDiscountAmount, setDiscountPercent } from '@zarvo/bill-model/line-changes';
import type { SavedInvoice } from '@zarvo/native-contract/books/documents/saved-invoice';
import type { ExtraDiscountRow } from '@zarvo/native-contract/books/reports/analytics/extra-discounts';
import { expect, test } from 'vitest';
import { sampleShop } from '../../../testing/sample-shop';

const YEAR = 'start_date=2025-04-01&end_date=2026-03-31';

test('both discounts of a bill add up to its own; returns count against them, and cash bills are left out', async () => {
  const { books, page, masters } = sampleShop();
  const read = async (choice = ''): Promise<ExtraDiscountRow[]> =>
    (await books.read(`analytical-reports/extra-discounts?${YEAR}${choice}`)).data.rows;
  const save = async (type: 'SIN' | 'SR', units: number, payment_mode: 'cash' | 'credit' = 'credit') => {
    const bill = await page.plainBill(type, '2025-09-12', units);
    // The percentage takes the first stage and the fixed 3.33 the second, which is the one that
    // the report gives as extra.
    const lines = bill.lines.map(line =>
      setDiscountAmount(setDiscountPercent(line, 10, bill.tax, 0), 3.33, bill.tax, 1),
    );
    const id = await page.save({ ...bill, draft: { ...bill.draft, payment_mode }, lines });
    return (await books.read(`invoice/${id}`)) as SavedInvoice;
  };
  const sale = await save('SIN', 5);
  await save('SIN', 2, 'cash');
  // A credit bill without any discount, which the report should leave out too.
  await page.save(await page.plainBill('SIN', '2025-09-12', 1));
  const back = await save('SR', 1);

  const rows = await read();
  expect(rows.map(row => [row.invoice_id, row.kind, row.extra_discount])).toEqual([
    [sale.id, 'SIN', 3.33],
    [back.id, 'SR', -3.33],
  ]);
  // The report tells the two discounts apart, so they are added again to compare with the bill's
  // single figure. Sums of fractions may differ in the last digits, hence the closeness.
  expect(rows.map(row => row.discount_amount + row.extra_discount)).toEqual([
    expect.closeTo(sale.discount_amount),
    expect.closeTo(-back.discount_amount),
  ]);
  expect(rows[0]).toMatchObject({
    gross_amount: sale.items[0]?.gross_amount,
    party_id: masters.customers[0]?.account,
  });
  // One list should have both bills and the other none. Sorting the lengths makes it unimportant
  // whether the sample's customer is registered.
  const registered = await read('&registration=registered');
  expect([registered.length, (await read('&registration=unregistered')).length].sort()).toEqual([0, 2]);
  // The supplier side reads purchases and their returns, and none were saved.
  expect(await read('&party_type=supplier')).toEqual([]);
});
