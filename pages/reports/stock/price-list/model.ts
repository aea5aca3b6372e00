import type { StockItem } from '@zarvo/native-contract/books/items/items';
import type { ReportLine, ReportModelResult } from '~/kit/report/report-view';
import type { ItemListSearch } from '../item-list-search';
import { buildItemList, itemCompanyName, itemListName, matchesItemListFilter } from '../item-lists';
import { priceListFigureKeys, priceListSortKeys } from './route';

type PriceListChoices = Pick<ItemListSearch, 'category' | 'company' | 'group' | 'sort' | 'q'>;

export function buildPriceListLines(
  items: readonly StockItem[],
  groupNames: ReadonlyMap<string, string>,
  search: PriceListChoices,
): ReportModelResult {
  const lines = items
    .filter(item => matchesItemListFilter(item, search))
    .map(item => priceLine(item, groupNames));
  const keys = { sortKeys: priceListSortKeys, figureKeys: priceListFigureKeys };
  return buildItemList(lines, search, { ...keys, byCompany: true });
}

function priceLine(item: StockItem, groupNames: ReadonlyMap<string, string>): ReportLine {
  return {
    kind: 'line',
    id: item.id,
    item: item.id,
    name: itemListName(item, groupNames),
    text: { code: item.sku, packing: item.packing_label, company: itemCompanyName(item) },
    figures: { inclusive: item.sale_price, exclusive: item.alternate_sale_price ?? 0, mrp: item.mrp },
  };
}
