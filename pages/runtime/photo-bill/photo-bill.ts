import type {
  BillReadHeader,
  BillReadRecord,
  EinvoiceQr,
  ReadChargeEntry,
  ReadLineEntry,
} from '@zarvo/bill-model/bill-read/read-entries';
import type { BillReadAnswer } from '@zarvo/native-contract/books/bill-reads/bill-reads';
import type { BillParty, PaymentMode } from '@zarvo/native-contract/books/document-fields';

/** A photo of the bill, ready to be sent. */
export interface BillPhoto {
  id: string;
  /** The picture as the user gave it: each turn is made from the whole of it. */
  source: Blob;
  /** Quarter turns clockwise, 0 to 3. */
  turns: number;
  blob: Blob;
  width: number;
  height: number;
  /** An address that shows `blob` while the page lives. */
  url: string;
}

export interface PhotoBillFields {
  transaction_type: string;
  document_series: string;
  invoice_number: string;
  invoice_date: string;
  /** The day the goods were received. */
  posting_date: string;
  due_date: string;
  payment_mode: Extract<PaymentMode, 'credit' | 'cash'>;
}

export interface BillReadRun {
  /** The id of one read, however often it is asked for. */
  key: string;
  /** Which photos were sent, and how they were turned. */
  photos: string;
  since: number;
}

export interface BillReadFailure {
  /** The id for reading the same photos again. */
  key: string;
  photos: string;
  message: string;
}

/** The purchase bill that is being made from photos: one for each year of each company. */
export interface PhotoBillState {
  photos: readonly BillPhoto[];
  qr: EinvoiceQr | null;
  scanning: boolean;
  header: BillReadHeader | null;
  party: BillParty | null;
  fields: PhotoBillFields | null;
  read: BillReadAnswer | null;
  lines: readonly ReadLineEntry[];
  charges: readonly ReadChargeEntry[];
  record: BillReadRecord | null;
  draft: { id: string; revision: number } | null;
  reading: BillReadRun | null;
  failed: BillReadFailure | null;
  /** The answer that came back and isn't made into lines yet. */
  answered: BillReadAnswer | null;
  /** A read has ended that the user hasn't looked at yet. */
  unseen: boolean;
}

export const emptyPhotoBill: PhotoBillState = {
  photos: [],
  qr: null,
  scanning: false,
  header: null,
  party: null,
  fields: null,
  read: null,
  lines: [],
  charges: [],
  record: null,
  draft: null,
  reading: null,
  failed: null,
  answered: null,
  unseen: false,
};
