import type { StockItem } from '@zarvo/native-contract/books/items';
import { type BooksDatabase, prepared } from '@zarvo/service/database';
import { titleCaseItemName } from '@zarvo/values/item-name';
import { compareText } from '@zarvo/values/text-order';
import { conversionFactor, convertedUnit } from '../figures/convert';

// The database writes most of each item as JSON itself: every save makes every tab ask for all items and batches
// again, and as records of JavaScript they would take several times as long.

const BATCHES = `
  SELECT json_group_array(json_object(
    'id', id, 'number', number, 'manufacturing_date', manufacturing_date, 'expiry_date', expiry_date,
    'opening_stock', (SELECT total(quantity) FROM inventory_opening_lots WHERE batch = kept.id) / 1000,
    'closing_stock', (SELECT total(quantity) FROM stock_moves WHERE batch = kept.id) / 1000))
  FROM (
    SELECT * FROM stock_batches WHERE stock_batches.item = item.id
    ORDER BY expiry_date, number, manufacturing_date
  ) kept`;

/** What the engine works out of an item's name, packing and rate. */
type WorkedField =
  'name' | 'quantity_conversion_factor' | 'converted_unit' | 'tax_group' | 'purchase_price_tax_basis';

const FIELDS: Record<Exclude<keyof StockItem, WorkedField>, string> = {
  id: 'item.id',
  entry_type: 'item.entry_type',
  group: `coalesce(item."group", '')`,
  product_name: "coalesce(product.name, '')",
  company_name: "coalesce(company.name, '')",
  technical_name: "coalesce(technical.name, '')",
  packing_label: "coalesce(packing.label, '')",
  packaging_size: 'coalesce(packing.quantity, 0)',
  packaging_unit: "coalesce(packing.unit, '')",
  hsn: 'coalesce(product.hsn, item.hsn)',
  category: "coalesce(product.category, '')",
  gst_rate: 'coalesce(product.gst_rate, item.gst_rate)',
  sku: 'item.sku',
  pieces_per_case: 'item.pieces_per_case',
  register_page: 'item.register_page',
  price: 'item.price',
  purchase_price: 'item.purchase_price',
  sale_price: 'item.sale_price',
  alternate_sale_price: 'item.alternate_sale_price',
  mrp: 'item.mrp',
  posting_account: "coalesce(item.posting_account, '')",
  opening_stock:
    '(SELECT total(quantity) FROM inventory_opening_lots WHERE inventory_opening_lots.item = item.id) / 1000',
  quantity_on_hand: '(SELECT total(quantity) FROM stock_moves WHERE stock_moves.item = item.id) / 1000',
  batches: `(${BATCHES})`,
};

/** Nearly in order already, which spares most of the slower comparisons of whole names. */
const ITEMS = `
  SELECT json_object(${Object.entries(FIELDS)
    .map(([field, sql]) => `'${field}', ${sql}`)
    .join(', ')}),
    item.name, ${FIELDS.product_name}, ${FIELDS.packing_label}, ${FIELDS.packaging_size}, ${FIELDS.packaging_unit},
    ${FIELDS.gst_rate}
  FROM stock item
  LEFT JOIN stock_groups product ON product.id = item."group"
  LEFT JOIN item_companies company ON company.id = product.company
  LEFT JOIN technical_names technical ON technical.id = product.technical_name
  LEFT JOIN packings packing ON packing.id = item.packing
  ORDER BY product.name COLLATE NOCASE, packing.label, item.id`;

type ItemRow = [
  json: string,
  chargeName: string,
  product: string,
  label: string,
  size: number,
  unit: string,
  gstRate: number,
];

/** Every item and every charge of bills by name, as the JSON text of the answer. */
export function listItems(database: BooksDatabase): string {
  const rows = prepared(database, ITEMS).raw().all() as ItemRow[];
  const names = rows.map(([, charge, product, label]) => charge || titleCaseItemName(product, label));
  const texts = rows.map(([json, , , , size, unit, gstRate], index) => {
    const packing = { quantity: size, unit };
    const worked: Pick<StockItem, WorkedField> = {
      name: names[index] ?? '',
      quantity_conversion_factor: conversionFactor(packing),
      converted_unit: convertedUnit(packing),
      tax_group: `${gstRate}%`,
      purchase_price_tax_basis: 'exclusive',
    };
    return `${JSON.stringify(worked).slice(0, -1)},${json.slice(1)}`;
  });
  const order = [...texts.keys()].sort((a, b) => compareText(names[a] ?? '', names[b] ?? ''));
  return `[${order.map(index => texts[index]).join(',')}]`;
}
