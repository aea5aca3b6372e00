import * as z from 'zod/mini';
import { endpoint } from '../../endpoint';
import type { ColumnsByDay } from '../columns';
import type { BillType, PaymentMode } from '../document-fields';
import type { NoteDocumentType } from '../notes/notes';

/** Whether the government's portal has the document. */
export type PortalStatus = 'active' | 'cancelled' | '';

/** Amounts of a document, or of its lines at one rate of GST. */
export interface RegisterRate {
  rate: number;
  gross: number;
  discount: number;
  taxable: number;
  cgst: number;
  sgst: number;
  igst: number;
}

/** One bill, note, other purchase or other sale. */
export interface DocumentRegisterRow {
  id: string;
  number: string;
  series_number: number;
  /** The shop's own number of a document that bears the party's; else empty. */
  book_reference: string;
  date: string;
  /** The day a received document came; empty for others. */
  received: string;
  invoice_type: BillType | NoteDocumentType;
  party: string;
  place: string;
  gstin: string;
  phone: string;
  book: string;
  mode: PaymentMode;
  /** Names of the item categories on the document. */
  categories: string[];
  irn_status: PortalStatus;
  ewb_status: PortalStatus;
  /** As the returns have them: a supplier without a GSTIN charged no tax. */
  taxable: number;
  cgst: number;
  sgst: number;
  igst: number;
  other_additions: number;
  other_deductions: number;
  net: number;
}

export interface RatedDocumentRow extends DocumentRegisterRow {
  rates: RegisterRate[];
}

/** A document as it was before a change, under the id of that kept version. */
export interface ChangedDocumentRow extends DocumentRegisterRow {
  /** YYYY-MM-DD HH:MM:SS on the clock of the main device. */
  changed_at: string;
  /** Modified, deleted, or its e-invoice cancelled. */
  status: 'M' | 'D' | 'C';
}

const registerQuery = z.object({
  start_date: z.iso.date(),
  end_date: z.iso.date(),
  /** Document types joined by commas; empty for all. */
  types: z._default(z.string(), ''),
  changed: z._default(z.string(), ''),
});

/** By the day on which the books take a document; with `changed`, by the day of the change. */
export const readDocumentRegister = endpoint('GET', '/api/zarvo/document-register', {
  query: registerQuery,
}).answers<{ data: ColumnsByDay<DocumentRegisterRow | ChangedDocumentRow> }>();

/** The same documents with their rates of GST, which few lists need. */
export const readRatedDocuments = endpoint('GET', '/api/zarvo/document-register/rates', {
  query: z.omit(registerQuery, { changed: true }),
}).answers<{ data: ColumnsByDay<RatedDocumentRow> }>();
