/*
 * Checks the analyses of parties, products, groups and companies against the invoice tables and
 * the stock figures of a year. Money is compared in paise and quantities in thousandths of a unit,
 * so that equality can be exact. Sales and purchases go through the same steps first, and the
 * checks on purchase discounts, companies and the group with the most sales moves follow. The
 * stock figures are read once and shared by the checks on items and on the group.
 */
import { listedRecords } from '@zarvo/native-contract/books/columns';
import type {
  AnalysedLine,
  GroupTurnover,
  PriceAnalysis,
} from '@zarvo/native-contract/books/reports/analytics/party-product-analysis';
import type { PurchaseDiscountRow } from '@zarvo/native-contract/books/reports/analytics/purchase-discounts';
import { type BooksDatabase, tuples, value, values } from '@zarvo/service/database';
import { compareText } from '@zarvo/values/text-order';
import { countThousandths } from '@zarvo/values/thousandths';
import { expect } from 'vitest';
import { type StockFigures, stockPeriod } from '../src/figures/stock-period';
import { valueStock } from '../src/figures/value-stock';
import { type JsonPart, joinParts } from '../src/figures/written-json';
import type { Period } from '../src/figures/year-bounds';
import { companyAnalysis } from '../src/reports/analytics/company-analysis';
import { companyTurnover } from '../src/reports/analytics/company-turnover';
import { manufacturers } from '../src/reports/analytics/extra-options';
import { groupBatchSales } from '../src/reports/analytics/group-batch-sales';
import { groupTurnover } from '../src/reports/analytics/group-turnover';
import { partyProducts, productParties } from '../src/reports/analytics/party-products';
import { priceAnalysis } from '../src/reports/analytics/price-analysis';
import { purchaseDiscounts, unallocatedCharges } from '../src/reports/analytics/purchase-discounts';
import { groupAnalysis } from '../src/reports/stock/group-analysis';
import { stockValues } from '../src/reports/stock/stock-values';

/**
 * Stock figures are counted in whole thousandths, so 2.5 units become 2500 before they are
 * compared.
 */
const milli = (units: number) => Math.round(units * 1000);
const paise = (rupees: number) => Math.round(rupees * 100);

/**
 * Joins the written parts to one JSON text and parses it, so the checks see what a reader of the
 * report would receive.
 */
const read = (parts: readonly JsonPart[]) => JSON.parse(joinParts(parts).toString());

const sum = <Row>(rows: readonly Row[], figure: (row: Row) => number) =>
  rows.reduce((total, row) => total + figure(row), 0);

/** Who bought what is the same from whichever side it is asked, and adds up to the goods and the money of the bills. */
export function expectPartyAnalysesToAgree(database: BooksDatabase, year: Period): void {
  // Keyed by item, because both the totals of each kind and the single items below are looked up
  // here.
  const stock = new Map(stockPeriod(database, year).map(row => [row.item, row]));
  for (const kind of ['sales', 'purchases'] as const) {
    const { bills, ...prices }: PriceAnalysis = read(priceAnalysis(database, year, { kind }));
    // The lines come as columns, one array for each field, and are turned into records to be
    // filtered one at a time.
    const lines = listedRecords<AnalysedLine>(prices.lines);
    expectBeginningOf(
      new Map(tuples<[string, string]>(database, 'SELECT id, display_name FROM accounts_master')),
      { bills, ...prices },
      read(priceAnalysis(database, year, { kind, beginning: true })),
    );
    const [billed, returned] = kind === 'sales' ? ['SIN', 'SR'] : ['PIN', 'PR'];
    // Lines carry only the number of their bill, so the type is found through the bill's own row,
    // where the number stands first and the type third.
    const kinds = new Map(bills.map(bill => [bill[0], bill[2]]));
    const ofKind = (type = '') => lines.filter(line => kinds.get(line.bill) === type);
    for (const type of [billed, returned]) {
      // Only bill numbers above zero go into the money, because lineCost adds up invoice lines.
      // The count of units further down leaves this filter out, since stock also moves without a
      // bill.
      const amounts = ofKind(type).filter(line => line.bill > 0);
      expect(sum(amounts, line => line.paise ?? 0)).toBe(lineCost(database, type));
    }
    // Returns are left out on both sides, as the stock figures keep them apart from sales and
    // purchases.
    expect(sum(ofKind(billed), line => countThousandths(line.units))).toBe(
      sum([...stock.values()], row => row[kind]),
    );
    for (const [party, item] of lastTraded(database, billed)) {
      const products = partyProducts(database, year, { kind, accounts: party });
      const parties = productParties(database, year, { kind, products: item });
      // Both reports must give the same rows in the same order for this party and item, whichever
      // of the two was asked about.
      expect(products.filter(row => row.kind === billed && row.product_id === item)).toEqual(
        parties.filter(row => row.party_id === party),
      );
      expect(milli(sum(parties, row => row.quantity))).toBe(stock.get(item)?.[kind]);
      // Lines are matched by id. A product row whose id the price analysis lacks finds undefined
      // and fails, while a line without an amount counts as 0.
      const amounts = new Map(lines.map(line => [line.id, line.paise ?? 0]));
      // Sale and return amounts stand in separate fields of a row, and their sum must be the one
      // amount that the analysis has for the line.
      for (const row of products) expect(amounts.get(row.id)).toBe(paise(row.amount + row.return_amount));
    }
  }
  expectPurchasesToAgree(database, year);
  expectCompaniesToAgree(database, year);
  // The group with the most sales moves gives the check the most rows to compare. Books without
  // sales moves give no group, and the check is passed over.
  const group = value<string>(
    database,
    `SELECT "group" FROM stock_moves JOIN stock ON stock.id = item
     WHERE kind = 'sales' GROUP BY "group" ORDER BY count(*) DESC LIMIT 1`,
  );
  if (group) expectGroupToAgree(database, year, group, [...stock.values()]);
}

/** A product's packings were bought and sold by somebody, with or without a bill. */
function expectGroupToAgree(
  database: BooksDatabase,
  year: Period,
  group: string,
  stock: readonly StockFigures[],
): void {
  const items = new Set(values(database, 'SELECT id FROM stock WHERE "group" = ?', group));
  // Adds one kind of movement over the items of the group, in thousandths, as the expected side of
  // each comparison below.
  const moved = (kind: 'sales' | 'sales_returns' | 'purchases' | 'purchase_returns') =>
    sum(
      stock.filter(({ item }) => items.has(item)),
      row => row[kind],
    );
  // Batch sales are compared with sales alone, so returned goods must not lower the quantity.
  const sold = groupBatchSales(database, year, { group_id: group });
  expect(milli(sum(sold, row => row.quantity))).toBe(moved('sales'));
  for (const [type, kind, returns] of [
    ['SIN', 'sales', 'sales_returns'],
    ['PIN', 'purchases', 'purchase_returns'],
  ] as const) {
    const rows = groupAnalysis(database, year, { type, group });
    // Quantities sold or bought and quantities returned are compared apart, so an error in one
    // cannot be hidden by the other.
    expect(milli(sum(rows, row => row.quantity))).toBe(moved(kind));
    expect(milli(sum(rows, row => row.return_quantity))).toBe(moved(returns));
  }
}

/** Parties with an item that they had on one of the last bills. */
function lastTraded(database: BooksDatabase, type = ''): [party: string, item: string][] {
  // The limit counts lines and not bills, so both pairs may come from one bill or even be the same
  // pair. Without bills of the type the list is empty and the caller's loop does nothing.
  return tuples(
    database,
    `SELECT party_account, product_id FROM invoice_master bill JOIN invoice_items line ON line.invoice = bill.id
     WHERE invoice_type = ? AND party_account IS NOT NULL AND line_type = 'ITEM' AND product_id IS NOT NULL
     ORDER BY entry DESC LIMIT 2`,
    type,
  );
}

/** With the bills' charges that fall to the lines. */
function lineCost(database: BooksDatabase, type = ''): number {
  // A line of 10000 paise with 500 added and 200 deducted costs 10300. The SQL function total
  // gives 0 where no row matches, where sum would give null.
  return Number(
    value(
      database,
      `SELECT total(line.net_amount + added - deducted) FROM invoice_items line
       JOIN invoice_master bill ON bill.id = line.invoice
       WHERE invoice_type = ? AND line_type = 'ITEM' AND product_id IS NOT NULL`,
      type,
    ),
  );
}

/**
 * The same lines as in lineCost but without the charges added or deducted. The two must not be
 * exchanged, as purchases by company include the charges while sales by company and the turnover
 * do not.
 */
function itemAmount(database: BooksDatabase, type: string): number {
  return Number(
    value(
      database,
      `SELECT total(line.net_amount) FROM invoice_items line JOIN invoice_master bill ON bill.id = line.invoice
       WHERE invoice_type = ? AND line_type = 'ITEM' AND product_id IS NOT NULL`,
      type,
    ),
  );
}

/** What all lines cost, with the charges that none took, is what the bills came to. */
function expectPurchasesToAgree(database: BooksDatabase, year: Period): void {
  const rows = purchaseDiscounts(database, year).map((text): PurchaseDiscountRow => JSON.parse(text));
  const charges = unallocatedCharges(database, year);
  for (const row of rows) {
    const { gross, discount, cgst, sgst, igst, additions, deductions, net } = row;
    // Each row must explain its own net amount: a gross of 1000 less 100 discount, with 81 CGST
    // and 81 SGST, comes to 1062.
    expect(paise(gross - discount + cgst + sgst + igst + additions - deductions)).toBe(paise(net));
  }
  for (const type of ['PIN', 'PR']) {
    const ofType = ({ kind }: { kind: string }) => kind === type;
    // The net amounts are rounded to paise one by one, so that the sum can equal the total of the
    // bills exactly.
    const cost = sum(rows.filter(ofType), row => paise(row.net));
    const rest = sum(charges.filter(ofType), charge => paise(charge.amount));
    const billed = value(
      database,
      'SELECT total(net_amount) FROM invoice_master WHERE invoice_type = ?',
      type,
    );
    // With lines of 1050 and 20 of charges that no line took, the bills must come to 1070.
    expect(cost + rest).toBe(billed);
  }
  const turnover = turnoverPaise(database, year, { kind: 'purchases', party_type: 'supplier' });
  // Purchase turnover is net of returns and leaves out the bills' charges, hence itemAmount on
  // both sides of the subtraction.
  expect(turnover).toBe(itemAmount(database, 'PIN') - itemAmount(database, 'PR'));
}

function turnoverPaise(
  database: BooksDatabase,
  year: Period,
  choice: Pick<Parameters<typeof groupTurnover>[2], 'kind' | 'party_type'>,
): number {
  // The empty list of companies is passed for every choice, so the totals that callers compare
  // differ only by kind and type of party.
  const parts = groupTurnover(database, year, { ...choice, companies: [] });
  const lines: GroupTurnover = read(parts);
  return sum(lines.paise, paise => paise);
}

/** The first rows of a report are all lines of the parties whose names stand before all others. */
function expectBeginningOf(
  names: ReadonlyMap<string, string>,
  whole: PriceAnalysis,
  beginning: PriceAnalysis,
): void {
  // The fourth field of a bill is its party. A party counts as part of the beginning as soon as
  // one of its bills is there.
  const first = new Set(beginning.bills.map(([, , , party]) => party));
  // Finds the name that sorts last among the parties of the beginning. A party without an account
  // counts as an empty name, and so does a beginning without bills.
  const last =
    [...first]
      .map(party => names.get(party) ?? '')
      .sort(compareText)
      .at(-1) ?? '';
  const later = whole.bills.filter(([, , , party]) => !first.has(party));
  // A party without an account is compared by the name on the bill, or by the report's name for
  // cash where that is empty. Equal names pass, since either may come first.
  for (const [, , , party, , , , name] of later) {
    expect(compareText(last, names.get(party) ?? (name || whole.cash_name))).toBeLessThanOrEqual(0);
  }
  // Collects the line ids of the first parties from either report. The columns run in parallel, so
  // the index of an id also finds the number of its bill.
  const lineIds = ({ bills, lines }: PriceAnalysis) => {
    const numbers = new Set(bills.filter(([, , , party]) => first.has(party)).map(([number]) => number));
    return lines.id.filter((_, line) => numbers.has(lines.bill[line] ?? 0));
  };
  // No line of the beginning may point to a bill that the beginning does not list.
  expect(lineIds(beginning)).toHaveLength(beginning.lines.id.length);
  // No party may be cut in the middle: if one has 40 lines in the whole report, the beginning must
  // hold all 40.
  expect(new Set(lineIds(beginning))).toEqual(new Set(lineIds(whole)));
}

/** All companies together have the year's trade, and the stock that the trading account has. */
function expectCompaniesToAgree(database: BooksDatabase, year: Period): void {
  const companies = manufacturers(database);
  const rows = companies.flatMap(
    manufacturer => companyAnalysis(database, year, { manufacturer, tax_basis: 'inclusive' }).rows,
  );
  // Adds one column over the rows of all companies, so a product listed under two companies would
  // be counted twice and break the equalities below.
  const total = (
    key: 'purchase_amount' | 'purchase_returns' | 'sales_amount' | 'return_amount' | 'closing_stock',
  ) => sum(rows, row => paise(row[key]));
  // Purchases and their returns are held against cost with charges, sales and their returns
  // against the plain amounts of the lines.
  expect(total('purchase_amount')).toBe(lineCost(database, 'PIN'));
  expect(total('purchase_returns')).toBe(lineCost(database, 'PR'));
  expect(total('sales_amount')).toBe(itemAmount(database, 'SIN'));
  expect(total('return_amount')).toBe(itemAmount(database, 'SR'));
  // Stock is valued at the year's end with the same tax basis as the company rows, without which
  // the two sums could not be equal.
  expect(total('closing_stock')).toBe(sum(valueStock(database, year.end, 'inclusive'), stock => stock.value));
  const values = stockValues(database, year, { include_zero: true, group_by: 'product' });
  expect(total('purchase_returns')).toBe(sum(values, row => paise(row.purchase_return_value)));
  expect(total('sales_amount')).toBe(sum(values, row => paise(row.sale_value)));
  expect(total('return_amount')).toBe(sum(values, row => paise(row.sale_return_value)));

  const bills = new Map(tuples<[string, number]>(database, 'SELECT id, net_amount FROM invoice_master'));
  const ofCompanies = companies.map(manufacturer => companyTurnover(database, year, { manufacturer }));
  // Keeps the amounts that the companies' lists give for each bill, one entry for every row that
  // names it.
  const parts = new Map<string, number[]>();
  for (const { invoice_id, sales_amount, return_amount } of ofCompanies.flat()) {
    parts.set(invoice_id, [...(parts.get(invoice_id) ?? []), paise(sales_amount + return_amount)]);
  }
  // Only a bill with a single part can be compared with its net amount directly. One with two or
  // more parts has a second amount and is passed over.
  for (const [bill, [amount, other]] of parts) if (other === undefined) expect(amount).toBe(bills.get(bill));

  // Customers and farmers must share out all sales between them, so a party counted in both or in
  // neither would upset the sum.
  const turnover = (party_type: 'both' | 'customer' | 'farmer') =>
    turnoverPaise(database, year, { kind: 'sales', party_type });
  expect(turnover('customer') + turnover('farmer')).toBe(turnover('both'));
}
