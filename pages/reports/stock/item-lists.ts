import { compareCodeOrder, compareText } from '@zarvo/values/text-order';
import type { ColumnTable } from '~/kit/report/list-columns';
import { type ReportLine, type ReportModelResult, reportLineMatcher } from '~/kit/report/report-view';
import { buildVariantView, type VariantGrouping } from '~/kit/report/variant-view';
import type { ItemListSearch } from './item-list-search';

/** What the lists read of a stock item. */
export interface ListedItem {
  name: string;
  entry_type: string;
  /** The id of the item's stock group. */
  group: string;
  product_name?: string | null;
  company_name?: string | null;
  category: string;
}

export const UNKNOWN_COMPANY_LABEL = '* Unknown';

/** Whether an item is a product that the choices leave. Charges on bills stand in the same table, and are none. */
export function matchesItemListFilter(
  item: ListedItem,
  { category, company, group }: Pick<ItemListSearch, 'category' | 'company' | 'group'>,
): boolean {
  return (
    item.entry_type === 'ITEM' &&
    (category === '' || category === item.category) &&
    (company.length === 0 || company.includes(itemCompanyName(item))) &&
    (group.length === 0 || group.includes(item.group))
  );
}

export function itemCompanyName(item: Pick<ListedItem, 'company_name'>): string {
  return item.company_name?.trim() ?? '';
}

export function itemListName(item: ListedItem, groupNames: ReadonlyMap<string, string>): string {
  return item.product_name?.trim() || groupNames.get(item.group) || item.name;
}

const companyGrouping: VariantGrouping = {
  of: line => line.text.company ?? '',
  label: company => company || UNKNOWN_COMPANY_LABEL,
};

interface ItemListOptions {
  sortKeys: readonly string[];
  table: ColumnTable<ReportLine>;
  byCompany: boolean;
}

/** The lines that Find finds, in the order that these lists have in common. */
export function buildItemList(
  lines: readonly ReportLine[],
  { sort, q }: Pick<ItemListSearch, 'sort' | 'q'>,
  { byCompany, ...options }: ItemListOptions,
): ReportModelResult {
  return buildVariantView(lines.filter(reportLineMatcher(q)), {
    ...options,
    sort,
    fallback: itemLineFallbackOrder,
    group: byCompany ? companyGrouping : undefined,
  });
}

function itemLineFallbackOrder(a: ReportLine, b: ReportLine): number {
  return (
    compareText(a.name, b.name) ||
    compareText(a.text.packing ?? '', b.text.packing ?? '') ||
    compareCodeOrder(a.id, b.id)
  );
}
