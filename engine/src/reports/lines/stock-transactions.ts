import type { BooksDatabase } from '@zarvo/service/database';
import type { BillLineChoice } from '../../figures/bill-lines';
import { itemsByName } from '../../figures/items-by-name';
import type { Period } from '../../figures/year-bounds';
import { type JsonLine, jsonBills, jsonLines, type SaleBillChoice, saleBills } from './json-lines';
import { partyDetails } from './party-details';

// Each answers `StockTransactionRow`s as JSON.

interface TransactionChoice extends SaleBillChoice {
  category?: string | undefined;
  company?: string | undefined;
}

type Trade = 'SIN' | 'PIN' | 'SR' | 'PR';

const BILL = { invoice_id: 'invoice', date: 'date', reference: 'invoice_number', party_name: 'party_name' };
const QUANTITY = 'units / 1000.0';

/** Every sale of the batches that were sold in the period, and of stock without a batch those of the period alone. */
export function batchSales(
  database: BooksDatabase,
  period: Period,
  { item, ...choice }: TransactionChoice & { item: string },
): string[] {
  const ofItem = { ...choice, condition: 'product_id = @item', values: { item }, key: 'trim(batch_number)' };
  const sold = transactionLines(database, ['SIN'], ofItem, {
    ...BILL,
    batch_number: 'trim(batch_number)',
    quantity: QUANTITY,
  });
  const isInPeriod = ({ date }: JsonLine) => date >= period.start && date <= period.end;
  const batches = new Set(sold.filter(isInPeriod).map(({ key }) => key));
  return named(
    database,
    sold.filter(line => isInPeriod(line) || (line.key && batches.has(line.key))),
  );
}

export function dealerBills(
  database: BooksDatabase,
  period: Period,
  { invoice_type, ...choice }: SaleBillChoice & { invoice_type: Trade },
): string[] {
  const bills = jsonBills(
    database,
    { types: [invoice_type], period, ...saleBills(choice) },
    {
      ...BILL,
      invoice_date: 'invoice_date',
      party_id: "coalesce(party_account, '')",
      gstin: 'party_gstin',
      amount: 'bill_amount / 100.0',
    },
  );
  return bills.map(({ text }) => text);
}

/** What the master's price is compared with: sales with GST, purchases before it. */
const PRICES = {
  SIN: ['included_unit_price', 'item_sale_price'],
  PIN: ['excluded_unit_price', 'item_purchase_price'],
} as const;

export function rateVerification(
  database: BooksDatabase,
  period: Period,
  { invoice_type, ...choice }: TransactionChoice & { invoice_type: 'SIN' | 'PIN' },
): string[] {
  const [price, known] = PRICES[invoice_type];
  // Rounded: a price that is off by exactly a tenth has to stay out, whatever binary fractions make of it.
  const isOff = `(${known} = 0 OR (units > 0 AND round(abs(${price} - ${known}) * 10 - ${known}, 6) > 0))`;
  const lines = transactionLines(
    database,
    [invoice_type],
    { ...choice, period, condition: `product_id IS NOT NULL AND ${isOff}` },
    {
      ...BILL,
      item_id: 'product_id',
      batch_number: 'batch_number',
      quantity: QUANTITY,
      price,
      stock_price: known,
      difference_percent: `iif(${known} = 0, 0, round((${price} - ${known}) * 100.0 / ${known}, 6))`,
    },
  );
  return named(database, lines, 'item');
}

export function dailyTrade(
  database: BooksDatabase,
  period: Period,
  choice: TransactionChoice & { invoice_type: Trade; format: 'standard' | 'specialist' },
): string[] {
  const { invoice_type, format } = choice;
  const isSpecialist = format === 'specialist';
  const ofSales = {
    item_id: "coalesce(product_id, '')",
    payment_mode: "iif(payment_mode = 'credit', 'credit', 'cash')",
    price: 'net_amount * 10.0 / nullif(units, 0)',
    amount: 'net_amount / 100.0',
    taxable_amount: 'taxable_amount / 100.0',
    gst_amount: '(cgst_amount + sgst_amount + igst_amount) / 100.0',
  };
  const lines = transactionLines(
    database,
    [invoice_type],
    { ...choice, period, ...(isSpecialist && { key: 'book_name' }) },
    {
      ...BILL,
      ...(isSpecialist && { reference: "book_name || ' ' || invoice_number" }),
      batch_number: 'batch_number',
      quantity: QUANTITY,
      ...(invoice_type === 'SIN' ? ofSales : { manufactured: 'manufactured', expiry: 'expiry' }),
    },
  );
  return named(database, lines, 'day and item');
}

interface LineChoice extends TransactionChoice {
  period?: Period;
  condition?: string;
  values?: Record<string, string>;
  key?: string;
}

function transactionLines(
  database: BooksDatabase,
  types: BillLineChoice['types'],
  { period, category, company, condition, values, key, ...choice }: LineChoice,
  columns: Readonly<Record<string, string>>,
): JsonLine[] {
  const conditions = [
    condition,
    category && 'item_category = @category',
    company && 'item_company IN (SELECT id FROM item_companies WHERE trim(name) = @company)',
  ].filter(Boolean);
  return jsonLines(database, { types, ...(period && { period }), ...saleBills(choice) }, columns, {
    condition: conditions.map(text => `AND ${text}`).join(' '),
    values: { ...values, ...(category && { category }), ...(company && { company }) },
    ...(key && { key }),
  });
}

type Order = 'item' | 'day and item';

/** Adds what items and parties are called now; lines that the order doesn't tell apart stay by date and bill. */
function named(database: BooksDatabase, lines: readonly JsonLine[], order?: Order): string[] {
  const items = new Map(
    itemsByName(database).map(({ id, name, company_name }, place) => {
      const texts = `"item_name":${JSON.stringify(name)},"company_name":${JSON.stringify(company_name)}`;
      return [id, { place, texts }];
    }),
  );
  const areas = new Map(
    [...partyDetails(database)].map(([id, { area }]) => [id, area && `"area":${JSON.stringify(area)},`]),
  );
  const placed = lines.map(line => ({
    line,
    item: items.get(line.item) ?? NO_ITEM,
    day: order === 'item' ? '' : `${line.date} ${line.key}`,
  }));
  if (order) placed.sort((a, b) => compareCodes(a.day, b.day) || a.item.place - b.item.place);
  return placed.map(({ line, item }) => `{${item.texts},${areas.get(line.party) ?? ''}${line.text.slice(1)}`);
}

const NO_ITEM = { place: -1, texts: '"item_name":"","company_name":""' };

function compareCodes(a: string, b: string): number {
  if (a === b) return 0;
  return a < b ? -1 : 1;
}
