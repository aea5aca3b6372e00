import * as z from 'zod/mini';
import { endpoint, LIST_BYTES } from '../../endpoint';
import {
  billParty,
  calculationMode,
  conversionBasis,
  costPriceBasis,
  dateOrEmpty,
  decimals,
  discountStage,
  goodsAllocation,
  lineType,
  paymentMode,
  taxBasis,
} from '../document-fields';
import type { AlteredInvoice, SavedInvoice } from '../documents/saved-invoice';
import { lineText } from '../text-up-to';

// Bills travel without computed figures: page and engine work them out with the same code.

const itemFields = {
  /** The item's or charge's id; empty for a charge typed by name. */
  id: lineText,
  line_type: lineType,
  name: lineText,
  sku: lineText,
  hsn: lineText,
  tax_rate: z.number().check(z.gte(0), z.lte(100)),
  batch_id: lineText,
  category_id: lineText,
  quantity: z.number(),
  case_quantity: z.number(),
  pieces_per_case: z.number(),
  conversion_basis: conversionBasis,
  quantity_conversion_factor: z.number(),
  converted_unit: lineText,
  conversion_precision: decimals,
  included_unit_price: z.number(),
  excluded_unit_price: z.number(),
  agreed_unit_price: z.number(),
  discounts: z.array(discountStage),
  goods_allocations: z.array(goodsAllocation),
  calculation_mode: calculationMode,
  entered_amount: z.number(),
  amount_tax_basis: taxBasis,
  discount_tax_basis: taxBasis,
  cost_allocation_kind: lineText,
  cost_allocation_basis: lineText,
  cost_allocation_precision: decimals,
  original_invoice_number: lineText,
  original_invoice_date: dateOrEmpty,
  /** A return's line has the GST that both prices tell together: what its rate makes of them, but for what was rounded. */
  takes_gst_left: z.optional(z.boolean()),
  /** Absent: not chosen; empty: in no godown. */
  stock_location: z.optional(lineText),
  /** The user chose the godown himself: goods that came before their bill lie there, too. */
  godown_chosen: z.optional(z.boolean()),
};

const outwardItem = z.object({
  ...itemFields,
  /** Only for a batch that the item doesn't have yet. */
  batch_number: z.optional(lineText),
  manufactured: z.optional(lineText),
  expiry: z.optional(lineText),
});
export type OutwardItemBody = z.infer<typeof outwardItem>;

const inwardFields = {
  ...itemFields,
  batch_number: lineText,
  manufactured: lineText,
  expiry: lineText,
  delivery_reference: lineText,
  cost_price_basis: costPriceBasis,
};
const inwardItem = z.object(inwardFields);
export type InwardItemBody = z.infer<typeof inwardItem>;

/** `invoice_item_id` names the saved line; it is empty on a new one. */
const editedItem = z.object({ ...inwardFields, invoice_item_id: lineText });
export type EditedItemBody = z.infer<typeof editedItem>;

/** What every kind of bill line shares on its way to the engine. */
export type BillItemBody = Omit<OutwardItemBody, 'batch_number' | 'manufactured' | 'expiry'>;

const headerFields = {
  self_details_id: lineText,
  invoice_date: z.iso.date(),
  due_date: dateOrEmpty,
  payment_mode: paymentMode,
  settlement_account: lineText,
  broker_account: lineText,
  trade_channel: z.optional(lineText),
  transport: lineText,
  vehicle_number: lineText,
  party: billParty,
  /** Blank in every field when the goods go to the party itself. */
  ship_to_party: billParty,
};
const billHeader = z.object(headerFields);
export type BillHeaderBody = z.infer<typeof billHeader>;

const outwardBill = z.object({
  ...headerFields,
  transaction_type: lineText,
  document_series: lineText,
  items: z.array(outwardItem),
});
export type OutwardBillBody = z.infer<typeof outwardBill>;

const multiBill = z.object({ ...headerFields, items: z.array(outwardItem) });
export type MultiBillBody = z.infer<typeof multiBill>;

const inwardBill = z.object({
  ...headerFields,
  document_series: lineText,
  /** The party's own number. */
  invoice_number: lineText,
  posting_date: dateOrEmpty,
  delivery_date: dateOrEmpty,
  items: z.array(inwardItem),
});
export type InwardBillBody = z.infer<typeof inwardBill>;

/** The page sends its whole header along; what an edit can't change is left out here. */
const editedBill = z.object({
  ...headerFields,
  invoice_number: lineText,
  posting_date: z.optional(dateOrEmpty),
  delivery_date: dateOrEmpty,
  items: z.array(editedItem),
});

/** A batch, or what lies of an item in a godown, of which more has gone out than came in, by so many units. */
export interface ShortStock {
  name: string;
  batch_number: string;
  /** The godown's name; absent for a batch. */
  godown?: string;
  units: number;
}

interface SavedOutward {
  /** Bills are never refused for it: goods are often billed before their purchase is entered. */
  short_stock: ShortStock[];
}

export const createOutwardInvoice = endpoint('POST', '/api/zarvo/outward-invoice', {
  body: outwardBill,
  maxBodyBytes: LIST_BYTES,
  adds: 'invoice',
}).answers<SavedOutward & { data: { invoiceID: string } }>();

export const createInwardInvoice = endpoint('POST', '/api/zarvo/inward-invoice', {
  body: inwardBill,
  maxBodyBytes: LIST_BYTES,
  adds: 'invoice',
}).answers<{ invoiceID: string }>();

/** One bill for each bill book of the key that sells something on the list; no ids when none does. */
export const createMultiInvoice = endpoint('POST', '/api/zarvo/multi-invoice/:key', {
  body: multiBill,
  maxBodyBytes: LIST_BYTES,
  adds: 'invoice',
}).answers<SavedOutward & { data: { invoiceIDs: string[] } }>();

export const getInvoice = endpoint('GET', '/api/zarvo/invoice/:id').answers<SavedInvoice>();
export const updateInvoice = endpoint('PUT', '/api/zarvo/invoice/:id', {
  body: editedBill,
  maxBodyBytes: LIST_BYTES,
}).answers<SavedOutward>();
/** Bills, notes, other purchases and other sales alike. */
export const removeInvoice = endpoint('DELETE', '/api/zarvo/invoice/:id').answers();
export const getAlteredInvoice = endpoint('GET', '/api/zarvo/altered-invoices/:id').answers<AlteredInvoice>();
