import { type BooksDatabase, rows } from '@zarvo/service/database';
import { INVOICE_TYPES } from '../schema/document-tables';
import { hasOutputTax, type InvoiceType, partyIsDebited } from '../schema/invoice-type';
import { linesFor } from './bill-lines';
import { type Period, yearBounds } from './year-bounds';

export interface GstLineChoice {
  period: Period;
  /** Tax that the shop owes, or that it was charged; both when it is left out. */
  direction?: 'output' | 'input';
  /** Suppliers' bills and notes count on the day they came, or on their own. */
  purchaseDate: 'posting' | 'invoice';
  /** Ids of documents that are left out. */
  without?: readonly string[];
  /** Ids of the only documents that are asked for. */
  only?: readonly string[];
}

/** The day on which a document of `invoice_master` counts in the returns. */
export const GST_DATE = `
  CASE
    WHEN invoice_type = 'SR' THEN date
    WHEN invoice_type IN ('PIN', 'OPN', 'CNR', 'DNR') AND @purchaseDate = 'posting' THEN date
    -- No return, of either year, would ever hold a paper that was dated before this year and came in it.
    WHEN invoice_date < @yearStart THEN date
    ELSE invoice_date
  END`;

/**
 * Goods that come back are a credit note of the shop's own, with its number and the day on which they came: the
 * customer's paper may be of a month that is filed already, and customers may number theirs alike.
 */
export const DOCUMENT_NUMBER = "iif(invoice_type = 'SR', series || series_number, invoice_number)";
export const DOCUMENT_DATE = "iif(invoice_type = 'SR', date, invoice_date)";

/**
 * A supplier without a GSTIN charges no tax: what stands on his bill was only worked out of the price. Its whole price
 * stands at the rate 0, as the books post it.
 */
export const IS_CHARGED = "(invoice_type NOT IN ('PIN', 'PR') OR party_has_gstin)";
const ifCharged = (column: string) => `iif(${IS_CHARGED}, ${column}, 0)`;

/** What a unit was billed at before the tax that was charged. */
export const CHARGED_PRICE = `iif(${IS_CHARGED}, excluded_unit_price, included_unit_price)`;

/** What a line of `billLines` was charged with, by the names that `gstLines` gives to it. */
export const CHARGED = {
  charged_taxable: `iif(${IS_CHARGED}, taxable_amount, net_amount)`,
  charged_rate: ifCharged('tax_rate'),
  charged_cgst: ifCharged('cgst_amount'),
  charged_sgst: ifCharged('sgst_amount'),
  charged_igst: ifCharged('igst_amount'),
  charged_cgst_rate: ifCharged('cgst_rate'),
  charged_sgst_rate: ifCharged('sgst_rate'),
  charged_igst_rate: ifCharged('igst_rate'),
};

const WITHOUT_DISCOUNT = '(net_amount + discount_amount)';
const taxWithin = (rate: string) =>
  `round(${WITHOUT_DISCOUNT} * ${rate} / (100.0 + cgst_rate + sgst_rate + igst_rate))`;

/** As `discountBeforeGst` of the bills has it. For sales and their returns alone, which are charged with GST always. */
export const SOLD_GROSS = `
  iif(discount_amount <> 0 AND discount_tax_basis = 'inclusive',
    ${WITHOUT_DISCOUNT} - ${['cgst_rate', 'sgst_rate', 'igst_rate'].map(taxWithin).join(' - ')},
    taxable_amount + discount_amount)`;

/**
 * A line before its discount: that is off the total with GST or off the price before it, and what a line was charged is
 * one of these.
 */
export const CHARGED_GROSS = `
  iif(${IS_CHARGED}, ${SOLD_GROSS}, net_amount +
    iif(discount_tax_basis = 'inclusive', discount_amount, round(discount_amount * (100 + tax_rate) / 100.0)))`;
export const CHARGED_DISCOUNT = `iif(discount_amount = 0, 0, ${CHARGED_GROSS} - ${CHARGED.charged_taxable})`;

/** As `isHsnCode` has it. */
const isFiled = (code: string) => `(length(${code}) IN (4, 6, 8) AND ${code} NOT GLOB '*[^0-9]*')`;

/** A line's code; one that is missing on the bill, or can't be filed, is mended in the product or the charge. */
export const HSN_CODE = `iif(${isFiled('hsn')}, hsn, iif(${isFiled('present_hsn')}, present_hsn, ''))`;

/** By their names, what a line has only where a query names it: it is looked up for each. */
const LOOKED_UP = {
  hsn_code: HSN_CODE,
  place_of_supply: `
    iif(invoice_type IN (${typeList(hasOutputTax)}) AND party_state <> '', party_state,
      (SELECT value FROM company_info WHERE key = 'state_code'))`,
};

/**
 * Every line with GST, or at its rate 0, as the returns see it, beside all that `linesFor` tells of it. What lowers a
 * direction's tax has the sign -1: `sum(sign * charged_taxable)` is a return's figure.
 */
function gstLinesFor(query: string): string {
  const lookedUp = Object.entries(LOOKED_UP).filter(([name]) => query.includes(name));
  const columns = lookedUp.map(([name, sql]) => `, ${sql} AS ${name}`).join('');
  return `
  SELECT *,
    iif(invoice_type IN (${typeList(hasOutputTax)}), 'output', 'input') AS direction,
    iif(invoice_type IN (${typeList(type => hasOutputTax(type) === partyIsDebited(type))}), 1, -1) AS sign,
    ${GST_DATE} AS gst_date,
    ${DOCUMENT_NUMBER} AS document_number,
    ${DOCUMENT_DATE} AS document_date,
    ${Object.entries(CHARGED).map(([name, sql]) => `${sql} AS ${name}`)}${columns}
  FROM (${linesFor(query + columns)}) WHERE line_type IN ('ITEM', 'ADDG')`;
}

/**
 * Asks for columns of these lines, as `billLines` does: `gstLines(database, choice, 'charged_rate, sum(sign *
 * charged_taxable) AS taxable', 'GROUP BY charged_rate')`. The texts are SQL and come from code alone.
 */
export function gstLines<Row>(
  database: BooksDatabase,
  choice: GstLineChoice,
  columns: string,
  tail = '',
  values: Record<string, string | number> = {},
): Row[] {
  const { sql, parameters } = gstLineQuery(database, choice, columns, tail);
  return rows<Row>(database, sql, { ...values, ...parameters });
}

/** The query of `gstLines`, for a larger one around it. */
export function gstLineQuery(
  database: BooksDatabase,
  { period, direction, purchaseDate, without = [], only }: GstLineChoice,
  columns: string,
  tail: string,
): { sql: string; parameters: Record<string, string> } {
  const isAsked = [
    direction && 'AND direction = @direction',
    without.length && 'AND invoice NOT IN (SELECT value FROM json_each(@without))',
    only && 'AND invoice IN (SELECT value FROM json_each(@only))',
  ];
  // "unlikely" makes the database find the documents first: the lines of a month are few among those of a year.
  return {
    sql: `SELECT ${columns} FROM (${gstLinesFor(columns + tail)}) WHERE unlikely(gst_date BETWEEN @start AND @end) ${isAsked.filter(Boolean).join(' ')} ${tail}`,
    parameters: {
      ...period,
      ...(direction && { direction }),
      ...(without.length && { without: JSON.stringify(without) }),
      ...(only && { only: JSON.stringify(only) }),
      purchaseDate,
      yearStart: yearBounds(database).start,
    },
  };
}

function typeList(isWanted: (type: InvoiceType) => boolean): string {
  return INVOICE_TYPES.filter(isWanted)
    .map(type => `'${type}'`)
    .join(', ');
}
