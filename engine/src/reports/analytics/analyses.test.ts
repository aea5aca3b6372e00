/*
 * Checks that the analyses agree with each other on the same few bills: by bill, by day, by
 * product and by month. Each test saves its own bills in a sample shop and asks for reports
 * through `ask`, which limits them to June 2025. Expected amounts are mostly taken from one report
 * and compared with another, so the tests don't depend on the prices of the sample.
 */
import { BLANK_PARTY } from '@zarvo/bill-model/bill-draft';
import { listedRecords } from '@zarvo/native-contract/books/columns';
import type { BillWiseAnswer } from '@zarvo/native-contract/books/reports/analytics/bill-wise';
import type { MonthlyRow } from '@zarvo/native-contract/books/reports/analytics/monthly';
import { expect, test } from 'vitest';
import { goodsReceipt } from '../../../testing/goods-receipt';
import { sampleShop } from '../../../testing/sample-shop';

const JUNE = 'start_date=2025-06-01&end_date=2025-06-30';

function shop() {
  const sample = sampleShop();
  const { books, page } = sample;
  return {
    ...sample,
    // The dates are joined to whatever query the path already has: `?type=SIN` goes on with
    // `&start_date=…`, while a bare path starts its query with `?`.
    ask: async (path: string) => (await books.read(`${path}${path.includes('?') ? '&' : '?'}${JUNE}`)).data,
    save: async (type: 'SIN' | 'PIN' | 'SR', date: string, units: number) =>
      page.save(await page.plainBill(type, date, units)),
  };
}

test('a month’s sales are the same by bill, by day and by product, and its customers have all but the counter’s', async () => {
  const { ask, save, page, masters } = shop();
  const credit = await save('SIN', '2025-06-10', 4);
  const counter = await page.plainBill('SIN', '2025-06-10', 1);
  // The same kind of bill is paid in cash by a party that is only a name, which makes it a sale at
  // the counter without a customer's account.
  await page.save({
    ...counter,
    draft: { ...counter.draft, payment_mode: 'cash', party: { ...BLANK_PARTY, name: 'Cash' } },
  });
  // The return and the July bill are there to be left out: the first is no sale, and the second
  // lies outside the dates.
  await save('SR', '2025-06-12', 1);
  await save('SIN', '2025-07-01', 9);

  const sold: BillWiseAnswer['data'] = await ask('analytical-reports/bill-wise-sales');
  const bills = listedRecords(sold.bills);
  expect(bills.map(bill => [bill.invoice_id === credit, bill.party_name, bill.trade_channel])).toEqual([
    [true, expect.any(String), 'wholesale'],
    [false, 'Cash', 'wholesale'],
  ]);
  // The series on offer must include that of the bills found.
  expect(sold.series).toContainEqual({ id: bills[0]?.series_id, name: bills[0]?.series });
  const [onCredit = 0, inCash = 0] = bills.map(bill => bill.analysis_amount);
  // Both bills are of the same day and share one row, split by how they were paid. The return of
  // 12 June adds no row.
  expect(await ask('analytical-reports/day-to-day-sales')).toEqual([
    {
      date: '2025-06-10',
      credit_sales: onCredit,
      cash_sales: inCash,
      card_sales: 0,
      total_sales: expect.closeTo(onCredit + inCash),
    },
  ]);
  const [product] = await ask('analytical-reports/product-analysis?type=SIN');
  // The quantity is 4 on credit and 1 in cash; the unit returned is not taken off. Sums of amounts
  // are compared with `closeTo` because adding fractions may leave a tiny difference.
  expect(product).toMatchObject({ quantity: 5, analysis_amount: expect.closeTo(onCredit + inCash) });

  const returned = await ask('analytical-reports/bill-wise-sales?type=returns');
  // Bills are answered column by column, so `analysis_amount` is a list with one entry for each
  // bill.
  const [back] = returned.bills.analysis_amount;
  expect(back).toBeGreaterThan(0);
  const months = async (returns: boolean): Promise<MonthlyRow[]> =>
    (await ask(`special-reports/extended?report=monthly-customers-sales&include_returns=${returns}`)).rows;
  // The cash bill has no customer to count under, so June holds the credit bill alone. July is 0
  // although a bill was saved in it, as the dates end in June.
  expect(await months(false)).toEqual([
    expect.objectContaining({ id: masters.customers[0]?.account, jun: onCredit, jul: 0 }),
  ]);
  // With returns included, the amount of the returned unit is taken off its customer's June.
  expect((await months(true))[0]?.jun).toBeCloseTo(onCredit - back);
});

test('goods that came without a bill count among the purchases of products, their cost as far as it is known', async () => {
  const { ask, books, save, ...sample } = shop();
  await save('PIN', '2025-06-10', 5);
  // The product's row with only the 5 billed units is kept as the basis for the comparison below.
  const [billed] = await ask('analytical-reports/product-analysis?type=PIN');
  const receipt = goodsReceipt({ books, ...sample }, '2025-06-05');
  await books.write('POST', 'inventory-movements', receipt);
  // The receipt adds 10 units, so 5 become 15. They have no known cost, so all else in the row
  // stays as it was and they are counted as one unpriced line of 10.
  expect(await ask('analytical-reports/product-analysis?type=PIN')).toEqual([
    { ...billed, quantity: 15, unpriced_lines: 1, unpriced_quantity: 10 },
  ]);
  const bought = await ask('special-reports/extended?report=monthly-products-purchases');
  // The monthly report counts the same 15 units, billed or not.
  expect(bought.rows).toEqual([expect.objectContaining({ id: billed.product_id, jun: 15, may: 0 })]);
});

test('a category has the bills with a line of it', async () => {
  const { ask, page, masters } = shop();
  const bill = await page.plainBill('PIN', '2025-06-10', 5);
  await page.save(bill);
  // Two categories are enough to find one that the item isn't in: if the first is the item's own,
  // the second is taken.
  const [own, other] = [...masters.itemsByCategory].map(([category]) => category);
  const item = masters.items[0]?.category;
  const found = async (category: string | undefined) =>
    (await ask(`analytical-reports/bill-wise-purchases?category=${category}`)).bills.invoice_id;
  expect([(await found(item)).length, (await found(item === own ? other : own)).length]).toEqual([1, 0]);
});

test('the companies that analyses offer are those of the items, by name', async () => {
  const { ask, database } = shop();
  const { manufacturers } = await ask('analytical-reports/extra-options');
  expect(manufacturers.length).toBeGreaterThan(1);
  // A set drops duplicates, so equal sizes mean that each company is offered once.
  expect(new Set(manufacturers).size).toBe(manufacturers.length);
  // A company that no item belongs to is added straight to its table, and the list must stay
  // exactly as it was.
  database
    .prepare("INSERT INTO item_companies (id, name) VALUES ('unused', 'A company without items')")
    .run();
  expect((await ask('analytical-reports/extra-options')).manufacturers).toEqual(manufacturers);
});
