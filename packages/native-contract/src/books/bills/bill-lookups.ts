import * as z from 'zod/mini';
import { endpoint } from '../../endpoint';

// Earlier bills that a bill under entry looks back at.

const text = z._default(z.string(), '');

/** What comes from a supplier with a number of his: purchases, other purchases and notes. */
const supplierPaper = z.enum(['PIN', 'OPN', 'CNR', 'DNR']);
export type SupplierPaper = z.infer<typeof supplierPaper>;

/** A supplier's bill or note that is in the books, as he numbered and dated it. */
export interface EnteredBill {
  number: string;
  date: string;
  /** Such as 2025-26, where another year's books have it. */
  year?: string;
}

/** Goods that went back to a supplier, of which he writes a credit note. */
export interface CreditedReturn {
  /** The shop's own. */
  number: string;
  amount: number;
  /** The numbers of the bills that it names. */
  bills: string[];
  /** Such as 2025-26, where last year's books have it. */
  year?: string;
}

/** A line of an earlier bill that goods can be returned against. */
export interface ReturnBillLine {
  /** Stable and unique among the lines of an answer. */
  key: string;
  product_id: string;
  invoice_no: string;
  invoice_date: string;
  batch: string;
  /** Empty for a bill of last year's books. */
  batch_id: string;
  manufactured: string;
  expiry: string;
  quantity: number;
  /** The item's units on the whole bill, and those that came back already. */
  bill_quantity: number;
  returned: number;
  /** Those of this line that haven't come back yet. */
  left: number;
  /** As it stands on the bill: with GST where the party has no GSTIN, and before discounts. */
  billed_rate: number;
  /** What a unit that still can come back was billed at after discounts, before GST and with it. */
  unit_price: number;
  included_unit_price: number;
  tax_rate: number;
  /** The state that the bill went to, by which it was taxed. */
  state_code: string;
  /** What the bill took off as a whole, such as a discount, without its round off. */
  taken_off: number;
  /** Empty for this year's books. */
  year: string;
}

export const listReturnBillLines = endpoint('GET', '/api/zarvo/return-bill-lines', {
  query: z.object({
    type: z.enum(['PR', 'SR']),
    account: text,
    gstin: text,
    name: text,
    /** Item ids joined by commas; empty for all. */
    products: text,
    /** The type of a purchase that is compared with the supplier's entered bills, as `listEnteredBills` has it. */
    transaction_type: text,
    /** The bill under edit. */
    exclude: text,
  }),
}).answers<{
  data: {
    lines: ReturnBillLine[];
    /** Of all the supplier's bills in this year's books, also those without goods that can go back. */
    entered: EnteredBill[];
    previous_year: string;
    notice: string;
  };
}>();

/** All bills of a supplier, with goods or without, or all his notes of one kind, in this year and those beside it. */
export const listEnteredBills = endpoint('GET', '/api/zarvo/entered-bills', {
  query: z.object({
    paper: z._default(supplierPaper, 'PIN'),
    account: text,
    gstin: text,
    name: text,
    /** The type of the bill that is typed: those whose types have no goods in common with it are left out. */
    transaction_type: text,
    /** The bill or note under edit. */
    exclude: text,
  }),
}).answers<{
  data: EnteredBill[];
  /** For a credit note, of this year and last. A main device with an earlier version doesn't tell them. */
  returns?: CreditedReturn[];
}>();

/** A return that names a bill. */
export interface BillReturn {
  id: string;
  /** The shop's own. */
  number: string;
  /** Of its paper. A main device with an earlier version doesn't tell it. */
  date?: string;
  /** The year in whose books it stands, such as 2026-27; empty for the bill's own. */
  year: string;
  party: string;
  amount: number;
  /** What came back of the bill with it, by its items. */
  goods: { product_id: string; quantity: number }[];
}

/** What came back of a bill, in its own year and in the next one. */
export const listBillReturns = endpoint('GET', '/api/zarvo/invoice/:id/returns').answers<{
  data: BillReturn[];
}>();

export interface PriceHistoryLine {
  id: string;
  date: string;
  bill: string;
  year: string;
  party: string;
  place: string;
  batch: string;
  quantity: number;
  rate: number;
  rate_incl: number;
  taxable: number;
  net_amount: number;
  /** Before GST, as the taxable value is. */
  discount: number;
  this_party: boolean;
}

export const listPriceHistory = endpoint('GET', '/api/zarvo/items/:id/price-history', {
  query: z.object({ kind: z.enum(['sale', 'purchase']), account: text, gstin: text, name: text }),
}).answers<{ data: { lines: PriceHistoryLine[]; previous_year: string } }>();
