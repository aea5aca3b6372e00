import type { StockItem } from '@zarvo/native-contract/books/items/items';
import { type BooksDatabase, tuples } from '@zarvo/service/database';
import { titleCaseItemName } from '@zarvo/values/item-name';
import { compareText } from '@zarvo/values/text-order';
import { conversionFactor, convertedUnit } from '../figures/convert';

// The database writes most of each item as JSON itself: every save makes every tab ask for all items and batches
// again, and as records of JavaScript they would take several times as long.

/** The items of these groups; SQLite finds them by the groups, and their batches by them. */
const OF_GROUPS = '(SELECT id FROM stock WHERE "group" IN (SELECT value FROM json_each(@groups)))';

/** By item, with its sums: all stock lies in a batch, if only in the one without a number. */
const stockSql = (condition: string) => `
  SELECT item,
    json_object('opening_stock', total(opening) / 1000, 'quantity_on_hand', total(closing) / 1000,
      'batches', json_group_array(json_object(
        'id', id, 'number', number, 'manufacturing_date', manufacturing_date, 'expiry_date', expiry_date,
        'opening_stock', opening / 1000, 'closing_stock', closing / 1000)))
  FROM (
    SELECT id, item, number, manufacturing_date, expiry_date,
      (SELECT total(quantity) FROM inventory_opening_lots WHERE batch = kept.id) AS opening,
      (SELECT total(quantity) FROM stock_moves WHERE batch = kept.id) AS closing
    FROM stock_batches kept ${condition} ORDER BY item, expiry_date, number, manufacturing_date
  )
  GROUP BY item`;

/** What the engine works out of an item's name, packing and rate. */
type WorkedField =
  'name' | 'quantity_conversion_factor' | 'converted_unit' | 'tax_group' | 'purchase_price_tax_basis';
type StockField = 'opening_stock' | 'quantity_on_hand' | 'batches';

const FIELDS: Record<Exclude<keyof StockItem, WorkedField | StockField>, string> = {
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
};

/** Nearly in order already, which spares most of the slower comparisons of whole names. */
const itemsSql = (condition: string) => `
  SELECT item.id, json_object(${Object.entries(FIELDS)
    .map(([field, sql]) => `'${field}', ${sql}`)
    .join(', ')}),
    item.name, ${FIELDS.product_name}, ${FIELDS.packing_label}, ${FIELDS.packaging_size}, ${FIELDS.packaging_unit},
    ${FIELDS.gst_rate}
  FROM stock item
  LEFT JOIN stock_groups product ON product.id = item."group"
  LEFT JOIN item_companies company ON company.id = product.company
  LEFT JOIN technical_names technical ON technical.id = product.technical_name
  LEFT JOIN packings packing ON packing.id = item.packing
  ${condition}
  ORDER BY product.name COLLATE NOCASE, packing.label, item.id`;

type ItemRow = [
  id: string,
  json: string,
  chargeName: string,
  product: string,
  label: string,
  size: number,
  unit: string,
  gstRate: number,
];

const NO_STOCK = '{"opening_stock":0,"quantity_on_hand":0,"batches":[]}';

/** The items of the groups, else every item and every charge of bills, by name, as the JSON text of the answer. */
export function listItems(database: BooksDatabase, groups: readonly string[] = []): string {
  const whereWanted = (item: string) => (groups.length ? `WHERE ${item} IN ${OF_GROUPS}` : '');
  const wanted = groups.length ? [{ groups: JSON.stringify(groups) }] : [];
  const rows = tuples<ItemRow>(database, itemsSql(whereWanted('item.id')), ...wanted);
  const batches = tuples<[item: string, json: string]>(database, stockSql(whereWanted('item')), ...wanted);
  const stock = new Map(batches);
  const names = rows.map(([, , charge, product, label]) => charge || titleCaseItemName(product, label));
  const texts = rows.map(([id, json, , , , size, unit, gstRate], index) => {
    const packing = { quantity: size, unit };
    const worked: Pick<StockItem, WorkedField> = {
      name: names[index] ?? '',
      quantity_conversion_factor: conversionFactor(packing),
      converted_unit: convertedUnit(packing),
      tax_group: `${gstRate}%`,
      purchase_price_tax_basis: 'exclusive',
    };
    return `${JSON.stringify(worked).slice(0, -1)},${json.slice(1, -1)},${(stock.get(id) ?? NO_STOCK).slice(1)}`;
  });
  const order = [...texts.keys()].sort((a, b) => compareText(names[a] ?? '', names[b] ?? ''));
  // Added up and not joined, which would copy these megabytes once more.
  let list = '';
  for (const index of order) list += list ? `,${texts[index]}` : texts[index];
  return `[${list}]`;
}
