import { endpoint } from '../endpoint';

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
export interface StockItem {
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
  opening_stock: number;
  quantity_on_hand: number;
  batches: StockBatch[];
}

export const listCategories = endpoint('GET', '/apis/categories').answers<ItemCategory[]>();
export const listItems = endpoint('GET', '/api/zarvo/items').answers<StockItem[]>();
