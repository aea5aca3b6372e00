import * as z from 'zod/mini';
import { endpoint } from '../endpoint';
import { isRequestId } from '../identifier';

/** More photos than this are of more than one bill. */
export const MAX_BILL_PHOTOS = 6;

/** Six photos of 800,000 bytes in Base64, with room for some that couldn't be made that small. */
export const PHOTOS_BYTES = 16 * 1024 * 1024;

const billPhoto = z.object({ media_type: z.literal('image/jpeg'), data: z.string().check(z.minLength(1)) });
export type BillPhotoUpload = z.infer<typeof billPhoto>;

/** What the QR code of an e-invoice says of the bill, exactly as it was registered. */
const qrFacts = z.object({
  seller_gstin: z.string(),
  buyer_gstin: z.string(),
  number: z.string(),
  date: z.string(),
  total: z.number(),
  items: z.number(),
  main_hsn: z.string(),
  irn: z.string(),
});
export type QrFacts = z.infer<typeof qrFacts>;

export const billPhotos = z.object({
  images: z.array(billPhoto).check(z.minLength(1), z.maxLength(MAX_BILL_PHOTOS)),
  /** However often it is sent, one read goes by it, and is paid for once. */
  key: z.string().check(z.refine(isRequestId)),
  qr: z.optional(qrFacts),
});
export type BillPhotos = z.infer<typeof billPhotos>;

export interface PrintedDiscount {
  type: 'percent' | 'amount' | 'per_kg_l';
  value: number;
}

/** A line as the bill prints it; what can't be read for sure is 0 or empty, and `note` says so. */
export interface PrintedLine {
  description: string;
  product_code: string;
  hsn: string;
  note: string;
  /** Of one printed unit. */
  rate: number;
  /** Before discounts. */
  gross: number;
  rate_includes_tax: boolean;
  discounts: PrintedDiscount[];
  /** Null where the bill doesn't say which of its rates is the line's. */
  gst_rate: number | null;
  taxable: number;
  printed_quantity: number;
  /** Goods that come with them and aren't paid for, in the same unit. */
  printed_free: number;
  /** As printed; "L/KG" counts liquids in litres and powders in kilograms. */
  printed_unit: string;
  /** It may count the packs as well: only a part of it was read, or it may be that of the pack's size. */
  unit_unclear?: boolean;
  printed_pack: string;
  printed_rate: number;
  batch: string;
  /** How the batch may be printed as well, where signs such as O and 0 can't be told apart: books may know it. */
  other_batch: string;
  /** YYYY-MM-DD or YYYY-MM. */
  mfg_date: string;
  expiry_date: string;
}

export interface PrintedCharge {
  label: string;
  kind: 'ADD' | 'ADDG' | 'LESS';
  amount: number;
  /** What a discount is taken off before its GST is counted has this rate, too, as an average; 0 after the taxes. */
  gst_rate: number;
  note: string;
}

export interface RetakeItem {
  /** From 1; 0 when no photo shows `part`. */
  photo: number;
  /** What is wrong with the photo; with 0, what to do where another photo would be no better. */
  problem: string;
  part: string;
}

export interface PrintedBill<Line = PrintedLine, Charge = PrintedCharge> {
  supplier_gstin: string;
  supplier_name: string;
  supplier_place: string;
  supplier_phone: string;
  supplier_address: string;
  supplier_pincode: string;
  invoice_number: string;
  /** YYYY-MM-DD. */
  invoice_date: string;
  buyer_gstin: string;
  lines: Line[];
  charges: Charge[];
  totals: { taxable: number; cgst: number; sgst: number; igst: number; net: number };
  round_off: number;
  /** What is wrong with the bill as a whole, as sentences for the user: its sums, or why no photo shows its total. */
  checks: string[];
  /** What the paper calls itself where that is no bill, such as "CREDIT NOTE"; the first of the checks says so. */
  other_paper?: string;
  /** How many tries it took to have the sums agree. */
  submissions: number;
  /** With any, the photos are not good enough, and the read costs nothing. */
  retake: RetakeItem[];
  notes: string;
}

/** Reads the photos of one bill. The service forgets them once it has answered, and knows nothing of the books. */
export const readBillPhotos = endpoint('POST', '/api/control/stores/:store/bill-reads', {
  body: billPhotos,
  maxBodyBytes: PHOTOS_BYTES,
}).answers<{ id: string; result: PrintedBill }>();
