import * as z from 'zod/mini';
import { endpoint } from '../../endpoint';
import { textUpTo } from '../text-up-to';

export interface ItemCategory {
  id: string;
  name: string;
}

export interface StockBatch {
  id: string;
  /** Empty for the stock without a batch. */
  number: string;
  manufacturing_date: string;
  expiry_date: string;
  opening_stock: number;
  closing_stock: number;
}

/** An item, or a charge of bills: charges have a name, a rate and an account, and no stock. */
export interface BareItem {
  id: string;
  /** As bills print it: the product and its packing. */
  name: string;
  sku: string;
  entry_type: 'ITEM' | 'ADD' | 'ADDG' | 'LESS';
  group: string;
  company_name: string;
  technical_name: string;
  product_name: string;
  packing_label: string;
  packaging_size: number;
  packaging_unit: string;
  /** Litres or kilograms in one pack; 0 for what is counted. */
  quantity_conversion_factor: number;
  converted_unit: 'litre' | 'kg' | '';
  hsn: string;
  category: string;
  gst_rate: number;
  tax_group: string;
  pieces_per_case: number;
  register_page: string;
  /** The price that opening stock is valued at. */
  price: number;
  purchase_price: number;
  purchase_price_tax_basis: 'exclusive';
  /** With GST; the alternate one is before it. */
  sale_price: number;
  alternate_sale_price: number | null;
  mrp: number;
  /** Of a charge. */
  posting_account: string;
}

export interface StockItem extends BareItem {
  opening_stock: number;
  quantity_on_hand: number;
  batches: StockBatch[];
}

export const listCategories = endpoint('GET', '/apis/categories').answers<ItemCategory[]>();

export const listItems = endpoint('GET', '/api/zarvo/items', {
  /** The ids of the groups whose items are wanted, with commas between them; empty for every item and charge. */
  query: z.object({ groups: z._default(z.string(), '') }),
}).answers<StockItem[]>();

/** The same items and charges without their stock: half as long, and as it was after most saves. */
export const listBareItems = endpoint('GET', '/api/zarvo/bare-items').answers<BareItem[]>();

/** The rates in percent that the books can post, rising. */
export const listGstRates = endpoint('GET', '/api/zarvo/gst-rates').answers<{ data: number[] }>();

const price = z
  .number('Enter a number.')
  .check(z.gte(0, 'Enter a number of 0 or more.'), z.lte(100_000_000, 'This price is too large.'));

/** What one packing of a product has of its own. */
export const itemLine = z.object({
  /** A listed packing, or the one that the item has. */
  packing_label: textUpTo(30),
  sku: textUpTo(20),
  pieces_per_case: z.int('Enter a whole number.').check(z.gte(0), z.lte(100_000)),
  register_page: textUpTo(20),
  price,
  purchase_price: price,
  sale_price: price,
  alternate_sale_price: z.nullable(price),
  mrp: price,
});

export type ItemLine = z.infer<typeof itemLine>;

/** Takes all fields, changed or not. */
export const saveItem = endpoint('PUT', '/api/zarvo/stock/:id', { body: itemLine }).answers();

/** On how many bills and notes the item stands. */
export const countItemBills = endpoint('GET', '/api/zarvo/items/:id/bill-count').answers<{ data: number }>();

export interface ItemAlternative {
  id: string;
  name: string;
  company_name: string;
  technical_name: string;
  mrp: number;
  sale_price: number;
  quantity_on_hand: number;
  /** Another packing, the same technical name, the same active ingredients, or some of them. */
  match: 'pack' | 'same' | 'actives' | 'shares';
  /** The active ingredients in common, where only some are. */
  shared: string[];
}

/** What can stand in for an item: the closest kind first, and in each kind what is in stock. */
export const listItemAlternatives = endpoint('GET', '/api/zarvo/items/:id/alternatives').answers<{
  data: ItemAlternative[];
}>();
