/*
 * Answers the reports on single stock transactions: sales by batch, bills of dealers, prices that
 * differ from the master's, and daily trade. The first and third read lines through
 * `transactionLines`, which come with their columns already written as JSON, and `named` then puts
 * the names of item, company and area in front of that text. The other two leave the whole answer
 * to the database and do without `named`. Column maps hold SQL by the name that each value gets in
 * the answer.
 */
import type { DailyTrade, DealerBill } from '@zarvo/native-contract/books/reports/lines/stock-transactions';
import type { BooksDatabase } from '@zarvo/service/database';
import { areaLabel } from '@zarvo/values/area-label';
import { type BillLineChoice, BY_BILL, billTable, writtenBillLines } from '../../figures/bill-lines';
import { CHARGED_PRICE } from '../../figures/gst-lines';
import { itemsByName } from '../../figures/items-by-name';
import type { JsonPart } from '../../figures/written-json';
import type { Period } from '../../figures/year-bounds';
import { type JsonLine, jsonLines, type SaleBillChoice, saleBills } from './json-lines';
import { partyDetails } from './party-details';

// Each answers `StockTransactionRow`s as JSON, unless it says otherwise.

interface TransactionChoice extends SaleBillChoice {
  category?: string | undefined;
  company?: string | undefined;
}

type Trade = 'SIN' | 'PIN' | 'SR' | 'PR';

const BILL = { invoice_id: 'invoice', date: 'date', reference: 'invoice_number', party_name: 'party_name' };
/**
 * The divisor has a decimal point because SQLite drops the fraction when it divides whole numbers:
 * 2500 has to give 2.5 and not 2.
 */
const QUANTITY = 'units / 1000.0';

/** Every sale of the batches that were sold in the period, and of stock without a batch those of the period alone. */
export function batchSales(
  database: BooksDatabase,
  period: Period,
  { item, ...choice }: TransactionChoice & { item: string },
): string[] {
  // No period is passed on, as a batch's sales from before and after it are wanted too. The key is
  // the trimmed batch number, so that spaces don't split a batch.
  const ofItem = { ...choice, condition: 'product_id = @item', values: { item }, key: 'trim(batch_number)' };
  const sold = transactionLines(database, ['SIN'], ofItem, {
    ...BILL,
    batch_number: 'trim(batch_number)',
    quantity: QUANTITY,
  });
  // Dates are texts with the year first, so comparing them as texts puts them in order; both ends
  // of the period belong to it.
  const isInPeriod = ({ date }: JsonLine) => date >= period.start && date <= period.end;
  const batches = new Set(sold.filter(isInPeriod).map(({ key }) => key));
  // The check for an empty key is needed because `batches` holds '' as soon as one sale in the
  // period has no batch. Without it, all older sales without a batch would come as well.
  return named(
    database,
    sold.filter(line => isInPeriod(line) || (line.key && batches.has(line.key))),
  );
}

const DEALER_BILL: Record<keyof DealerBill, string> = {
  ...BILL,
  invoice_date: 'invoice_date',
  party_id: "coalesce(party_account, '')",
  area: 'party_place',
  gstin: 'party_gstin',
  amount: 'bill_amount / 100.0',
};

/** `Columns` of `DealerBill`s in JSON. */
export function dealerBills(
  database: BooksDatabase,
  period: Period,
  { invoice_type, ...choice }: SaleBillChoice & { invoice_type: Trade },
): JsonPart[] {
  const bills = { types: [invoice_type], period, ...saleBills(choice) };
  return writtenBillLines(database, bills, DEALER_BILL, BY_BILL);
}

/** What the master's price is compared with: sales with GST, purchases before it. */
const PRICES = {
  SIN: ['included_unit_price', 'item_sale_price'],
  PIN: [CHARGED_PRICE, 'item_purchase_price'],
} as const;

export function rateVerification(
  database: BooksDatabase,
  period: Period,
  { invoice_type, ...choice }: TransactionChoice & { invoice_type: 'SIN' | 'PIN' },
): string[] {
  // `known` is the master's price, and it is 0 where the master has none.
  const [price, known] = PRICES[invoice_type];
  // Rounded: a price that is off by exactly a tenth has to stay out, whatever binary fractions make of it.
  const isOff = `(${known} = 0 OR (units > 0 AND round(abs(${price} - ${known}) * 10 - ${known}, 6) > 0))`;
  // Ten times the difference has to exceed the master's price: for 100 known, 110 gives 100 - 100
  // = 0 and stays out, and 111 gives 110 - 100 = 10 and is listed. The brackets around `isOff`
  // keep its OR from undoing the conditions joined to it.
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

/** A `DailyTrade` as JSON. */
export function dailyTrade(
  database: BooksDatabase,
  period: Period,
  choice: TransactionChoice & { invoice_type: Trade; format: 'standard' | 'specialist' },
): JsonPart[] {
  const { invoice_type, format } = choice;
  // The book is asked for only in the specialist format; otherwise the column is there but empty,
  // so the answer has the same shape.
  const bills: Record<keyof DailyTrade['bills'], string> = {
    entry: 'entry',
    invoice_id: 'id',
    date: 'date',
    reference: 'invoice_number',
    party_id: "coalesce(party_account, '')",
    party_name: 'party_name',
    payment_mode: "iif(payment_mode = 'credit', 'credit', 'cash')",
    book: format === 'specialist' ? "coalesce(book_name, '')" : "''",
  };
  const goods = {
    entry: 'entry',
    item_id: "coalesce(product_id, '')",
    batch_number: 'batch_number',
    units: 'units',
  };
  const money = {
    paise: 'net_amount',
    taxable_paise: 'taxable_amount',
    gst_paise: 'cgst_amount + sgst_amount + igst_amount',
  };
  // Sales carry money, and the other three kinds of bill carry the dates of the batch instead.
  const dates = { manufactured: 'manufactured', expiry: 'expiry' };
  return billTable(
    database,
    { types: [invoice_type], period, ...saleBills(choice) },
    {
      bills,
      lines: { ...goods, ...(invoice_type === 'SIN' ? money : dates) },
      ...conditionsOf(choice),
    },
  );
}

/** SQL for the lines of a category or a company. */
function conditionsOf({ category, company }: TransactionChoice) {
  // Each value is bound only when the SQL that names it is there too. Without a choice only blanks
  // are left, which can stand at the end of any condition.
  return {
    condition: `${category ? 'AND item_category = @category' : ''} ${company ? OF_COMPANY : ''}`,
    values: { ...(category && { category }), ...(company && { company }) },
  };
}

const OF_COMPANY = 'AND item_company IN (SELECT id FROM item_companies WHERE trim(name) = @company)';

/**
 * Without a period, lines of all dates are read. `condition` comes without a leading AND, which
 * `transactionLines` adds.
 */
interface LineChoice extends TransactionChoice {
  period?: Period;
  condition: string;
  values?: Record<string, string>;
  key?: string;
}

/**
 * Joins the caller's condition with those for category and company. What is left in `choice` are
 * the filters that `saleBills` understands.
 */
function transactionLines(
  database: BooksDatabase,
  types: BillLineChoice['types'],
  { period, category, company, condition, values, key, ...choice }: LineChoice,
  columns: Readonly<Record<string, string>>,
): JsonLine[] {
  const chosen = conditionsOf({ category, company });
  return jsonLines(database, { types, ...(period && { period }), ...saleBills(choice) }, columns, {
    condition: `AND ${condition} ${chosen.condition}`,
    values: { ...values, ...chosen.values },
    ...(key && { key }),
  });
}

/** Adds what items and parties are called now; by the names of the items, lines of one item by date and bill. */
function named(database: BooksDatabase, lines: readonly JsonLine[], order?: 'item'): string[] {
  // `place` is the item's position in the list by name, so lines can be sorted by a number instead
  // of comparing names again.
  const items = new Map(
    itemsByName(database).map(({ id, name, company_name }, place) => {
      const texts = `"item_name":${JSON.stringify(name)},"company_name":${JSON.stringify(company_name)}`;
      return [id, { place, texts }];
    }),
  );
  const parties = partyDetails(database);
  // Whoever pays at the counter has no account: the bill alone tells where he lives.
  const areaOf = ({ party, place }: JsonLine) =>
    parties.get(party)?.area ?? areaLabel({ area: '', city: place });
  // A line without an item, or with one that isn't in the list, still comes, with empty names; its
  // place of -1 puts it before all others when sorted.
  const placed = lines.map(line => ({ line, item: items.get(line.item) ?? NO_ITEM }));
  // Sorting keeps the order of equal elements, so within an item the lines stay by date and bill
  // as `jsonLines` gave them.
  if (order) placed.sort((a, b) => a.item.place - b.item.place);
  // The text of the line is an object already: its opening brace is cut off and the names go in
  // before its first column. `{"date":...}` becomes `{"item_name":...,"area":...,"date":...}`,
  // which needs at least one column to be valid.
  return placed.map(
    ({ line, item }) => `{${item.texts},"area":${JSON.stringify(areaOf(line))},${line.text.slice(1)}`,
  );
}

const NO_ITEM = { place: -1, texts: '"item_name":"","company_name":""' };
