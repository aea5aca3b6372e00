import type { ItemLine, StockItem } from '@zarvo/native-contract/books/items/items';
import { checkItemPrices } from '@zarvo/values/item-prices';
import { onceEach } from '@zarvo/values/once-each';
import { compareText } from '@zarvo/values/text-order';
import { rowMatcher } from '~/kit/choose/fuzzy-search';
import { type EditRefusal, isRefusal } from '~/kit/edit-grid/column';
import { itemLineOf, MOST_PER_CASE, parseFigureCell, parseMoneyCell } from '../item-line';

/** What the grid changes of an item; all else belongs to its group or to its stock. */
type ItemCells = Pick<
  ItemLine,
  'sku' | 'pieces_per_case' | 'purchase_price' | 'sale_price' | 'alternate_sale_price' | 'mrp'
>;

export type ItemCell = keyof ItemCells;
const itemCells = [
  'sku',
  'pieces_per_case',
  'purchase_price',
  'sale_price',
  'alternate_sale_price',
  'mrp',
] as const satisfies readonly ItemCell[];

/** Whether a cell was changed. A price that isn't set counts as 0. */
export function isCellChanged({ item, changes }: ItemRow, key: string): boolean {
  const cell = itemCells.find(name => name === key);
  return cell !== undefined && cell in changes && (changes[cell] || 0) !== (item[cell] || 0);
}

export interface ItemRow {
  /** The item as the books have it. */
  item: StockItem;
  changes: Partial<ItemCells>;
}

export const itemRowIdentity = {
  rowKey: ({ item }: ItemRow) => item.id,
  titleOf: ({ item }: ItemRow) => item.name,
  /** Whether the item has all that was typed: somebody else may have saved the same. */
  isSame: ({ item, changes }: ItemRow) => itemCells.every(cell => !isCellChanged({ item, changes }, cell)),
  whenGone: (row: ItemRow) => row,
};

const itemRow = onceEach((item: StockItem): ItemRow => ({ item, changes: {} }));

export function itemRows(items: readonly StockItem[]): ItemRow[] {
  return items
    .filter(({ entry_type }) => entry_type === 'ITEM')
    .map(itemRow)
    .sort((a, b) => compareText(a.item.name, b.item.name));
}

/** The filter by which Find looks for items. */
export const matchItems = rowMatcher((item: StockItem) => [
  item.name,
  item.sku,
  item.company_name,
  item.technical_name,
  item.product_name,
  item.packing_label,
  item.hsn,
]);

const LONGEST_CODE = 20;

/** The row with a typed text in one of its cells. What the books have already is no change. */
export function typeItemCell(
  row: ItemRow,
  cell: ItemCell,
  title: string,
  text: string,
): ItemRow | EditRefusal {
  const value = parseItemCell(cell, title, text);
  if (isRefusal(value)) return value;
  const typed = { ...row, changes: { ...row.changes, [cell]: value } };
  if (!isCellChanged(typed, cell)) delete typed.changes[cell];
  return typed;
}

function parseItemCell(cell: ItemCell, title: string, text: string): string | number | null | EditRefusal {
  if (cell === 'sku') {
    const code = text.trim();
    return code.length > LONGEST_CODE ? { error: `Code can have up to ${LONGEST_CODE} characters.` } : code;
  }
  const isCount = cell === 'pieces_per_case';
  const figure = isCount ? parseFigureCell(title, text, MOST_PER_CASE) : parseMoneyCell(title, text);
  if (isRefusal(figure)) return figure;
  if (cell === 'alternate_sale_price') return figure;
  if (cell === 'purchase_price') return figure ?? 0;
  if (figure === null) return { error: `${title} must be a number of 0 or more.` };
  return isCount && !Number.isInteger(figure) ? { error: `${title} must be a whole number.` } : figure;
}

/** The whole line to save: what wasn't changed here stays as the books have it. */
export function itemSaveBody({ item, changes }: ItemRow): ItemLine {
  return itemLineOf({ ...item, ...changes });
}

/** Why an item can't be saved; empty when it can. */
export function checkItemRow(row: ItemRow): string {
  const { item } = row;
  const line = itemSaveBody(row);
  const problem = checkItemPrices(item.name, line, item);
  return problem || (item.sku && !line.sku ? `${item.name}: enter the item code.` : '');
}
