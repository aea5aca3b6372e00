import type {
  BillReadAnswer,
  ReadCharge,
  ReadLine,
} from '@zarvo/native-contract/books/bill-reads/bill-reads';
import type { StockItem } from '@zarvo/native-contract/books/items/items';
import type { BillLine } from '../bill-line';

/** What an e-invoice's QR code says, as it was registered. */
export interface EinvoiceQr {
  sellerGstin: string;
  buyerGstin: string;
  number: string;
  type: string;
  /** YYYY-MM-DD or empty. */
  date: string;
  total: number;
  items: number;
  mainHsn: string;
  irn: string;
  irnDate: string;
}

interface HeaderAsRead {
  supplierGstin: string;
  invoiceNumber: string;
  invoiceDate: string;
  buyerGstin: string;
  read?: BillReadAnswer;
}

export type BillReadHeader = HeaderAsRead & ({ source: 'photo' } | { source: 'qr'; qr: EinvoiceQr });

/** `model`: taken without asking, since the books were sure of the item. */
export type ReadMatch = 'model' | 'none';

export interface ReadLineEntry {
  /** The line's number, from 1. */
  id: string;
  read: ReadLine;
  /** The item that was found first, then the others that it may be. */
  candidates: StockItem[];
  /** The item taken without asking, or empty. */
  found: string;
  match: ReadMatch;
  /** Null until an item is chosen. */
  line: BillLine | null;
  /** Left out by the user. */
  skipped: boolean;
}

export interface ReadChargeEntry {
  /** Counted on after the lines. */
  id: string;
  read: ReadCharge;
  line: BillLine | null;
  skipped: boolean;
  /** What a round off was set to, so that the bill comes to its printed total. */
  settled?: number;
}

export interface BillReadRecordLine {
  id: string;
  description: string;
  code: string;
  hsn: string;
  match: ReadMatch;
  charge: boolean;
  /** The item or charge, or empty. */
  product: string;
  /** Whether there was a bill line to take the figures from. */
  priced: boolean;
  units: number;
  rate: number;
  discount: number;
  gst: number;
  batch: string;
  mfg: string;
  exp: string;
  /** Of a charge. */
  amount: number;
}

/** What was read, before any change by the user. It goes with the bill and its draft until the bill is saved. */
export interface BillReadRecord {
  reads: string[];
  header: 'qr' | 'photo';
  supplier_gstin: string;
  /** Drafts of earlier versions don't tell it. */
  supplier_name?: string;
  invoice_number: string;
  invoice_date: string;
  /** The account chosen at that moment, or empty. */
  party: string;
  lines: BillReadRecordLine[];
  /** Items that the supplier sold before. */
  bought: string[];
}
