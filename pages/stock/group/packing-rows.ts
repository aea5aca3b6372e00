import type { ItemLine, StockItem } from '@zarvo/native-contract/books/items/items';
import type { Packing } from '@zarvo/native-contract/books/packings/packings';
import { compactCode } from '@zarvo/values/item-name';
import { compareText } from '@zarvo/values/text-order';
import { newRowId } from '~/kit/edit-grid/new-row';
import { isItemLineChanged, isItemLineField, itemLineOf } from '../item-line';

export interface GroupPackingRow extends ItemLine {
  key: string;
  /** The packing as it stands in the books; missing for a new one. */
  saved?: StockItem;
  deleted: boolean;
}

export const packingIdentity = {
  rowKey: ({ key }: GroupPackingRow) => key,
  titleOf: ({ saved, packing_label }: GroupPackingRow) => saved?.name ?? packing_label,
  isSame: (row: GroupPackingRow) => !isPackingChanged(row),
  whenGone: (row: GroupPackingRow) => (row.deleted ? null : row),
};

export function blankPackingRow(): GroupPackingRow {
  return {
    key: newRowId(),
    packing_label: '',
    sku: '',
    pieces_per_case: 0,
    register_page: '',
    price: 0,
    purchase_price: 0,
    sale_price: 0,
    alternate_sale_price: null,
    mrp: 0,
    deleted: false,
  };
}

/** The items of a group in the order of the packings list. */
export function groupPackingRows(
  items: readonly StockItem[],
  packings: readonly Packing[],
): GroupPackingRow[] {
  const places = new Map(packings.map(({ label }, place) => [compactCode(label), place]));
  const placeOf = ({ packing_label }: StockItem) => places.get(compactCode(packing_label)) ?? packings.length;
  return items
    .toSorted((a, b) => placeOf(a) - placeOf(b) || compareText(a.packing_label, b.packing_label))
    .map(item => ({ ...itemLineOf(item), key: item.id, saved: item, deleted: false }));
}

/** Whether a save has something to do for the row. */
export function isPackingChanged(row: GroupPackingRow): boolean {
  const { saved, deleted } = row;
  if (!saved) return !isBlankPackingRow(row);
  return deleted || isItemLineChanged(row, saved);
}

/** Whether a line was added and never filled in: saving passes it over. */
export function isBlankPackingRow(row: GroupPackingRow): boolean {
  if (row.saved) return false;
  const texts = [row.packing_label, row.sku, row.register_page];
  const figures = [row.pieces_per_case, row.price, row.purchase_price, row.sale_price, row.mrp];
  return !texts.some(text => text.trim()) && !figures.some(Boolean) && row.alternate_sale_price === null;
}

/** Whether a cell holds something that isn't saved. Of a new or deleted packing, only the name's cell says so. */
export function isPackingCellChanged({ saved, deleted, ...line }: GroupPackingRow, column: string): boolean {
  if (!saved || deleted) return column === 'packing_label';
  return isItemLineField(column) && line[column] !== saved[column];
}

/** The rows that a save leaves in the group. */
export function keptPackingRows(rows: readonly GroupPackingRow[]): GroupPackingRow[] {
  return rows.filter(row => !row.deleted && !isBlankPackingRow(row));
}
