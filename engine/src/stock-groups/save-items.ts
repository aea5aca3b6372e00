/*
 * Saves and removes the packings of a group, each of which is an item in the stock table. Both the
 * group form and the list of all items end in saveGroupItems, so the same rules hold for either.
 * It removes first, then works out what the group will consist of, and checks and saves each typed
 * line against that.
 */
import type { ItemLine } from '@zarvo/native-contract/books/items/items';
import type { StockGroupItem } from '@zarvo/native-contract/books/stock-groups/stock-groups';
import { type BooksDatabase, row, rows, tuples, value } from '@zarvo/service/database';
import { Refusal } from '@zarvo/service/refusal';
import { compactCode, titleCaseItemName } from '@zarvo/values/item-name';
import { checkItemPrices } from '@zarvo/values/item-prices';
import { keepCostOfPrices } from '../opening-stock/keep-cost';
import type { Change } from '../writing/change';

interface SavedItem extends ItemLine {
  id: string;
  /** None for an item of old books. */
  packing: string | null;
}

/**
 * The little that saving needs of a group, so a whole group and a short row from a join both fit.
 */
interface ItemGroup {
  id: string;
  name: string;
}

/** A change from the list of all items: the rules are those of its group. */
export function saveItem(change: Change, id: string, line: ItemLine): void {
  const group = row<ItemGroup>(
    change.database,
    `SELECT product.id, product.name FROM stock item JOIN stock_groups product ON product.id = item."group"
     WHERE item.id = ?`,
    id,
  );
  if (!group) throw missingItem();
  // The id is set last, so the one from the address wins over an id in the line. The group's other
  // packings are not sent and count as untouched.
  saveGroupItems(change, group, [{ ...line, id }]);
}

/**
 * Saves new, changed and removed packings of a group. They are compared as they stand in the end: two packings may
 * swap their codes, and a removed one may come back as a new line.
 */
export function saveGroupItems(change: Change, group: ItemGroup, lines: readonly StockGroupItem[]): void {
  const saved = new Map(savedItems(change.database, group.id).map(item => [item.id, item]));
  // A line without an id, or with one that is not in this group, finds nothing and is refused.
  const known = (line: StockGroupItem) => {
    const item = saved.get(line.id ?? '');
    if (item) return item;
    throw new Refusal(404, `${nameOf(group, line)} was deleted or merged meanwhile. Delete it here, too.`);
  };
  // Removal comes first, so the code and packing of a removed item are free for a new line.
  for (const line of lines.filter(line => line.delete)) {
    const item = known(line);
    removeItem(change, item.id, nameOf(group, item));
    saved.delete(item.id);
  }
  const typed = lines.filter(line => !line.delete);
  const untouched = [...saved.values()].filter(item => !typed.some(line => line.id === item.id));
  // The group as it will be: for saved A and B with only A typed, this is the saved B and the
  // typed A. Comparing typed lines with each other is what lets two packings swap codes.
  const final = [...untouched, ...typed];
  // Saving without any lines is let through, so a group's own fields can be changed alone.
  if (final.length === 0 && lines.length > 0) {
    throw new Refusal(
      400,
      'A group keeps at least one packing; delete the group from the group list instead.',
    );
  }
  const packings = packingIds(change.database);
  for (const line of typed) {
    const before = line.id ? known(line) : undefined;
    // Compares by object and not by id, since new lines have no id yet.
    const others = final.filter(other => other !== line);
    const isRepacked = !before || compactCode(line.packing_label) !== compactCode(before.packing_label);
    // An unchanged label keeps the saved packing, even none, without a look at the packing list.
    const packing = isRepacked ? packings.get(compactCode(line.packing_label)) : before.packing;
    // The first problem found is the one reported; the packing is checked only if it is new or
    // changed.
    const problem =
      (isRepacked && packingProblem(group, line, packing, others)) ||
      codeProblem(group, line, before, others) ||
      checkItemPrices(nameOf(group, line), line, before);
    if (problem) throw new Refusal(400, problem);
    saveLine(change, group, line, before, packing ?? null);
  }
}

function saveLine(
  change: Change,
  group: ItemGroup,
  line: StockGroupItem,
  before: SavedItem | undefined,
  packing: string | null,
): void {
  // These three are not columns of the stock table and must not get into the row.
  const { id: _, delete: __, packing_label: ___, ...fields } = line;
  const row = { ...fields, packing, sku: line.sku.trim(), register_page: line.register_page.trim() };
  if (before) {
    // Gets the saved and the typed prices before the row is overwritten, and its result is stored
    // as the price in place of the typed one.
    const price = keepCostOfPrices(change, before.id, before, line);
    change.update('stock', before.id, { ...row, price });
  } else change.insert('stock', { entry_type: 'ITEM', group: group.id, ...row });
}

function nameOf(group: ItemGroup, line: ItemLine): string {
  return titleCaseItemName(group.name, line.packing_label);
}

function packingProblem(
  group: ItemGroup,
  line: ItemLine,
  packing: string | null | undefined,
  others: readonly ItemLine[],
): string {
  const label = line.packing_label.trim();
  if (!label) return `${nameOf(group, line)}: choose the packing.`;
  if (!packing) return `${label} is not in the packing list (Setup Stock B).`;
  // Labels are compared in compact form, the same form by which the packing list is searched.
  const isTwice = others.some(other => compactCode(other.packing_label) === compactCode(label));
  return isTwice ? `${label} is listed twice: a group has one item per packing.` : '';
}

/** An item without a code, or with the code of another one, may stay as it was. */
function codeProblem(
  group: ItemGroup,
  line: ItemLine,
  before: ItemLine | undefined,
  others: readonly ItemLine[],
): string {
  const code = line.sku.trim();
  // Compared with the saved code as it stands, so an unchanged one passes before the tests for
  // empty and double codes.
  if (code === before?.sku) return '';
  if (!code) return `${nameOf(group, line)}: enter the item code.`;
  // Case does not count, so ab1 and AB1 are the same code. Only packings of this group are
  // compared.
  const isTwice = others.some(other => other.sku.trim().toUpperCase() === code.toUpperCase());
  return isTwice ? `Code ${code} is given to two packings.` : '';
}

/** Whatever moves goods of an item has a batch; a bill of an amount alone has none. */
const IS_USED = `
  SELECT EXISTS (SELECT 1 FROM stock_batches WHERE item = @id)
    OR EXISTS (SELECT 1 FROM invoice_items WHERE product_id = @id)
    OR EXISTS (SELECT 1 FROM inventory_stock_transfers WHERE product = @id)`;

export function removeItem(change: Change, id: string, name: string): void {
  // Refused while anything still refers to the item, as its bills and batches would lose it.
  if (value(change.database, IS_USED, { id })) {
    throw new Refusal(400, `${name} has bills, batches or stock; merge it into another item instead.`);
  }
  // The suppliers' rows for the item go before the item that they name.
  change.deleteWhere('supplier_items', { item: id });
  change.delete('stock', id);
}

/**
 * The left join keeps items without a packing, which get an empty label.
 */
export function savedItems(database: BooksDatabase, group: string): SavedItem[] {
  return rows<SavedItem>(
    database,
    `SELECT item.id, packing, coalesce(label, '') AS packing_label, sku, pieces_per_case, register_page, price,
       purchase_price, sale_price, alternate_sale_price, mrp
     FROM stock item LEFT JOIN packings ON packings.id = packing WHERE "group" = ?`,
    group,
  );
}

function packingIds(database: BooksDatabase): Map<string, string> {
  const rows = tuples<[string, string]>(database, 'SELECT label, id FROM packings');
  // Labels that are alike in compact form share one key, and the later row wins. Whoever looks up
  // a label has to compact it, too.
  return new Map(rows.map(([label, id]) => [compactCode(label), id]));
}

function missingItem(): Refusal {
  return new Refusal(404, 'This item was deleted or merged meanwhile. Choose another.');
}
