import { type BooksDatabase, rows } from '@zarvo/service/database';
import { titleCaseItemName } from '@zarvo/values/item-name';
import { placeComparison } from '@zarvo/values/text-order';
import { conversionFactor } from './convert';

/** An item as reports name, group and filter it: always by what its masters say now. */
export interface NamedItem {
  id: string;
  name: string;
  product_name: string;
  company_name: string;
  technical_name: string;
  category: string;
  category_name: string;
  packing_label: string;
  /** Litres or kilograms in one unit; 0 for what is counted. */
  packing_factor: number;
  register_page: string;
  sku: string;
  hsn: string;
  gst_rate: number;
  mrp: number;
  /** Before GST: what opening stock is valued at, and what the item is bought at. */
  opening_price: number;
  purchase_price: number;
}

interface StoredItem extends Omit<NamedItem, 'name' | 'packing_factor'> {
  packing_size: number;
  packing_unit: string;
}

const ITEMS = `
  SELECT item.id, product.name AS product_name, coalesce(company.name, '') AS company_name,
    coalesce(technical.name, '') AS technical_name, coalesce(product.category, '') AS category,
    coalesce(category.name, '') AS category_name, coalesce(packing.label, '') AS packing_label,
    coalesce(packing.quantity, 0) AS packing_size, coalesce(packing.unit, '') AS packing_unit, item.register_page,
    item.sku, product.hsn, product.gst_rate, item.mrp, item.price AS opening_price, item.purchase_price
  FROM stock item
  JOIN stock_groups product ON product.id = item."group"
  LEFT JOIN item_categories category ON category.id = product.category
  LEFT JOIN item_companies company ON company.id = product.company
  LEFT JOIN technical_names technical ON technical.id = product.technical_name
  LEFT JOIN packings packing ON packing.id = item.packing
  ORDER BY item.id`;

/** Every item of the books in the order of names; charges of bills aren't among them. */
export function itemsByName(database: BooksDatabase): NamedItem[] {
  const items = rows<StoredItem>(database, ITEMS).map(item =>
    // Copies of the database's rows would take longer than all the rest.
    Object.assign(item, {
      name: titleCaseItemName(item.product_name, item.packing_label),
      packing_factor: conversionFactor({ quantity: item.packing_size, unit: item.packing_unit }),
    }),
  );
  const compare = placeComparison(items.map(item => item.name));
  return Array.from(items.keys())
    .sort(compare)
    .flatMap(place => items[place] ?? []);
}
