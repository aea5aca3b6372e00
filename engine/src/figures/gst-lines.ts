import { type BooksDatabase, rows } from '@zarvo/service/database';
import { INVOICE_TYPES } from '../schema/document-tables';
import { hasOutputTax, type InvoiceType, partyIsDebited } from '../schema/invoice-type';
import { LINES } from './bill-lines';
import { type Period, yearBounds } from './year-bounds';

export interface GstLineChoice {
  period: Period;
  /** Tax that the shop owes, or that it was charged; both when it is left out. */
  direction?: 'output' | 'input';
  /** Suppliers' bills and notes count on the day they came, or on their own. */
  purchaseDate: 'posting' | 'invoice';
}

/** The day on which a document of `invoice_master` counts in the returns. */
export const GST_DATE = `
  CASE
    WHEN invoice_type IN ('PIN', 'OPN', 'CNR', 'DNR') AND @purchaseDate = 'posting' THEN date
    -- No return, of either year, would ever hold a paper that was dated before this year and came in it.
    WHEN invoice_date < @yearStart THEN date
    ELSE invoice_date
  END`;

/** Customers may number their papers alike; the shop's own number tells them apart. */
export const DOCUMENT_NUMBER = "iif(invoice_type = 'SR', series || series_number, invoice_number)";

/**
 * Every line with GST, or at its rate 0, as the returns see it, beside all that `billLines` tells of it. What lowers a
 * direction's tax has the sign -1: `sum(sign * taxable_amount)` is a return's figure.
 */
const GST_LINES = `
  SELECT *,
    iif(invoice_type IN (${typeList(hasOutputTax)}), 'output', 'input') AS direction,
    iif(invoice_type IN (${typeList(type => hasOutputTax(type) === partyIsDebited(type))}), 1, -1) AS sign,
    ${GST_DATE} AS gst_date,
    ${DOCUMENT_NUMBER} AS document_number,
    -- A code that was missing on the bill is mended in the product.
    iif(hsn = '', present_hsn, hsn) AS hsn_code,
    iif(invoice_type IN (${typeList(hasOutputTax)}) AND party_state <> '', party_state,
      (SELECT value FROM company_info WHERE key = 'state_code')) AS place_of_supply,
    -- A supplier without a GSTIN charges no tax: what stands on his bill was only worked out of the price.
    invoice_type NOT IN ('PIN', 'PR') OR party_has_gstin AS is_charged
  FROM (${LINES}) WHERE line_type IN ('ITEM', 'ADDG')`;

/**
 * Asks for columns of these lines, as `billLines` does: `gstLines(database, choice, 'tax_rate, sum(sign *
 * taxable_amount) AS taxable', 'GROUP BY tax_rate')`. The texts are SQL and come from code alone.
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
  { period, direction, purchaseDate }: GstLineChoice,
  columns: string,
  tail: string,
): { sql: string; parameters: Record<string, string> } {
  const isAsked = direction ? 'AND direction = @direction' : '';
  // "unlikely" makes the database find the documents first: the lines of a month are few among those of a year.
  return {
    sql: `SELECT ${columns} FROM (${GST_LINES}) WHERE unlikely(gst_date BETWEEN @start AND @end) ${isAsked} ${tail}`,
    parameters: {
      ...period,
      ...(direction && { direction }),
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
