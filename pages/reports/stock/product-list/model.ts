import type { StockItem } from '@zarvo/native-contract/books/items/items';
import type { StockBoardRow } from '@zarvo/native-contract/books/reports/stock/stock-board';
import { compareText } from '@zarvo/values/text-order';
import type { ColumnTable } from '~/kit/report/list-columns';
import type { ReportLine, ReportModelResult } from '~/kit/report/report-view';
import { buildItemList, itemCompanyName, itemListName, matchesItemListFilter } from '../item-lists';
import { type ProductListSearch, productListSortKeys } from './route';

type ProductListChoices = Omit<ProductListSearch, 'date' | 'hide' | 'sel' | 'fold' | 'at'>;

type BoardRow = Pick<
  StockBoardRow,
  'item_id' | 'opening_stock' | 'inward_qty' | 'outward_qty' | 'quantity_on_hand'
>;

export function buildProductListLines(
  items: readonly StockItem[],
  stock: readonly BoardRow[],
  groupNames: ReadonlyMap<string, string>,
  search: ProductListChoices,
  table: ColumnTable<ReportLine>,
): ReportModelResult {
  const { show, order } = search;
  const chosen = items.filter(item => matchesItemListFilter(item, search));
  const linesOf = {
    products: () => stockLines(chosen, stock, groupNames),
    technical: () => groupLines(chosen, groupNames),
    both: () => chosen.map(item => listLine(item, { name: item.name, figures: { mrp: item.mrp } })),
  }[show];
  return buildItemList(linesOf(), search, {
    sortKeys: productListSortKeys,
    table,
    byCompany: order === 'company',
  });
}

function listLine(item: StockItem, own: Partial<ReportLine>): ReportLine {
  const text = { company: itemCompanyName(item), technical: item.technical_name.trim() };
  return { kind: 'line', id: item.id, item: item.id, name: item.name, text, figures: {}, ...own };
}

/** The lines of items with stock or movement in the year up to the day. */
function stockLines(
  items: readonly StockItem[],
  stock: readonly BoardRow[],
  groupNames: ReadonlyMap<string, string>,
): ReportLine[] {
  const rows = new Map(stock.filter(hasStock).map(row => [row.item_id, row]));
  return items.flatMap(item => {
    const row = rows.get(item.id);
    if (!row) return [];
    const line = listLine(item, {
      name: itemListName(item, groupNames),
      figures: { closing: row.quantity_on_hand },
    });
    return { ...line, text: { ...line.text, packing: item.packing_label.trim() } };
  });
}

function hasStock({ opening_stock, inward_qty, outward_qty, quantity_on_hand }: BoardRow): boolean {
  return [opening_stock, inward_qty, outward_qty, quantity_on_hand].some(quantity => quantity !== 0);
}

/** One line for each group; its technical name is that of all its packings. */
function groupLines(items: readonly StockItem[], groupNames: ReadonlyMap<string, string>): ReportLine[] {
  const lines = new Map<string, ReportLine>();
  for (const item of items.toSorted((a, b) => compareText(a.name, b.name))) {
    const id = item.group || `item:${item.id}`;
    if (!lines.has(id)) lines.set(id, listLine(item, { id, name: itemListName(item, groupNames) }));
  }
  return [...lines.values()];
}
