import { type BooksDatabase, value } from '@zarvo/service/database';
import { titleCaseItemName } from '@zarvo/values/item-name';
import { compareCodeOrder, placeComparison } from '@zarvo/values/text-order';
import { conversionFactor } from './convert';
import { keptFigure } from './kept-figures';

/** An item as reports name, group and filter it: always by what its masters say now. */
export interface NamedItem {
  id: string;
  name: string;
  product_name: string;
  /** The short name of its group. */
  group_code: string;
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

type StoredItem = Omit<NamedItem, 'name' | 'packing_factor'> & { packing_size: number; packing_unit: string };

const COLUMNS: Record<keyof StoredItem, string> = {
  id: 'item.id',
  product_name: 'product.name',
  group_code: 'product.sku',
  company_name: "coalesce(company.name, '')",
  technical_name: "coalesce(technical.name, '')",
  category: "coalesce(product.category, '')",
  category_name: "coalesce(category.name, '')",
  packing_label: "coalesce(packing.label, '')",
  packing_size: 'coalesce(packing.quantity, 0)',
  packing_unit: "coalesce(packing.unit, '')",
  register_page: 'item.register_page',
  sku: 'item.sku',
  hsn: 'product.hsn',
  gst_rate: 'product.gst_rate',
  mrp: 'item.mrp',
  opening_price: 'item.price',
  purchase_price: 'item.purchase_price',
};

const ITEMS = `
  SELECT json_group_array(json_array(${Object.values(COLUMNS)}))
  FROM stock item
  JOIN stock_groups product ON product.id = item."group"
  LEFT JOIN item_categories category ON category.id = product.category
  LEFT JOIN item_companies company ON company.id = product.company
  LEFT JOIN technical_names technical ON technical.id = product.technical_name
  LEFT JOIN packings packing ON packing.id = item.packing`;

interface NamedItems {
  stored: string;
  items: readonly Readonly<NamedItem>[];
}

const lastOf = new WeakMap<BooksDatabase, NamedItems>();

/** Every item of the books in the order of names; charges of bills aren't among them. */
export function itemsByName(database: BooksDatabase): readonly Readonly<NamedItem>[] {
  return keptFigure(database, 'items by name', () => readItems(database));
}

function readItems(database: BooksDatabase): readonly Readonly<NamedItem>[] {
  // No figure is kept while a change is under way, and a new year looks up item after item in one. While the records read
  // the same, so do their names and order, which take several times as long.
  const stored = value<string>(database, ITEMS) ?? '[]';
  const last = lastOf.get(database);
  if (last?.stored === stored) return last.items;
  const items = inOrder(JSON.parse(stored));
  lastOf.set(database, { stored, items });
  return items;
}

export function itemsById(database: BooksDatabase): ReadonlyMap<string, Readonly<NamedItem>> {
  return new Map(itemsByName(database).map(item => [item.id, item]));
}

function inOrder(records: readonly unknown[][]): NamedItem[] {
  const items = records.map(namedItem).sort((a, b) => compareCodeOrder(a.id, b.id));
  const compare = placeComparison(items.map(item => item.name));
  return Array.from(items.keys())
    .sort(compare)
    .flatMap(place => items[place] ?? []);
}

function namedItem(record: readonly unknown[]): NamedItem {
  const entries = Object.keys(COLUMNS).map((column, place) => [column, record[place]]);
  const { packing_size: quantity, packing_unit: unit, ...item }: StoredItem = Object.fromEntries(entries);
  return {
    ...item,
    name: titleCaseItemName(item.product_name, item.packing_label),
    packing_factor: conversionFactor({ quantity, unit }),
  };
}
