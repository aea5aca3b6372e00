import type {
  PartyProductRow,
  PriceAnalysis,
} from '@zarvo/native-contract/books/reports/analytics/party-product-analysis';
import { type BooksDatabase, tuples, value, values } from '@zarvo/service/database';
import { expect } from 'vitest';
import { stockPeriod } from '../src/figures/stock-period';
import { valueStock } from '../src/figures/value-stock';
import type { Period } from '../src/figures/year-bounds';
import { companyAnalysis } from '../src/reports/analytics/company-analysis';
import { companyTurnover } from '../src/reports/analytics/company-turnover';
import { manufacturers } from '../src/reports/analytics/extra-options';
import { groupBatchSales } from '../src/reports/analytics/group-batch-sales';
import { groupTurnover } from '../src/reports/analytics/group-turnover';
import { partyProducts, productParties, type Trade } from '../src/reports/analytics/party-products';
import { priceAnalysis } from '../src/reports/analytics/price-analysis';
import { purchaseDiscounts, unallocatedCharges } from '../src/reports/analytics/purchase-discounts';

const milli = (units: number) => Math.round(units * 1000);
const paise = (rupees: number) => Math.round(rupees * 100);

const sum = <Row>(rows: readonly Row[], figure: (row: Row) => number) =>
  rows.reduce((total, row) => total + figure(row), 0);

/** Who bought what is the same from whichever side it is asked, and adds up to the goods and the money of the bills. */
export function expectAnalysesToAgree(database: BooksDatabase, year: Period): void {
  const items = values<string>(database, "SELECT id FROM stock WHERE entry_type = 'ITEM'");
  const accounts = values<string>(database, 'SELECT id FROM accounts_master');
  const stock = new Map(stockPeriod(database, year).map(row => [row.item, row]));
  for (const kind of ['sales', 'purchases'] as const) {
    const byItem = items.map(products => productParties(database, year, { kind, products }));
    for (const [place, item] of items.entries()) {
      expect(milli(sum(byItem[place] ?? [], row => row.quantity))).toBe(stock.get(item)?.[kind] ?? 0);
    }
    const byParty = accounts.flatMap(account => partyProducts(database, year, { kind, accounts: account }));
    const lineIds = (rows: readonly PartyProductRow[]) => rows.map(row => `${row.party_id} ${row.id}`).sort();
    expect(lineIds(byParty.filter(row => !row.return_quantity && !row.return_amount))).toEqual(
      lineIds(byItem.flat().filter(row => row.party_id)),
    );
    expectPricesToAgree(database, year, kind, [byItem.flat(), byParty]);
  }
  expectPurchasesToAgree(database, year);
  expectCompaniesToAgree(database, year);
  const groups = values<string>(database, 'SELECT id FROM stock_groups');
  const sold = groups.flatMap(group_id => groupBatchSales(database, year, { group_id }));
  expect(milli(sum(sold, row => row.quantity))).toBe(sum([...stock.values()], row => row.sales));
}

/** All lines of a side, against the same lines by item and by party. */
function expectPricesToAgree(
  database: BooksDatabase,
  year: Period,
  kind: Trade,
  [bought, ofParties]: [PartyProductRow[], PartyProductRow[]],
): void {
  const { lines, bills }: PriceAnalysis = JSON.parse(priceAnalysis(database, year, { kind }));
  const amounts = new Map(lines.map(line => [line[1], line[5] ?? 0]));
  for (const row of [...bought, ...ofParties]) {
    expect(amounts.get(row.id)).toBe(paise(row.amount + row.return_amount));
  }
  const returns = new Set(bills.flatMap(bill => (['SR', 'PR'].includes(bill[2]) ? bill[0] : [])));
  expect(lines).toHaveLength(bought.length + lines.filter(line => returns.has(line[0])).length);
}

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
  const rows = purchaseDiscounts(database, year);
  const charges = unallocatedCharges(database, year);
  for (const row of rows) {
    const { gross, discount, cgst, sgst, igst, additions, deductions, net } = row;
    expect(paise(gross - discount + cgst + sgst + igst + additions - deductions)).toBe(paise(net));
  }
  for (const type of ['PIN', 'PR']) {
    const ofType = ({ kind }: { kind: string }) => kind === type;
    const cost = sum(rows.filter(ofType), row => paise(row.net));
    const rest = sum(charges.filter(ofType), charge => paise(charge.amount));
    const billed = value(
      database,
      'SELECT total(net_amount) FROM invoice_master WHERE invoice_type = ?',
      type,
    );
    expect(cost + rest).toBe(billed);
  }
  const { cells } = groupTurnover(database, year, {
    kind: 'purchases',
    party_type: 'supplier',
    companies: [],
  });
  expect(sum(cells, cell => paise(cell[4]))).toBe(itemAmount(database, 'PIN') - itemAmount(database, 'PR'));
}

/** All companies together have the year's trade, and the stock that the trading account has. */
function expectCompaniesToAgree(database: BooksDatabase, year: Period): void {
  const companies = manufacturers(database);
  const rows = companies.flatMap(
    manufacturer => companyAnalysis(database, year, { manufacturer, tax_basis: 'inclusive' }).rows,
  );
  const total = (key: 'purchase_amount' | 'sales_amount' | 'return_amount' | 'closing_stock') =>
    sum(rows, row => paise(row[key]));
  expect(total('purchase_amount')).toBe(itemAmount(database, 'PIN'));
  expect(total('sales_amount')).toBe(itemAmount(database, 'SIN'));
  expect(total('return_amount')).toBe(itemAmount(database, 'SR'));
  expect(total('closing_stock')).toBe(sum(valueStock(database, year.end, 'inclusive'), stock => stock.value));

  const bills = new Map(tuples<[string, number]>(database, 'SELECT id, net_amount FROM invoice_master'));
  const ofCompanies = companies.map(manufacturer => companyTurnover(database, year, { manufacturer }));
  const parts = new Map<string, number[]>();
  for (const { invoice_id, sales_amount, return_amount } of ofCompanies.flat()) {
    parts.set(invoice_id, [...(parts.get(invoice_id) ?? []), paise(sales_amount + return_amount)]);
  }
  for (const [bill, [amount, other]] of parts) if (other === undefined) expect(amount).toBe(bills.get(bill));

  const both = { kind: 'sales', companies: [] } as const;
  const turnover = (party_type: 'both' | 'customer' | 'farmer') =>
    sum(groupTurnover(database, year, { ...both, party_type }).cells, cell => paise(cell[4]));
  expect(turnover('customer') + turnover('farmer')).toBe(turnover('both'));
}
