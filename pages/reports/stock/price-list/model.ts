import type { StockItem } from '@zarvo/native-contract/books/items/items';
import {
  buildVariantView,
  type ReportLine,
  type ReportModelResult,
  reportLineMatcher,
} from '~/kit/report/report-view';
import type { ItemListSearch } from '../item-list-search';
import {
  companyGrouping,
  itemCompanyName,
  itemLineFallbackOrder,
  itemListName,
  matchesItemListFilter,
} from '../item-lists';
import { priceListFigureKeys, priceListSortKeys } from './route';

type PriceListChoices = Pick<ItemListSearch, 'category' | 'company' | 'group' | 'sort' | 'q'>;

export function buildPriceListLines(
  items: readonly StockItem[],
  groupNames: ReadonlyMap<string, string>,
  search: PriceListChoices,
): ReportModelResult {
  const isFound = search.q ? reportLineMatcher(search.q) : () => true;
  const lines = items
    .filter(item => matchesItemListFilter(item, search))
    .map(item => priceLine(item, groupNames))
    .filter(isFound);
  return buildVariantView(lines, {
    sort: search.sort,
    sortKeys: priceListSortKeys,
    figureKeys: priceListFigureKeys,
    sumKeys: [],
    fallback: itemLineFallbackOrder,
    group: companyGrouping,
  });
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
