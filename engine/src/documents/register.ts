import type { DocumentRegisterRow } from '@zarvo/native-contract/books/documents/document-register';
import { type BooksDatabase, value } from '@zarvo/service/database';
import { CHARGED, CHARGED_DISCOUNT, IS_CHARGED } from '../figures/gst-lines';
import { CATEGORY_NAME, WITH_CATEGORIES } from '../figures/line-categories';
import { type JsonPart, writtenColumns, writtenDays } from '../figures/written-json';
import type { Period } from '../figures/year-bounds';
import type { InvoiceType } from '../schema/invoice-type';
import { EWB_STATUS, IRN_STATUS } from './portal-status';

/** The lines of a document at each rate of GST that it was charged. */
const RATES = `
  (SELECT json_group_array(json_object('rate', rate, 'gross', (taxable + discount) / 100.0,
     'discount', discount / 100.0, 'taxable', taxable / 100.0,
     'cgst', cgst / 100.0, 'sgst', sgst / 100.0, 'igst', igst / 100.0))
   FROM (SELECT ${CHARGED.charged_rate} AS rate, sum(${CHARGED_DISCOUNT}) AS discount,
       sum(${CHARGED.charged_taxable}) AS taxable, sum(${CHARGED.charged_cgst}) AS cgst,
       sum(${CHARGED.charged_sgst}) AS sgst, sum(${CHARGED.charged_igst}) AS igst
     FROM (SELECT line.*, bill.invoice_type, bill.party_has_gstin FROM invoice_items line
       WHERE line.invoice = bill.id AND line_type IN ('ITEM', 'ADDG')) GROUP BY rate))`;

/** Tax that nobody charged was only worked out of the price, and is part of it. */
const UNCHARGED = 'iif(bill.is_charged, 0, bill.cgst_amount + bill.sgst_amount + bill.igst_amount)';
const ifCharged = (tax: string) => `iif(bill.is_charged, bill.${tax}_amount, 0) / 100.0`;
const BILLS = `SELECT *, ${IS_CHARGED} AS is_charged FROM invoice_master`;

/** An item's present category counts; the recorded one only on lines without an item. */
const CATEGORIES = `
  (SELECT json_group_array(DISTINCT category.name)
   FROM invoice_items line
   LEFT JOIN stock item ON item.id = line.product_id
   LEFT JOIN stock_groups product ON product.id = item."group"
   JOIN item_categories category ON category.id = coalesce(product.category, line.category_id)
   WHERE line.invoice = bill.id)`;

/** The same for many documents; for one alone it takes longer. */
const LISTED_CATEGORIES = `
  (SELECT json_group_array(DISTINCT name)
   FROM (SELECT ${CATEGORY_NAME} AS name FROM invoice_items line ${WITH_CATEGORIES} WHERE line.invoice = bill.id)
   WHERE name <> '')`;

const FIELDS: Record<keyof DocumentRegisterRow, string> = {
  id: 'bill.id',
  number: 'bill.invoice_number',
  series_number: 'bill.series_number',
  book_reference:
    "iif(bill.invoice_number = bill.series || bill.series_number, '', bill.series || bill.series_number)",
  date: 'bill.invoice_date',
  received: 'bill.posting_date',
  invoice_type: 'bill.invoice_type',
  party: 'party.name',
  place: 'party.place',
  gstin: 'party.gstin',
  phone: 'party.phone',
  book: 'type.description',
  mode: 'bill.payment_mode',
  categories: CATEGORIES,
  irn_status: IRN_STATUS,
  ewb_status: EWB_STATUS,
  taxable: `(bill.taxable_amount + ${UNCHARGED}) / 100.0`,
  cgst: ifCharged('cgst'),
  sgst: ifCharged('sgst'),
  igst: ifCharged('igst'),
  other_additions: 'bill.other_additions / 100.0',
  other_deductions: 'bill.other_deductions / 100.0',
  net: 'bill.net_amount / 100.0',
};

/** Pages of an earlier version ask for these of a document that has no rates. Then there is nothing to discount. */
const WITHOUT_RATES = { gross: '0', discount: '0' };

const WITH_ALL = `
  CROSS JOIN invoice_party_details party ON party.id = bill.party
  CROSS JOIN document_series series ON series.id = bill.document_series
  CROSS JOIN transaction_types type ON type.id = series.transaction_type
  LEFT JOIN irn_details irn ON irn.invoice = bill.id`;

const OF_PERIOD = `
  WHERE invoice_type IN (SELECT value FROM json_each(@types)) AND date BETWEEN @start AND @end`;

interface RegisterChoice {
  period: Period;
  types: readonly InvoiceType[];
  withRates?: boolean;
}

/** The documents that the books take in the period, by day and number: `ColumnsByDay` of them. */
export function documentRegister(
  database: BooksDatabase,
  { period, types, withRates = false }: RegisterChoice,
): JsonPart[] {
  return writtenDays(
    database,
    'bill.date',
    { ...FIELDS, categories: LISTED_CATEGORIES, ...(withRates && { ...WITHOUT_RATES, rates: RATES }) },
    // With a limit, even one that lets all pass, the database keeps the order.
    `(${BILLS} ${OF_PERIOD} ORDER BY date, series_number, entry LIMIT -1) bill ${WITH_ALL}`,
    { ...period, types: JSON.stringify(types) },
  );
}

export function registerRow(database: BooksDatabase, id: string): string {
  const record = Object.entries(FIELDS).map(([name, sql]) => `'${name}', ${sql}`);
  return String(
    value(database, `SELECT json_object(${record}) FROM (${BILLS}) bill ${WITH_ALL} WHERE bill.id = ?`, id),
  );
}

/** Documents as they were before each change made in the period: `ColumnsByDay` of `ChangedDocumentRow`s. */
export function changedDocuments(database: BooksDatabase, { period, types }: RegisterChoice): JsonPart[] {
  // What an earlier version kept may lack a field.
  const kept = Object.keys(FIELDS).map(name => [name, `coalesce(register -> '$.${name}', '""')`]);
  return [
    '[',
    ...writtenColumns(
      database,
      { ...Object.fromEntries(kept), id: 'id', status: 'status', changed_at: 'changed_at' },
      `(SELECT * FROM altered_invoices
        WHERE changed_at >= @start AND changed_at < @end || '~'
          AND register ->> 'invoice_type' IN (SELECT value FROM json_each(@types))
        ORDER BY changed_at, id LIMIT -1)`,
      { ...period, types: JSON.stringify(types) },
    ),
    ']',
  ];
}
