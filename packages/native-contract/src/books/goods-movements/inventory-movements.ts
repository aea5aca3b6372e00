import * as z from 'zod/mini';
import { endpoint } from '../../endpoint';
import { conversionBasis, decimals } from '../document-fields';
import type { StockLocation } from '../documents/saved-invoice';
import { lineText, longText } from '../text-up-to';

const price = z.number().check(z.gte(0, 'Enter a price of 0 or more.'));

/** Goods that came or went before their bill, which takes them from here. */
const inventoryMovement = z.object({
  /** Empty for a new entry. */
  id: lineText,
  product: lineText,
  /** Empty for stock without a batch, and for a new batch with a number. */
  stock_batch: lineText,
  party_account: lineText,
  party_name: lineText,
  movement_type: z.enum(['receipt', 'delivery']),
  business_purpose: lineText,
  movement_date: z.iso.date(),
  /** Above zero for a receipt, below for a delivery; the cases likewise. */
  quantity_change: z.number(),
  reference: lineText,
  document_reference: lineText,
  narration: longText,
  item_name: lineText,
  sku: lineText,
  batch_number: lineText,
  manufactured: lineText,
  expiry: lineText,
  unit_cost: price,
  /** 0 when none was quoted. */
  quoted_unit_price: price,
  price_tax_basis: lineText,
  quantity_conversion_factor: z.number(),
  converted_unit: lineText,
  conversion_precision: decimals,
  case_quantity: z.number(),
  pieces_per_case: z.number(),
  conversion_basis: conversionBasis,
});
export type InventoryMovement = z.infer<typeof inventoryMovement>;

export interface ListedInventoryMovement extends InventoryMovement {
  /** What no bill has taken yet, and what bills took. */
  pending_quantity: number;
  allocated_quantity: number;
  invoice_allocations: { invoice_id: string; invoice_number: string }[];
  /** The godowns where the storekeeper has put them. */
  stock_locations: StockLocation[];
}

const day = z.optional(z.iso.date());

export const listInventoryMovements = endpoint('GET', '/api/zarvo/inventory-movements', {
  /** The whole year and every item, where nothing is said. */
  query: z.object({
    from: day,
    to: day,
    product: z._default(lineText, ''),
    /** An account's id, or any other text: only its goods and those without a party, as far as they are unbilled. */
    unbilled_of: z._default(lineText, ''),
    /** The bill under edit: what it took counts as unbilled. */
    exclude_invoice: z._default(lineText, ''),
  }),
}).answers<{ data: ListedInventoryMovement[] }>();

/** A purchase that brought goods without a delivery note. */
export interface ReceivedBill {
  number: string;
  /** On which it was received. */
  date: string;
  units: number;
}

/** The purchase that may have brought goods already that somebody is about to receive by hand. */
export const findReceivedBill = endpoint('GET', '/api/zarvo/received-bill', {
  query: z.object({
    account: lineText,
    product: lineText,
    date: z.iso.date(),
    units: z._default(z.coerce.number(), 0),
  }),
}).answers<{ data: ReceivedBill | null }>();

const entry = { body: inventoryMovement };
const editedMovement = z.extend(inventoryMovement, {
  /** The entry that the page knew: only what differs from it is changed. Without it, everything is. */
  laid_over: z.optional(inventoryMovement),
});

export const createInventoryMovement = endpoint('POST', '/api/zarvo/inventory-movements', entry).answers<{
  data: string;
}>();
export const updateInventoryMovement = endpoint('PUT', '/api/zarvo/inventory-movements/:id', {
  body: editedMovement,
}).answers<{ before: ListedInventoryMovement }>();
export const removeInventoryMovement = endpoint('DELETE', '/api/zarvo/inventory-movements/:id').answers();
