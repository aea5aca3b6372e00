import { type BooksDatabase, rows } from '@zarvo/service/database';
import type { InvoiceType } from '../schema/invoice-type';
import { registeredParty } from './registered';
import { settledHsn } from './settled-hsn';
import { type JsonPart, writtenColumns, writtenDays } from './written-json';
import type { Period } from './year-bounds';

/** A note's line may tell its goods by nothing but the bill whose price it settles. */
const BY_NAMED_BILL = settledHsn({
  account: 'bill.party_account',
  number: 'line.original_invoice_number',
  date: 'line.original_invoice_date',
  rate: 'line.tax_rate',
});

const OF_ITEMS = {
  columns: `, item."group" AS item_group, item.packing AS item_packing,
    coalesce(product.category, line.category_id) AS item_category, product.company AS item_company,
    product.technical_name AS item_technical_name, coalesce(product.hsn, item.hsn, ${BY_NAMED_BILL}, '') AS present_hsn,
    item.sale_price AS item_sale_price, item.purchase_price AS item_purchase_price`,
  joins: `
  LEFT JOIN stock item ON item.id = line.product_id
  LEFT JOIN stock_groups product ON product.id = item."group"`,
};

const OF_BILL = `
  bill.invoice_type, bill.entry, bill.date, bill.invoice_date, bill.posting_date, bill.invoice_number,
  bill.series, bill.series_number, bill.document_series, bill.payment_mode, bill.trade_channel, bill.party_account,
  bill.net_amount AS bill_amount, bill.cgst_amount + bill.sgst_amount + bill.igst_amount AS bill_tax,
  bill.party AS party_details, party.name AS party_name, party.place AS party_place, party.gstin AS party_gstin,
  party.state_code AS party_state, bill.party_has_gstin,
  (SELECT type.description FROM document_series book JOIN transaction_types type ON type.id = book.transaction_type
   WHERE book.id = bill.document_series) AS book_name`;

const OF_PARTY = 'LEFT JOIN invoice_party_details party ON party.id = bill.party';

const linesWith = ({ columns, joins }: typeof OF_ITEMS, bills = 'invoice_master bill JOIN') => `
  SELECT line.*, iif(line.line_type = 'ITEM' AND line.calculation_mode <> 'amount', line.quantity, 0) AS units,
    ${OF_BILL}${columns}
  FROM ${bills} invoice_items line ON line.invoice = bill.id
  ${OF_PARTY}${joins}`;

/**
 * Every line of every document with its bill and its party as billed, and with the item's present groupings, so that
 * all reports of one period agree. Money in paise; `units` in thousandths, and 0 where no goods moved. What a query
 * doesn't name costs it nothing.
 */
export const LINES = linesWith(OF_ITEMS);

const WITHOUT_ITEMS: typeof OF_ITEMS = { columns: '', joins: '' };
/** A sum would look up the item of every line, whether it needs it or not. */
const LINES_WITHOUT_ITEMS = linesWith(WITHOUT_ITEMS);
const NAMES_ITEMS = /\b(item_|present_hsn)/;

export interface BillLineChoice {
  types: readonly InvoiceType[];
  /** By the day on which the books take a document; the whole year when left out. */
  period?: Period;
  /** The bill's own mode of payment. */
  paymentMode?: string;
  /** Whether the party has a GSTIN. */
  isRegistered?: boolean;
}

/**
 * Asks for columns of these lines: `billLines(database, { types: ['SIN'] }, 'product_id, sum(units) AS units',
 * 'GROUP BY product_id')`. The texts are SQL and come from code alone; `values` are bound to their names.
 */
export function billLines<Row>(
  database: BooksDatabase,
  choice: BillLineChoice,
  columns: string,
  tail = '',
  values: Record<string, string | number> = {},
): Row[] {
  const { sql, parameters } = lineQuery(choice, columns, tail);
  return rows<Row>(database, sql, { ...values, ...parameters });
}

/** Ends a question for a row of each bill, also of one that has charges alone. */
export const BY_BILL = 'GROUP BY date, entry ORDER BY date, series_number, entry';

/** The same as `Columns` in JSON: `columns` are SQL by the names that they get. */
export function writtenBillLines(
  database: BooksDatabase,
  choice: BillLineChoice,
  columns: Readonly<Record<string, string>>,
  tail = '',
  values: Record<string, string | number> = {},
): JsonPart[] {
  const named = Object.entries(columns).map(([name, sql]) => `${sql} AS "${name}"`);
  const { sql, parameters } = lineQuery(choice, named.join(), tail);
  const fields = Object.keys(columns).map(name => [name, `"${name}"`]);
  return writtenColumns(database, Object.fromEntries(fields), `(${sql})`, { ...values, ...parameters });
}

function lineQuery(choice: BillLineChoice, columns: string, tail: string) {
  const { ofBills, ofParties, parameters } = conditionsOf(choice);
  const lines = NAMES_ITEMS.test(columns + tail) ? LINES : LINES_WITHOUT_ITEMS;
  return { sql: `SELECT ${columns} FROM (${lines}) WHERE ${ofBills} ${ofParties} ${tail}`, parameters };
}

function conditionsOf({ types, period, paymentMode, isRegistered }: BillLineChoice) {
  const [type = '', ...otherTypes] = types;
  const conditions = [
    // For one type alone the index gives the bills by date, and nothing has to be sorted.
    otherTypes.length ? 'invoice_type IN (SELECT value FROM json_each(@types))' : 'invoice_type = @types',
    period && 'date BETWEEN @start AND @end',
    paymentMode && 'payment_mode = @paymentMode',
  ];
  return {
    ofBills: conditions.filter(Boolean).join(' AND '),
    ofParties: isRegistered === undefined ? '' : `AND ${registeredParty('party_gstin', isRegistered)}`,
    parameters: {
      ...period,
      ...(paymentMode && { paymentMode }),
      types: otherTypes.length ? JSON.stringify(types) : type,
    },
  };
}

interface TableColumns {
  /** SQL by the names that the columns get. */
  bills: Readonly<Record<string, string>>;
  lines: Readonly<Record<string, string>>;
  /** SQL on the lines that begins with AND; `values` are bound to its names. */
  condition?: string;
  values?: Record<string, string | number>;
  /** What the table has beside bills and lines, as JSON by its names. */
  more?: Readonly<Record<string, string>>;
}

/**
 * The item lines as a `BillTable` in JSON, by date, number and place on the bill. A year has 100,000: this is what the
 * database writes, a page reads and the memory holds several times as fast as a record for each line.
 */
export function billTable(
  database: BooksDatabase,
  choice: BillLineChoice,
  { bills, lines, condition = '', values = {}, more = {} }: TableColumns,
): JsonPart[] {
  const { ofBills, ofParties, parameters } = conditionsOf(choice);
  // Sorting the bills alone is enough: the index of their lines gives these by their places. With a limit, even one
  // that lets all pass, the database keeps the order.
  const sorted = `(SELECT * FROM invoice_master WHERE ${ofBills} ORDER BY date, series_number, entry LIMIT -1) bill`;
  const names = Object.values(lines).join() + condition;
  const lineSql = linesWith(NAMES_ITEMS.test(names) ? OF_ITEMS : WITHOUT_ITEMS, `${sorted} CROSS JOIN`);
  const billSql = `SELECT bill.id, ${OF_BILL} FROM ${sorted} ${OF_PARTY}`;
  const asked = { ...values, ...parameters };
  // Of one state of the books: a bill that is saved meanwhile would have lines alone.
  const read = database.transaction(() => [
    '{"bills":',
    ...writtenColumns(database, bills, `(${billSql}) WHERE 1 ${ofParties}`, asked),
    ',"lines":',
    ...writtenColumns(
      database,
      lines,
      `(${lineSql}) WHERE line_type = 'ITEM' ${ofParties} ${condition}`,
      asked,
    ),
    ...Object.entries(more).flatMap(([name, json]) => [`,"${name}":`, json]),
    '}',
  ]);
  return read();
}

interface ListedLines {
  /** The column with the day on which a document counts here. */
  day: 'date' | 'invoice_date';
  /** SQL by the names that the lists get. */
  fields: Readonly<Record<string, string>>;
  /** SQL on the lines that begins with AND; `values` are bound to its names. */
  condition?: string;
  values?: Record<string, string>;
}

/** The item lines of bills by their own date, or by another day, and by number: `ColumnsByDay` of them. */
export function linesByDay(
  database: BooksDatabase,
  period: Period,
  choice: Omit<BillLineChoice, 'period'>,
  { day, fields, condition = '', values = {} }: ListedLines,
): JsonPart[] {
  const { ofBills, ofParties, parameters } = conditionsOf(choice);
  const bills = `FROM invoice_master WHERE ${ofBills} AND ${day} BETWEEN @start AND @end`;
  const sorted = `(SELECT * ${bills} ORDER BY series, series_number, entry LIMIT -1) bill`;
  const names = Object.values(fields).join() + condition;
  const lines = linesWith(NAMES_ITEMS.test(names) ? OF_ITEMS : WITHOUT_ITEMS, `${sorted} CROSS JOIN`);
  return writtenDays(
    database,
    `SELECT DISTINCT ${day} ${bills} ORDER BY ${day}`,
    fields,
    `(${lines}) WHERE line_type = 'ITEM' ${ofParties} ${condition}`,
    { ...values, ...parameters, ...period },
  );
}
