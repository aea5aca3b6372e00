import * as z from 'zod/mini';
import { endpoint, LIST_BYTES } from '../../endpoint';
import {
  billParty,
  calculationMode,
  conversionBasis,
  dateOrEmpty,
  decimals,
  goodsAllocation,
  lineType,
  paymentMode,
  taxBasis,
} from '../document-fields';
import { lineText, longText } from '../text-up-to';

// Documents in bill form that change a party's balance and the tax, not the stock. Their figures travel and
// are kept as sent, since a tax amount may be typed to match the party's paper.

/** Credit and debit notes, each issued and received. */
export const NOTE_TYPES = ['CNI', 'CNR', 'DNI', 'DNR'] as const;
export type NoteType = (typeof NOTE_TYPES)[number];

/** With the other purchase and the other sale. */
export const NOTE_DOCUMENT_TYPES = [...NOTE_TYPES, 'OPN', 'OSL'] as const;
export type NoteDocumentType = (typeof NOTE_DOCUMENT_TYPES)[number];

const noteLine = z.object({
  id: lineText,
  product_id: lineText,
  sku: lineText,
  name: lineText,
  description: longText,
  hsn: lineText,
  line_type: lineType,
  pieces_per_case: z.number(),
  batch_id: lineText,
  batch_number: lineText,
  manufactured: lineText,
  expiry: lineText,
  cases: z.number(),
  conversion_basis: conversionBasis,
  quantity_conversion_factor: z.number(),
  converted_unit: lineText,
  conversion_precision: decimals,
  calculation_mode: calculationMode,
  entered_amount: z.number(),
  amount_tax_basis: taxBasis,
  quantity: z.number(),
  price: z.number(),
  gross_amount: z.number(),
  discount_percent: z.number(),
  discount_amount: z.number(),
  taxable_amount: z.number(),
  tax_rate: z.number(),
  cgst_rate: z.number(),
  cgst_amount: z.number(),
  sgst_rate: z.number(),
  sgst_amount: z.number(),
  igst_rate: z.number(),
  igst_amount: z.number(),
  net_amount: z.number(),
  /** The bill that the line corrects. */
  original_invoice_number: lineText,
  original_invoice_date: dateOrEmpty,
  account: z.optional(lineText),
  cgst_account: z.optional(lineText),
  sgst_account: z.optional(lineText),
  igst_account: z.optional(lineText),
  goods_allocations: z.optional(z.array(goodsAllocation)),
  /** The bill line whose price difference this line credits. */
  rate_difference_source: z.optional(lineText),
});
export type NoteLine = z.infer<typeof noteLine>;

const noteFields = {
  invoice_number: lineText,
  document_series: lineText,
  trade_channel: z.optional(lineText),
  invoice_date: dateOrEmpty,
  /** The day a received document came; absent on issued ones. */
  posting_date: z.optional(dateOrEmpty),
  due_date: dateOrEmpty,
  delivery_date: dateOrEmpty,
  payment_mode: paymentMode,
  settlement_account: lineText,
  credit_account: lineText,
  debit_account: lineText,
  party: billParty,
  self_details_id: lineText,
  is_igst: z.boolean(),
  items: z.array(noteLine),
};
const noteDocument = z.object({ invoice_type: z.enum(NOTE_DOCUMENT_TYPES), ...noteFields });
export type NoteDocument = z.infer<typeof noteDocument>;

const gstNote = {
  body: z.object({ invoice_type: z.enum(NOTE_TYPES), ...noteFields }),
  maxBodyBytes: LIST_BYTES,
};
const otherPurchase = {
  body: z.object({ invoice_type: z.literal('OPN'), ...noteFields }),
  maxBodyBytes: LIST_BYTES,
};
const otherSale = {
  body: z.object({ invoice_type: z.literal('OSL'), ...noteFields }),
  maxBodyBytes: LIST_BYTES,
};

/** The id of the new document. */
type Created = { data: string };

/** The HSN code that the books know for a line of a note which has none; empty for none. */
export const findNoteCode = endpoint('GET', '/api/zarvo/note-line-code', {
  query: z.object({
    account: z._default(z.string(), ''),
    gstin: z._default(z.string(), ''),
    name: z._default(z.string(), ''),
    product: z._default(z.string(), ''),
    /** The bill that the line corrects. */
    number: z._default(z.string(), ''),
    date: z._default(dateOrEmpty, ''),
    rate: z._default(z.coerce.number(), 0),
  }),
}).answers<{ data: string }>();

export const createNote = endpoint('POST', '/api/zarvo/notes', {
  ...gstNote,
  adds: 'note',
}).answers<Created>();
export const updateNote = endpoint('PUT', '/api/zarvo/notes/:id', gstNote).answers();
export const createOtherPurchase = endpoint('POST', '/api/zarvo/other-purchases', {
  ...otherPurchase,
  adds: 'note',
}).answers<Created>();
export const updateOtherPurchase = endpoint('PUT', '/api/zarvo/other-purchases/:id', otherPurchase).answers();
export const createOtherSale = endpoint('POST', '/api/zarvo/other-sales', {
  ...otherSale,
  adds: 'note',
}).answers<Created>();
export const updateOtherSale = endpoint('PUT', '/api/zarvo/other-sales/:id', otherSale).answers();
