import * as z from 'zod/mini';
import {
  billPhotos,
  PHOTOS_BYTES,
  type PrintedBill,
  type PrintedCharge,
  type PrintedLine,
} from '../../control/bill-reads';
import { endpoint, LIST_BYTES } from '../../endpoint';

/** A printed line with the item of the books that it is of. */
export interface ReadLine extends PrintedLine {
  /** Empty where the books have none like it. */
  item_id: string;
  /** Items that it may be of, the likeliest first. */
  alternatives: string[];
  confidence: 'high' | 'low';
  /** In packs of the matched item, as `rate` is. */
  units: number;
  cases: number;
}

export interface ReadCharge extends PrintedCharge {
  /** As the supplier's earlier bills have it; empty for none. */
  charge_id: string;
  /** An item that he billed it as, in place of a charge. */
  item_id: string;
}

export type BillReadResult = PrintedBill<ReadLine, ReadCharge>;

export interface BillReadAnswer {
  id: string;
  result: BillReadResult;
}

/** The code of a failure that is no answer: the bill may have been read, so the same key is asked again. */
export const CONTROL_UNREACHABLE = 'CONTROL_UNREACHABLE';

export const readBill = endpoint('POST', '/api/zarvo/bill-reads', {
  body: z.extend(billPhotos, { kind: z.literal('bill') }),
  maxBodyBytes: PHOTOS_BYTES,
}).answers<BillReadAnswer>();

const text = z.string();
const number = z.number();

const savedLine = z.object({
  /** Which line of the read it was, from 1; 0 for one that the user added. */
  read: number,
  item_id: text,
  item: text,
  hsn: text,
  units: number,
  rate: number,
  discount: number,
  taxable: number,
  gst: number,
  batch: text,
  mfg: text,
  exp: text,
});

const savedCharge = z.object({ read: number, item_id: text, item: text, amount: number, gst: number });

const billReadOutcome = z.object({
  /** Ids of the answers that the bill was made from. */
  reads: z.array(text),
  header: z.enum(['qr', 'photo']),
  supplier_gstin: text,
  /** As printed: it tells whose bill it is where no GSTIN does. */
  supplier_name: z._default(text, ''),
  invoice_number: text,
  lines: number,
  changes: z.array(z.object({ field: text, line: z.optional(number), read: text, saved: text })),
  /** What each printed line turned out to be: the books remember it for the supplier's next bill. */
  items: z.array(
    z.object({
      description: text,
      code: text,
      hsn: text,
      item_id: text,
      item: text,
      match: text,
      changed: z.boolean(),
      bought: z.boolean(),
    }),
  ),
  saved: z.object({
    supplier_gstin: text,
    invoice_number: text,
    invoice_date: text,
    lines: z.array(savedLine),
    charges: z.array(savedCharge),
    totals: z.object({ taxable: number, cgst: number, sgst: number, igst: number, net: number }),
  }),
});
export type BillReadOutcome = z.infer<typeof billReadOutcome>;

/** How the saved bill differs from what was read. */
export const reportBillRead = endpoint('POST', '/api/zarvo/bill-reads/outcome', {
  body: billReadOutcome,
  maxBodyBytes: LIST_BYTES,
}).answers<void>();
