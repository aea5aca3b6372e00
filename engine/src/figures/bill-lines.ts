import { type BooksDatabase, rows } from '@zarvo/service/database';
import type { InvoiceType } from '../schema/invoice-type';
import type { Period } from './year-bounds';

const OF_ITEMS = {
  columns: `, item."group" AS item_group, item.packing AS item_packing,
    coalesce(product.category, line.category_id) AS item_category, product.company AS item_company,
    product.technical_name AS item_technical_name, coalesce(product.hsn, item.hsn, '') AS present_hsn,
    item.sale_price AS item_sale_price, item.purchase_price AS item_purchase_price`,
  joins: `
  LEFT JOIN stock item ON item.id = line.product_id
  LEFT JOIN stock_groups product ON product.id = item."group"`,
};

const linesWith = ({ columns, joins }: typeof OF_ITEMS) => `
  SELECT line.*, iif(line.line_type = 'ITEM' AND line.calculation_mode <> 'amount', line.quantity, 0) AS units,
    bill.invoice_type, bill.entry, bill.date, bill.invoice_date, bill.posting_date, bill.invoice_number,
    bill.series, bill.series_number, bill.document_series, bill.payment_mode, bill.trade_channel, bill.party_account,
    bill.net_amount AS bill_amount, bill.cgst_amount + bill.sgst_amount + bill.igst_amount AS bill_tax,
    bill.party AS party_details, party.name AS party_name, party.place AS party_place, party.gstin AS party_gstin,
    party.state_code AS party_state,
    (SELECT type.description FROM document_series book JOIN transaction_types type ON type.id = book.transaction_type
     WHERE book.id = bill.document_series) AS book_name${columns}
  FROM invoice_master bill
  JOIN invoice_items line ON line.invoice = bill.id
  LEFT JOIN invoice_party_details party ON party.id = bill.party${joins}`;

/**
 * Every line of every document with its bill and its party as billed, and with the item's present groupings, so that
 * all reports of one period agree. Money in paise; `units` in thousandths, and 0 where no goods moved. What a query
 * doesn't name costs it nothing.
 */
export const LINES = linesWith(OF_ITEMS);

/** A sum would look up the item of every line, whether it needs it or not. */
const LINES_WITHOUT_ITEMS = linesWith({ columns: '', joins: '' });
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
  const [type = '', ...otherTypes] = choice.types;
  const conditions = [
    // For one type alone the index gives the bills by date, and nothing has to be sorted.
    otherTypes.length ? 'invoice_type IN (SELECT value FROM json_each(@types))' : 'invoice_type = @types',
    choice.period && 'date BETWEEN @start AND @end',
    choice.paymentMode && 'payment_mode = @paymentMode',
    choice.isRegistered !== undefined && `party_gstin ${choice.isRegistered ? '<>' : '='} ''`,
  ].filter(Boolean);
  const lines = NAMES_ITEMS.test(columns + tail) ? LINES : LINES_WITHOUT_ITEMS;
  const sql = `SELECT ${columns} FROM (${lines}) WHERE ${conditions.join(' AND ')} ${tail}`;
  return rows<Row>(database, sql, {
    ...values,
    ...choice.period,
    ...(choice.paymentMode && { paymentMode: choice.paymentMode }),
    types: otherTypes.length ? JSON.stringify(choice.types) : type,
  });
}
