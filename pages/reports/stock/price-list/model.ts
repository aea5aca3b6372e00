/*
 * Builds the view of the price list from the stock items. Items that fit the choices become lines
 * with three prices, and the shared item list builder arranges them by company. After that it is
 * worked out whether the optional price columns have anything to show, which needs the finished
 * view.
 */
import { salePrice } from '@zarvo/bill-model/item-line';
import type { StockItem } from '@zarvo/native-contract/books/items/items';
import { filledBy } from '~/kit/report/filled';
import type { ColumnTable } from '~/kit/report/list-columns';
import type { ReportLine, ReportModelResult } from '~/kit/report/report-view';
import type { ItemListSearch } from '../item-list-search';
import { buildItemList, itemCompanyName, itemListName, matchesItemListFilter } from '../item-lists';
import { priceListSortKeys } from './route';

type PriceListChoices = Pick<ItemListSearch, 'category' | 'company' | 'group' | 'sort' | 'q'>;

export function buildPriceListLines(
  items: readonly StockItem[],
  groupNames: ReadonlyMap<string, string>,
  search: PriceListChoices,
  table: ColumnTable<ReportLine>,
): ReportModelResult {
  const lines = items
    .filter(item => matchesItemListFilter(item, search))
    .map(item => priceLine(item, groupNames));
  // The filters above have already run, so the builder gets only matching items; `search` is
  // passed on for the choices it still needs.
  const view = buildItemList(lines, search, { sortKeys: priceListSortKeys, table, byCompany: true });
  // A price counts as filled only above zero, so an item with an `mrp` of 0 is treated like one
  // without. Both the lines before the builder and those left in the view are handed over for the
  // test.
  const priced = (key: string) => filledBy(lines, view.lines, ({ figures }) => (figures[key] ?? 0) > 0);
  return { ...view, filled: { exclusive: priced('exclusive'), mrp: priced('mrp') } };
}

/**
 * Only a null or undefined price before tax becomes 0 here. The company text has no column of its
 * own in the table.
 */
function priceLine(item: StockItem, groupNames: ReadonlyMap<string, string>): ReportLine {
  return {
    kind: 'line',
    id: item.id,
    item: item.id,
    name: itemListName(item, groupNames),
    text: { code: item.sku, packing: item.packing_label, company: itemCompanyName(item) },
    figures: {
      inclusive: salePrice(item).included,
      exclusive: item.alternate_sale_price ?? 0,
      mrp: item.mrp,
    },
  };
}
