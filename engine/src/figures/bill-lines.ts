import { type BooksDatabase, rows } from '@zarvo/service/database';
import type { InvoiceType } from '../schema/invoice-type';
import { CATEGORY_NAME, WITH_CATEGORIES } from './line-categories';
import { registeredParty } from './registered';
import { SALE_PRICE } from './sale-price';
import { settledHsn } from './settled-hsn';
import { type JsonPart, writtenColumns } from './written-json';
import type { Period } from './year-bounds';

/** A note's line may tell its goods by nothing but the bill whose price it settles. */
const BY_NAMED_BILL = settledHsn({
  type: 'bill.invoice_type',
  account: 'bill.party_account',
  gstin: '(SELECT gstin FROM invoice_party_details WHERE id = bill.party)',
  name: '(SELECT name FROM invoice_party_details WHERE id = bill.party)',
  number: 'line.original_invoice_number',
  date: 'line.original_invoice_date',
  rate: 'line.tax_rate',
});

interface LookedUp {
  /** What a query names that needs these columns. */
  names: RegExp;
  columns: string;
  joins: string;
}

const OF_PARTY: LookedUp = {
  names: /\bparty_(name|place|gstin|state)\b/,
  columns: `, party.name AS party_name, party.place AS party_place, party.gstin AS party_gstin,
    party.state_code AS party_state`,
  joins: `
  LEFT JOIN invoice_party_details party ON party.id = bill.party`,
};

const OF_ITEMS: LookedUp = {
  names: /\bitem_(group|packing|category|company|technical_name|sale_price|purchase_price)\b/,
  columns: `, item."group" AS item_group, item.packing AS item_packing,
    coalesce(product.category, line.category_id) AS item_category, product.company AS item_company,
    product.technical_name AS item_technical_name,
    ${SALE_PRICE} AS item_sale_price, item.purchase_price AS item_purchase_price`,
  joins: `
  LEFT JOIN stock item ON item.id = line.product_id
  LEFT JOIN stock_groups product ON product.id = item."group"`,
};

/** Looked up only where it is read: nearly all lines have a code of their own. */
const OF_HSN: LookedUp = {
  names: /\bpresent_hsn\b/,
  columns: `, coalesce((
    SELECT coalesce(product.hsn, item.hsn) FROM stock item LEFT JOIN stock_groups product ON product.id = item."group"
    WHERE item.id = line.product_id), ${BY_NAMED_BILL}, '') AS present_hsn`,
  joins: '',
};

const OF_CATEGORY: LookedUp = {
  names: /\bcategory_name\b/,
  columns: `, ${CATEGORY_NAME} AS category_name`,
  joins: WITH_CATEGORIES,
};

const OF_BILL = `
  bill.invoice_type, bill.entry, bill.date, bill.invoice_date, bill.posting_date, bill.invoice_number,
  bill.series, bill.series_number, bill.document_series, bill.payment_mode, bill.trade_channel, bill.party_account,
  bill.net_amount AS bill_amount, bill.cgst_amount + bill.sgst_amount + bill.igst_amount AS bill_tax,
  bill.discount_amount AS bill_discount, bill.party AS party_details, bill.party_has_gstin,
  (SELECT type.description FROM document_series book JOIN transaction_types type ON type.id = book.transaction_type
   WHERE book.id = bill.document_series) AS book_name`;

/**
 * Every line of every document with its bill and its party as billed, and with the item's present groupings, so that
 * all reports of one period agree. Money in paise; `units` in thousandths, and 0 where no goods moved. `query` is the
 * SQL that is asked of the lines: they have the party and the item only where it names something of them, since a sum
 * would look up both for every line, whether it needs them or not.
 */
export function linesFor(query: string, bills = 'invoice_master bill JOIN'): string {
  const lookedUp = [OF_PARTY, OF_ITEMS, OF_HSN, OF_CATEGORY].filter(({ names }) => names.test(query));
  return `
  SELECT line.*, iif(line.line_type = 'ITEM' AND line.calculation_mode <> 'amount', line.quantity, 0) AS units,
    ${OF_BILL}${lookedUp.map(({ columns }) => columns).join('')}
  FROM ${bills} invoice_items line ON line.invoice = bill.id
  ${lookedUp.map(({ joins }) => joins).join('')}`;
}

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
  const asked = `${ofBills} ${ofParties} ${tail}`;
  return { sql: `SELECT ${columns} FROM (${linesFor(columns + asked)}) WHERE ${asked}`, parameters };
}

function conditionsOf({ types, period, paymentMode, isRegistered }: BillLineChoice, day = 'date') {
  const [type = '', ...otherTypes] = types;
  const conditions = [
    // For one type alone the index gives the bills by date, and nothing has to be sorted.
    otherTypes.length ? 'invoice_type IN (SELECT value FROM json_each(@types))' : 'invoice_type = @types',
    period && `${day} BETWEEN @start AND @end`,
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
  /** The order of the bills: first the day on which they count here, as SQL over `invoice_master`. */
  order?: readonly [day: string, ...more: string[]];
}

const AS_TAKEN = ['date', 'series_number', 'entry'] as const;

/**
 * The item lines as a `BillTable` in JSON, by place on the bill, and these by date and number unless another `order` is
 * asked for. A year has 100,000: this is what the database writes, a page reads and the memory holds several times as
 * fast as a record for each line.
 */
export function billTable(
  database: BooksDatabase,
  choice: BillLineChoice,
  { bills, lines, condition = '', values = {}, more = {}, order = AS_TAKEN }: TableColumns,
): JsonPart[] {
  const { ofBills, ofParties, parameters } = conditionsOf(choice, order[0]);
  // Sorting the bills alone is enough: the index of their lines gives these by their places. With a limit, even one
  // that lets all pass, the database keeps the order.
  const sorted = `(SELECT * FROM invoice_master WHERE ${ofBills} ORDER BY ${order} LIMIT -1) bill`;
  const lineSql = linesFor(Object.values(lines).join() + ofParties + condition, `${sorted} CROSS JOIN`);
  const billSql = `SELECT bill.id, ${OF_BILL}${OF_PARTY.columns} FROM ${sorted} ${OF_PARTY.joins}`;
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
