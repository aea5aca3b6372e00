import type { GstTransactionLine } from '@zarvo/native-contract/books/reports/gst/gst-transaction-details';
import type { BooksDatabase } from '@zarvo/service/database';
import { linesByOwnDate } from '../../figures/bill-lines';
import type { JsonPart } from '../../figures/written-json';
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

const FIELDS: Record<keyof GstTransactionLine, string> = {
  line_id: 'id',
  invoice_id: 'invoice',
  invoice_number: 'invoice_number',
  date: 'invoice_date',
  posting_date: 'date',
  product: 'name',
  category: "coalesce((SELECT name FROM item_categories WHERE id = item_category), '')",
  gstin: 'party_gstin',
  quantity: 'units / 1000.0',
  price: 'excluded_unit_price',
  gross: `(taxable_amount + ${DISCOUNT}) / 100.0`,
  discount: `${DISCOUNT} / 100.0`,
  taxable: 'taxable_amount / 100.0',
  cgst: 'cgst_amount / 100.0',
  sgst: 'sgst_amount / 100.0',
  igst: 'igst_amount / 100.0',
};

/** Every line of goods of the documents that are dated in the period, whenever they came: `ColumnsByDay` of them. */
export function transactionDetails(
  database: BooksDatabase,
  period: Period,
  { invoice_type, category_id, payment_mode, registration }: DetailChoice,
): JsonPart[] {
  return linesByOwnDate(
    database,
    period,
    {
      types: [invoice_type],
      ...(payment_mode && { paymentMode: payment_mode }),
      ...(registration && { isRegistered: registration === 'registered' }),
    },
    {
      fields: FIELDS,
      ...(category_id && { condition: 'AND item_category = @category', values: { category: category_id } }),
    },
  );
}
