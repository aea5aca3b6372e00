import * as z from 'zod/mini';
import { endpoint } from '../../../endpoint';
import type { BillType } from '../../document-fields';
import type { NoteDocumentType } from '../../notes/notes';
import { flag, periodQuery } from '../report-query';

/** Suppliers' papers count by the day on which they came, or by their own date. */
export const purchaseDateBasis = z._default(z.enum(['posting', 'invoice']), 'posting');

export type ReturnDocumentType = BillType | NoteDocumentType;

/** Where a line of GSTR-1 or GSTR-2 counts; each counts in one of them. */
export type ReturnSection = 'b2b' | 'b2cl' | 'b2cs' | 'cdnr' | 'cdnur' | 'exempt';

interface ReturnDocument {
  invoice_id: string;
  gstin: string;
  party: string;
  /** The supplier's own number, or the shop's. */
  invoice_number: string;
  date: string;
  /** The day on which the books took it. */
  posting_date: string;
  place_of_supply_name: string;
  rate: number;
  taxable: number;
}

/** A bill of a party with a GSTIN, and one of its rates. */
export interface RegisteredBill extends ReturnDocument {
  invoice_value: number;
}

/** A note or return of a party with a GSTIN, and one of its rates; below zero where it lowers the return. */
export interface RegisteredNote extends ReturnDocument {
  note_type: 'C' | 'D';
  value: number;
  /** The bill that it corrects. */
  reference_number: string;
  reference_date: string;
}

/** Any document, and one of its rates. */
export interface ReturnDetail extends RegisteredBill {
  section: ReturnSection;
  invoice_type: ReturnDocumentType;
  city: string;
}

interface Taxes {
  cgst: number;
  sgst: number;
  igst: number;
}

export interface HsnRow extends Taxes {
  hsn: string;
  description: string;
  uqc: string;
  quantity: number;
  value: number;
  rate: number;
  taxable: number;
}

export interface ReturnLine extends Taxes {
  invoice_id: string;
  invoice_type: ReturnDocumentType;
  gstin: string;
  line_type: 'ITEM' | 'ADDG';
  date: string;
  invoice_number: string;
  party: string;
  city: string;
  taxable: number;
  cgst_rate: number;
  sgst_rate: number;
  igst_rate: number;
  value: number;
}

export interface GstReturnRegister {
  b2b_export: RegisteredBill[];
  details: ReturnDetail[];
  b2cs: { place_of_supply: string; place_of_supply_name: string; rate: number; taxable: number }[];
  /** The description has two parts, such as "Intra-State · Registered". */
  exempt: { description: string; taxable: number }[];
  hsn: HsnRow[];
  cdnr_export: RegisteredNote[];
  /** Lines that have no HSN code, neither on the bill nor in the item's or charge's record. */
  missing_hsn: {
    invoice_id: string;
    product_id: string;
    product: string;
    invoice_number: string;
    date: string;
  }[];
  parties: {
    account_id: string;
    invoice_type: ReturnDocumentType;
    gstin: string;
    party: string;
    invoice_count: number;
    taxable: number;
  }[];
  summary: { section: ReturnSection; invoice_count: number; value: number; taxable: number }[];
}

const returnQuery = z.object({
  ...periodQuery,
  return_type: z.enum(['gstr1', 'gstr2']),
  purchase_date_basis: purchaseDateBasis,
  order_by: z._default(z.enum(['date', 'gstin']), 'date'),
});
export type AskedReturn = z.infer<typeof returnQuery>;

export const getGstReturnRegister = endpoint('GET', '/api/zarvo/reports/gst-return-register', {
  query: z.extend(returnQuery, {
    exclude_irn_generated_invoices: z.optional(z.literal('false')),
    hsn_grouping: z._default(z.enum(['description', 'hsn']), 'description'),
    /** Leaves lines at rate 0 to the exempt table alone. */
    exclude_exempt_b2b: flag,
    /** A bill's value without its charges that bear no GST. */
    exclude_other_charges: flag,
  }),
}).answers<{ data: GstReturnRegister }>();

/** All lines of the documents of a return, which one of its tables alone needs. */
export const getReturnLines = endpoint('GET', '/api/zarvo/reports/gst-return-register/lines', {
  query: returnQuery,
}).answers<{ data: { rows: ReturnLine[] } }>();
