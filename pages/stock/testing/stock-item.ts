/*
 * Makes a complete stock item for tests, which name in `changes` just the fields that matter to
 * them.
 */
import type { StockItem } from '@zarvo/native-contract/books/items/items';

/** An item in 1 litre packs, as the engine answers it. */
export function stockItem(changes: Partial<StockItem> = {}): StockItem {
  // `changes` comes last and overrides the defaults, even with an explicit `undefined`. The object
  // and its `batches` array are new at each call, so one test can't alter the item of another.
  return {
    id: 'neem1',
    name: 'Neem Oil 1ltr',
    sku: 'N1',
    entry_type: 'ITEM',
    group: 'neem',
    company_name: 'ACME AGRO',
    technical_name: 'AZADIRACHTIN 0.15% EC',
    product_name: 'NEEM OIL',
    packing_label: '1LTR',
    packaging_size: 1,
    packaging_unit: 'l',
    quantity_conversion_factor: 1,
    converted_unit: 'litre',
    hsn: '3808',
    category: '',
    gst_rate: 18,
    tax_group: '18%',
    pieces_per_case: 0,
    register_page: '',
    price: 0,
    purchase_price: 0,
    purchase_price_tax_basis: 'exclusive',
    sale_price: 0,
    alternate_sale_price: null,
    mrp: 0,
    posting_account: '',
    opening_stock: 0,
    quantity_on_hand: 0,
    batches: [],
    ...changes,
  };
}
