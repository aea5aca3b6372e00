/*
 * Checks that the analyses of sales, purchases and receipts, each computed by a report of its own,
 * come to the same totals. The one exported function works through three stages: the days, bills
 * and products of a category, then the monthly figures per customer, then the months of goods.
 * Bills read through billWise are the yardstick for most money totals, while the ledger vouches
 * for receipts and input tax. Money is rounded to whole paise before it is compared, and
 * quantities are compared with a small tolerance. Nothing is returned: a difference shows as a
 * failed expectation.
 */
import { listedRecords } from '@zarvo/native-contract/books/columns';
import type { BillWiseAnswer, BillWiseBill } from '@zarvo/native-contract/books/reports/analytics/bill-wise';
import type { MonthlyRow } from '@zarvo/native-contract/books/reports/analytics/monthly';
import type { DailyTrade } from '@zarvo/native-contract/books/reports/lines/stock-transactions';
import { type BooksDatabase, value, values } from '@zarvo/service/database';
import { financialYearMonths } from '@zarvo/values/months';
import { CUSTOMER_TYPES } from '@zarvo/values/party-types';
import { expect } from 'vitest';
import { accountRows } from '../src/figures/account-rows';
import type { Period } from '../src/figures/year-bounds';
import { monthlyCustomerSales, monthlyReceipts } from '../src/reports/analytics/monthly-customers';
import { monthlyPurchases, monthlySales } from '../src/reports/analytics/monthly-items';
import { productAnalysis } from '../src/reports/analytics/product-analysis';
import { billWise, dayToDayPurchases, dayToDaySales } from '../src/reports/analytics/trade-bills';
import { dailyTrade } from '../src/reports/lines/stock-transactions';
import { namedAccounts } from '../src/reports/outstanding/outstanding-accounts';
import { netPurchases } from '../src/reports/stock/net-purchases';
import { stockRows } from '../src/reports/stock/stock-rows';
import { readWritten } from './read-written';

/** From a month one walks to its days, its bills and its products, and finds the same total at each step. */
export function expectAnalysesToAgree(database: BooksDatabase, period: Period): void {
  const customers = namedAccounts(database, CUSTOMER_TYPES).map(({ account_id }) => account_id);
  // LIMIT 1 adds at most one category id, so books without categories go through the loop once.
  for (const category of ['', ...values<string>(database, 'SELECT id FROM item_categories LIMIT 1')]) {
    expectDaysToAgree(database, period, category);
    const sold = billsOf(database, period, { trade: 'sales', returns: false, category });
    const products = productAnalysis(database, period, { type: 'SIN', category });
    expect(paise(products.map(row => row.analysis_amount))).toBe(amountOf(sold));
  }

  const choice = { companies: [], group_by: 'area', include_returns: true } as const;
  // The ids travel as one bound JSON text that json_each unpacks, so the statement stays the same
  // however many customers there are. The set is needed because billWise is not asked for
  // customers alone.
  const billed = new Set(
    values<string>(
      database,
      'SELECT id FROM invoice_master WHERE party_account IN (SELECT value FROM json_each(?))',
      JSON.stringify(customers),
    ),
  );
  // The order of the array decides the names: false fills bills, true fills returns.
  const [bills, returns] = [false, true].map(returns =>
    amountOf(
      billsOf(database, period, { trade: 'sales', returns, category: '' }).filter(bill =>
        billed.has(bill.invoice_id),
      ),
    ),
  );
  expect(totalOf(monthlyCustomerSales(database, period, { ...choice, include_returns: false }))).toBe(bills);
  // Returns come out of billWise as positive amounts and are taken off here: bills of 100000 paise
  // and returns of 15000 must show as 85000.
  expect(totalOf(monthlyCustomerSales(database, period, choice))).toBe((bills ?? 0) - (returns ?? 0));

  // A receipt is whatever these three document types credit to a customer. The credits are summed
  // as they stand, so account rows have to be in paise like totalOf.
  const received = accountRows(database, customers, period)
    .flatMap(({ rows }) => rows)
    .filter(({ document_type }) => ['CR', 'BR', 'JV'].includes(document_type));
  expect(totalOf(monthlyReceipts(database, period, choice))).toBe(
    received.reduce((sum, { credit }) => sum + credit, 0),
  );
  expectMonthsOfGoodsToAgree(database, period);
}

/** Each day shows the total of its bills, and without tax what their lines are taxed on. */
function expectDaysToAgree(database: BooksDatabase, period: Period, category: string): void {
  for (const returns of [false, true]) {
    const choice = { returns, category, with_tax: 'Y' } as const;
    const days = {
      sales: dayToDaySales(database, period, choice).map(day => [day.date, day.total_sales]),
      purchases: dayToDayPurchases(database, period, choice).map(day => [day.date, day.total_purchases]),
    };
    for (const trade of ['sales', 'purchases'] as const) {
      const amounts = new Map<string, number>();
      for (const bill of billsOf(database, period, { trade, returns, category })) {
        // The daily sales are held against the analysis amount of a bill, the daily purchases
        // against its net amount.
        const amount = trade === 'sales' ? bill.analysis_amount : bill.net_amount;
        // Each bill is rounded before it is added, so float errors cannot pile up: 19.99 * 100
        // falls just short of 1999 and is rounded to it.
        amounts.set(bill.date, (amounts.get(bill.date) ?? 0) + Math.round(amount * 100));
      }
      // A Map keeps the order of insertion, so this also demands that days come in the order in
      // which the bills first mention them, and that no day without bills is listed.
      expect(days[trade].map(([date, total]) => [date, Math.round(Number(total) * 100)])).toEqual([
        ...amounts,
      ]);
    }
  }
  const traded = readWritten<DailyTrade>(
    dailyTrade(database, period, { invoice_type: 'SIN', format: 'standard', category }),
  );
  // Empty cells count as 0. Without the column the sum is undefined, and the comparison below
  // fails.
  const taxable = traded.lines.taxable_paise?.reduce<number>((sum, amount) => sum + (amount ?? 0), 0);
  const days = dayToDaySales(database, period, { returns: false, category, with_tax: 'N' });
  expect(paise(days.map(day => day.total_sales))).toBe(taxable);

  // The category is left open here because the input tax below is summed over whole vouchers,
  // which are not divided by category.
  const bought = (with_tax: 'Y' | 'N') =>
    paise(
      dayToDayPurchases(database, period, { returns: false, category: '', with_tax }).map(
        day => day.total_purchases,
      ),
    );
  // total() gives 0 rather than NULL when no purchase bill was taxed. Both ends of the period are
  // included, and debit less credit makes the tax positive.
  const inputTax = value(
    database,
    `SELECT total(debit - credit) FROM ledger JOIN journal_master voucher ON voucher.entry = ledger.entry
     JOIN invoice_master bill ON bill.id = voucher.invoice
     WHERE bill.invoice_type = 'PIN' AND bill.date BETWEEN @start AND @end
       AND ledger.account IN (SELECT account FROM gst_accounts)`,
    period,
  );
  expect(bought('Y') - bought('N')).toBe(inputTax);
}

/** The months of items and groups add up to what the stock statement and the net purchases have. */
function expectMonthsOfGoodsToAgree(database: BooksDatabase, period: Period): void {
  const yearOf = (row: MonthlyRow) => financialYearMonths.reduce((sum, month) => sum + row[month], 0);
  const all = { companies: [], accounts: [] };
  const bought = new Map(
    monthlyPurchases(database, period, { ...all, group_by: 'product' }).map(row => [row.id, yearOf(row)]),
  );
  // Products that were never bought have no monthly row and count as 0, which is why zero rows are
  // asked for. Quantities are fractions, hence the tolerance of six decimals.
  for (const row of stockRows(database, period, { include_zero: true, group_by: 'product' })) {
    expect(bought.get(row.item_id) ?? 0).toBeCloseTo(row.purchases - row.purchase_returns, 6);
  }
  // These are keyed by name, not by id, since the rows of netPurchases are matched by their group.
  const groups = new Map(
    monthlyPurchases(database, period, { ...all, group_by: 'product-group' }).map(row => [
      row.name,
      yearOf(row),
    ]),
  );
  for (const row of netPurchases(database, period, { categories: [], companies: [] })) {
    expect(groups.get(row.group) ?? 0).toBeCloseTo(row.purchases - row.purchase_returns, 6);
  }
  // Both groupings divide the same sales, so only their grand totals can be compared.
  const [technical, products] = (['technical_name', 'product_name'] as const).map(by =>
    monthlySales(database, period, { by, include_returns: true }).reduce((sum, row) => sum + yearOf(row), 0),
  );
  expect(technical).toBeCloseTo(products ?? 0, 6);
}

function billsOf(...choice: Parameters<typeof billWise>): BillWiseBill[] {
  return listedRecords(readWritten<BillWiseAnswer['data']>(billWise(...choice)).bills);
}

function amountOf(bills: readonly BillWiseBill[]): number {
  return paise(bills.map(bill => bill.analysis_amount));
}

function totalOf(rows: readonly MonthlyRow[]): number {
  // Every month of every row is rounded on its own before the sum is made.
  return paise(rows.flatMap(row => financialYearMonths.map(month => row[month])));
}

function paise(rupees: readonly number[]): number {
  return rupees.reduce((sum, amount) => sum + Math.round(amount * 100), 0);
}
