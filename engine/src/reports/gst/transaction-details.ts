import type { GstTransactionLine } from '@zarvo/native-contract/books/reports/gst/gst-transaction-details';
import type { BooksDatabase } from '@zarvo/service/database';
import { linesByDay } from '../../figures/bill-lines';
import {
  CHARGED,
  CHARGED_DISCOUNT,
  CHARGED_GROSS,
  DOCUMENT_DATE,
  DOCUMENT_NUMBER,
  IS_CHARGED,
} from '../../figures/gst-lines';
import type { JsonPart } from '../../figures/written-json';
import type { Period } from '../../figures/year-bounds';

interface DetailChoice {
  invoice_type: 'SIN' | 'PIN' | 'SR' | 'PR';
  category_id?: string | undefined;
  payment_mode?: 'cash' | 'credit' | undefined;
  registration?: 'registered' | 'unregistered' | undefined;
}

const FIELDS: Record<keyof GstTransactionLine, string> = {
  line_id: 'id',
  invoice_id: 'invoice',
  invoice_number: DOCUMENT_NUMBER,
  date: DOCUMENT_DATE,
  posting_date: 'date',
  product: 'name',
  category: "coalesce((SELECT name FROM item_categories WHERE id = item_category), '')",
  gstin: 'party_gstin',
  quantity: 'units / 1000.0',
  price: `iif(${IS_CHARGED}, excluded_unit_price, included_unit_price)`,
  gross: `${CHARGED_GROSS} / 100.0`,
  discount: `${CHARGED_DISCOUNT} / 100.0`,
  taxable: `${CHARGED.charged_taxable} / 100.0`,
  cgst: `${CHARGED.charged_cgst} / 100.0`,
  sgst: `${CHARGED.charged_sgst} / 100.0`,
  igst: `${CHARGED.charged_igst} / 100.0`,
};

/** Every line of goods of the documents that are dated in the period, whenever they came: `ColumnsByDay` of them. */
export function transactionDetails(
  database: BooksDatabase,
  period: Period,
  { invoice_type, category_id, payment_mode, registration }: DetailChoice,
): JsonPart[] {
  return linesByDay(
    database,
    period,
    {
      types: [invoice_type],
      ...(payment_mode && { paymentMode: payment_mode }),
      ...(registration && { isRegistered: registration === 'registered' }),
    },
    {
      // What `DOCUMENT_DATE` comes to: the index knows the columns alone.
      day: invoice_type === 'SR' ? 'date' : 'invoice_date',
      fields: FIELDS,
      ...(category_id && { condition: 'AND item_category = @category', values: { category: category_id } }),
    },
  );
}
