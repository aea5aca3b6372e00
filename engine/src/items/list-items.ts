import type { StockItem } from '@zarvo/native-contract/books/items/items';
import { type BooksDatabase, tuples, value } from '@zarvo/service/database';
import { titleCaseItemName } from '@zarvo/values/item-name';
import { compareText } from '@zarvo/values/text-order';
import { conversionFactor, convertedUnit } from '../figures/convert';
import { keptFigure } from '../figures/kept-figures';
import { fillGaps, GAP } from '../figures/written-json';

// The database writes most of each item as JSON itself: every save makes every tab ask for all items and batches
// again, and as records of JavaScript they would take several times as long. What most saves leave as it is, all but the
// stock that is there now, is kept.

/** The items of these groups; SQLite finds them by the groups, and their batches by them. */
const OF_GROUPS = '(SELECT id FROM stock WHERE "group" IN (SELECT value FROM json_each(@groups)))';

/**
 * By item, without what is there now, which nearly every save changes: a gap for each batch, then one for all of them.
 * All stock lies in a batch, if only in the one without a number.
 */
const stockSql = (condition: string) => `
  SELECT item, group_concat(id, ' '),
    '"opening_stock":' || (total(opening) / 1000) || ',"batches":[' ||
    group_concat('{"closing_stock":' || ${GAP} || ',' || substr(batch, 2), ',') || '],"quantity_on_hand":' || ${GAP} || '}'
  FROM (
    SELECT id, item, opening, json_object('id', id, 'number', number, 'manufacturing_date', manufacturing_date,
      'expiry_date', expiry_date, 'opening_stock', opening / 1000) AS batch
    FROM (
      SELECT *, (SELECT total(quantity) FROM inventory_opening_lots WHERE batch = kept.id) AS opening
      FROM stock_batches kept ${condition} ORDER BY item, expiry_date, number, manufacturing_date
    )
  )
  GROUP BY item`;

/** By batch, as one text: twenty thousand rows take longer to hand over. */
const quantitiesSql = (condition: string) => `
  SELECT json_group_object(batch, quantity)
  FROM (SELECT batch, sum(quantity) AS quantity FROM stock_moves ${condition} GROUP BY batch)`;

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

type StockRow = [item: string, batches: string, json: string];

const NO_STOCK = '"opening_stock":0,"batches":[],"quantity_on_hand":0}';

interface Choice {
  where(item: string): string;
  values: Record<string, string>[];
}

const EVERYTHING: Choice = { where: () => '', values: [] };

const ofGroups = (groups: readonly string[]): Choice => ({
  where: item => `WHERE ${item} IN ${OF_GROUPS}`,
  values: [{ groups: JSON.stringify(groups) }],
});

/** JSON with gaps for the stock that is there now. */
interface ListedItems {
  json: Uint8Array;
  /** The batch that each gap is about; empty for the whole item, after its batches. */
  gaps: string[];
}

/** The items of the groups, else every item and every charge of bills, by name, as the JSON text of the answer. */
export function listItems(database: BooksDatabase, groups: readonly string[] = []): Uint8Array {
  const choice = groups.length ? ofGroups(groups) : EVERYTHING;
  const read = () => readItems(database, choice);
  const { json, gaps } = groups.length ? read() : keptFigure(database, 'items without their stock', read);
  const found = value<string>(database, quantitiesSql(choice.where('item')), ...choice.values);
  const quantities: Record<string, number> = JSON.parse(found ?? '{}');
  let ofItem = 0;
  const figures = gaps.map(batch => {
    const quantity = batch ? (quantities[batch] ?? 0) : ofItem;
    ofItem = batch ? ofItem + quantity : 0;
    return `${quantity / 1000}`;
  });
  return fillGaps(json, figures);
}

/** All of them as records. */
export function allItems(database: BooksDatabase): StockItem[] {
  return JSON.parse(new TextDecoder().decode(listItems(database)));
}

/** The same without the stock. */
export function listBareItems(database: BooksDatabase): Uint8Array {
  return keptFigure(database, 'bare items', () => {
    const items = readBareItems(database, EVERYTHING).map(({ fields }) => `{${fields}}`);
    return Buffer.from(`[${items.join()}]`);
  });
}

function readItems(database: BooksDatabase, choice: Choice): ListedItems {
  const stock = tuples<StockRow>(database, stockSql(choice.where('item')), ...choice.values);
  const stockOf = new Map(stock.map(row => [row[0], row]));
  // Added up and not joined, which would copy these megabytes once more.
  let [list, gaps] = ['', ''];
  for (const { id, fields } of readBareItems(database, choice)) {
    const [, batches = '', itsStock = NO_STOCK] = stockOf.get(id) ?? [];
    list += `${list ? ',' : ''}{${fields},${itsStock}`;
    if (batches) gaps += `${batches}  `;
  }
  return { json: Buffer.from(`[${list}]`), gaps: gaps.split(' ').slice(0, -1) };
}

/** The items by name, their fields as JSON. */
function readBareItems(database: BooksDatabase, { where, values }: Choice): { id: string; fields: string }[] {
  const items = tuples<ItemRow>(database, itemsSql(where('item.id')), ...values).map(row => {
    const [, , charge, product, label] = row;
    return { row, name: charge || titleCaseItemName(product, label) };
  });
  items.sort((a, b) => compareText(a.name, b.name));
  return items.map(({ row: [id, json, , , , size, unit, gstRate], name }) => {
    const packing = { quantity: size, unit };
    const worked: Pick<StockItem, WorkedField> = {
      name,
      quantity_conversion_factor: conversionFactor(packing),
      converted_unit: convertedUnit(packing),
      tax_group: `${gstRate}%`,
      purchase_price_tax_basis: 'exclusive',
    };
    return { id, fields: `${JSON.stringify(worked).slice(1, -1)},${json.slice(1, -1)}` };
  });
}
