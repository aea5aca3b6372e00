import type { GstTransactionLine } from '@zarvo/native-contract/books/reports/gst/gst-transaction-details';
import type { BooksDatabase } from '@zarvo/service/database';
import { billLines } from '../../figures/bill-lines';
import type { Period } from '../../figures/year-bounds';

interface DetailChoice {
  invoice_type: 'SIN' | 'PIN' | 'SR' | 'PR';
  category_id?: string | undefined;
  payment_mode?: 'cash' | 'credit' | undefined;
  registration?: 'registered' | 'unregistered' | undefined;
}

/** A discount off the total with GST took its share of the tax as well. */
const DISCOUNT = `
  iif(discount_tax_basis = 'inclusive', round(discount_amount * 100.0 / (100 + tax_rate)), discount_amount)`;

const COLUMNS = `
  id AS line_id, invoice AS invoice_id, invoice_number, invoice_date AS date, date AS posting_date, name AS product,
  coalesce((SELECT name FROM item_categories WHERE id = item_category), '') AS category, party_gstin AS gstin,
  units / 1000.0 AS quantity, excluded_unit_price AS price, (taxable_amount + ${DISCOUNT}) / 100.0 AS gross,
  ${DISCOUNT} / 100.0 AS discount, taxable_amount / 100.0 AS taxable, cgst_amount / 100.0 AS cgst,
  sgst_amount / 100.0 AS sgst, igst_amount / 100.0 AS igst`;

/** Every line of goods of the documents that are dated in the period, whenever they came. */
export function transactionDetails(
  database: BooksDatabase,
  period: Period,
  { invoice_type, category_id, payment_mode, registration }: DetailChoice,
): GstTransactionLine[] {
  return billLines(
    database,
    {
      types: [invoice_type],
      ...(payment_mode && { paymentMode: payment_mode }),
      ...(registration && { isRegistered: registration === 'registered' }),
    },
    COLUMNS,
    `AND line_type = 'ITEM' AND invoice_date BETWEEN @start AND @end ${category_id ? 'AND item_category = @category' : ''}
     ORDER BY invoice_date, series, series_number, entry, position`,
    { ...period, ...(category_id && { category: category_id }) },
  );
}
