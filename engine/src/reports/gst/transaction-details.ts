/*
 * Gives one kind of document in a period as bills and their lines, by handing column maps, a sort
 * order and bound values to `billTable`. The maps are keyed by the contract's fields, so a field
 * added there fails to compile until it has a column here.
 */
import type { GstTransactionDetails } from '@zarvo/native-contract/books/reports/gst/gst-transaction-details';
import type { BooksDatabase } from '@zarvo/service/database';
import { billTable } from '../../figures/bill-lines';
import {
  CHARGED,
  CHARGED_DISCOUNT,
  CHARGED_PRICE,
  DOCUMENT_DATE,
  DOCUMENT_NUMBER,
  GST_DATE,
} from '../../figures/gst-lines';
import type { JsonPart } from '../../figures/written-json';
import { type Period, yearBounds } from '../../figures/year-bounds';
import { type SaleBillChoice, saleBills } from '../lines/json-lines';

interface DetailChoice extends SaleBillChoice {
  invoice_type: 'SIN' | 'PIN' | 'SR' | 'PR';
  category_id?: string | undefined;
}

/**
 * The values are SQL, either a column's name or an expression shared with the GST figures. The
 * document's date and the day it was posted under go out separately.
 */
const BILL: Record<keyof GstTransactionDetails['bills'], string> = {
  entry: 'entry',
  invoice_id: 'id',
  invoice_number: DOCUMENT_NUMBER,
  date: DOCUMENT_DATE,
  posting_date: 'date',
  gstin: 'party_gstin',
};

const LINE: Record<keyof GstTransactionDetails['lines'], string> = {
  entry: 'entry',
  line_id: 'id',
  product: 'name',
  category: 'category_name',
  units: 'units',
  price: CHARGED_PRICE,
  discount: CHARGED_DISCOUNT,
  taxable: CHARGED.charged_taxable,
  cgst: CHARGED.charged_cgst,
  sgst: CHARGED.charged_sgst,
  igst: CHARGED.charged_igst,
};

/** What `GST_DATE` comes to by the day on the paper: the index knows the columns alone. */
const DAYS: Record<DetailChoice['invoice_type'], string> = {
  SIN: 'invoice_date',
  PIN: GST_DATE,
  SR: 'date',
  PR: 'invoice_date',
};

/** `GstTransactionDetails` of the documents that are dated in the period, as the returns have it. */
export function transactionDetails(
  database: BooksDatabase,
  period: Period,
  { invoice_type, category_id, ...choice }: DetailChoice,
): JsonPart[] {
  return billTable(
    database,
    { types: [invoice_type], period, ...saleBills(choice) },
    {
      bills: BILL,
      lines: LINE,
      order: [DAYS[invoice_type], 'series', 'series_number', 'entry'],
      ...(category_id && { condition: 'AND item_category = @category' }),
      values: {
        purchaseDate: 'invoice',
        yearStart: yearBounds(database).start,
        ...(category_id && { category: category_id }),
      },
    },
  );
}
