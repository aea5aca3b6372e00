import * as z from 'zod/mini';
import { endpoint } from '../../../endpoint';
import { flag, periodQuery } from '../report-query';
import { purchaseDateBasis, type ReturnDocumentType } from './gst-return-register';

/** Rupees; below zero where a document lowers its side. */
export interface TaxFigures {
  taxable: number;
  cgst: number;
  sgst: number;
  igst: number;
}

/** What the drill-down finds the bills of a row by. */
interface TaxKey {
  invoice_type: ReturnDocumentType;
  /** The account that the lines post to. */
  account_id: string;
  cgst_rate: number;
  sgst_rate: number;
  igst_rate: number;
}

export interface TaxSummaryRow extends TaxKey, TaxFigures {
  side: 'input' | 'output';
  trading_account: string;
}

export interface TaxBill extends TaxKey, TaxFigures {
  invoice_id: string;
  invoice_number: string;
  date: string;
  party: string;
  gstin: string;
  trading_account: string;
  /** How far the tax is from its rate; 0 where it is less than ten paise. */
  cgst_difference: number;
}

export interface TaxDifference extends TaxBill {
  expected_cgst: number;
}

export interface TaxMonth {
  /** YYYY-MM */
  month: string;
  input: TaxFigures;
  output: TaxFigures;
}

export interface GstTaxSummary {
  rows: TaxSummaryRow[];
  /** Empty when they are asked for to be left out. */
  details: TaxBill[];
  differences: TaxDifference[];
  months: TaxMonth[];
}

export const getGstTaxSummary = endpoint('GET', '/api/zarvo/reports/gst-tax-summary', {
  query: z.object({ ...periodQuery, purchase_date_basis: purchaseDateBasis, without_details: flag }),
}).answers<{ data: GstTaxSummary }>();
