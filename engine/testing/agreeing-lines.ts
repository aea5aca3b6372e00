/*
 * Holds the reports made of bill lines against the stock statement for goods and against the
 * stored bills for money. The stock rows are read once and serve both the four kinds of lines at
 * the start and the purchase register at the end. The sales register likewise is first checked
 * itself and then used to judge the sales by representative. Quantities are compared in
 * thousandths and money in paise, apart from the purchased quantity, which has a tolerance.
 */
import type { Columns } from '@zarvo/native-contract/books/columns';
import { billLineKinds, readBillLines } from '@zarvo/native-contract/books/reports/lines/bill-lines';
import { placesOfBills } from '@zarvo/native-contract/books/reports/lines/bill-table';
import type {
  RepresentativeSales,
  SalesRegister,
} from '@zarvo/native-contract/books/reports/lines/registers';
import type { DailyTrade, DealerBill } from '@zarvo/native-contract/books/reports/lines/stock-transactions';
import { type BooksDatabase, tuples, value } from '@zarvo/service/database';
import { expect } from 'vitest';
import type { Period } from '../src/figures/year-bounds';
import { billLineStatement } from '../src/reports/lines/bill-lines';
import { purchaseRegister, representativeSales, salesRegister } from '../src/reports/lines/registers';
import { dailyTrade, dealerBills } from '../src/reports/lines/stock-transactions';
import { stockRows } from '../src/reports/stock/stock-rows';
import { readWritten } from './read-written';

/**
 * Ties the kinds of line statements, which are written with hyphens, to the fields of a stock row.
 */
const STOCK_KEYS = {
  sales: 'sales',
  purchases: 'purchases',
  'sales-returns': 'sales_returns',
  'purchase-returns': 'purchase_returns',
} as const;

/** The lines of a year's bills tell of the goods that the stock statement has, and of the money on its bills. */
export function expectLineReportsToAgree(database: BooksDatabase, year: Period): void {
  const stock = stockRows(database, year, { include_zero: true, group_by: 'product' });
  for (const kind of billLineKinds) {
    const lines = readBillLines(readWritten(billLineStatement(database, year, { kind })));
    const moved = new Map<string, number>();
    for (const { item_id, qty } of lines) {
      moved.set(item_id, (moved.get(item_id) ?? 0) + Math.round(qty * 1000));
    }
    for (const row of stock) {
      expect(moved.get(row.item_id) ?? 0).toBe(Math.round(row[STOCK_KEYS[kind]] * 1000));
    }
    // The lines must already come in order of date. Mapping makes a new array, so sorting it
    // leaves the lines as they were.
    expect(lines.map(({ date }) => date)).toEqual(lines.map(({ date }) => date).sort());
  }

  // What the goods of all bills of a type come to: their net total without the lines that are not
  // items. For a bill of 1180 with another line of 100 and a LESS line of 20, this is 1180 - (100
  // - 20) = 1100.
  const billed = (type: string) =>
    Number(
      value(
        database,
        `SELECT total(net_amount) - (SELECT total(iif(line_type = 'LESS', -abs(line.net_amount), line.net_amount))
           FROM invoice_items line JOIN invoice_master bill ON bill.id = line.invoice
           WHERE bill.invoice_type = @type AND line_type <> 'ITEM')
         FROM invoice_master WHERE invoice_type = @type`,
        { type },
      ),
    );
  const sold = readWritten<SalesRegister>(salesRegister(database, year, {}));
  expect(sum(sold.lines.paise)).toBe(billed('SIN'));
  const dealt = readWritten<Columns<DealerBill>>(dealerBills(database, year, { invoice_type: 'SIN' }));
  // The number of bills is compared as well, so a missing bill without an amount is noticed too.
  expect([dealt.amount.length, paise(dealt.amount)]).toEqual(
    tuples(database, "SELECT count(*), total(net_amount) FROM invoice_master WHERE invoice_type = 'SIN'")[0],
  );
  const traded = dailyTrade(database, year, { invoice_type: 'SIN', format: 'specialist' });
  expect(sum(readWritten<DailyTrade>(traded).lines.paise)).toBe(billed('SIN'));

  const modes = ['cash', 'credit'] as const;
  const ofCustomers = modes.map(payment_mode =>
    readWritten<RepresentativeSales>(
      representativeSales(database, year, { companies: [], products: [], payment_mode }),
    ),
  );
  // One flag for each bill of the register, in the same order, so that a bill's index finds it.
  // The database is asked only about bills not marked as credit.
  const inTwoWords = sold.bills.id.map(
    (id, bill) => sold.bills.mode[bill] === 'credit' || isCash(database, id),
  );
  const places = placesOfBills(sold);
  // Each line finds its bill's flag through its place. A line without a place looks up -1, finds
  // nothing and is left out.
  expect(sum(ofCustomers.flatMap(({ sales }) => sales.lines.paise))).toBe(
    sum(sold.lines.paise.filter((_, line) => inTwoWords[places[line] ?? -1])),
  );

  const bought = purchaseRegister(database, year);
  const received = stock.reduce((sum, row) => sum + row.purchases, 0);
  expect(bought.reduce((sum, row) => sum + row.quantity, 0)).toBeCloseTo(received, 6);
}

/**
 * A column that is absent sums to 0, and so does an undefined figure within it.
 */
function sum(figures: readonly (number | undefined)[] = []): number {
  return figures.reduce<number>((total, figure = 0) => total + figure, 0);
}

function paise(rupees: readonly number[]): number {
  return rupees.reduce((sum, amount) => sum + Math.round(amount * 100), 0);
}

/** Bills paid by card or wallet are neither cash nor credit. */
function isCash(database: BooksDatabase, bill: string): boolean {
  return value(database, 'SELECT payment_mode FROM invoice_master WHERE id = ?', bill) === 'cash';
}
