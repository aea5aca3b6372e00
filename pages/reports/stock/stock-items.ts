import { useQuery } from '@tanstack/react-query';
import type { StockItem } from '@zarvo/native-contract/books/items/items';
import { useMemo } from 'react';
import { requiredCategoryGate, useDefaultCategory } from '~/kit/report/category-choice';
import type { SearchPatch } from '~/kit/report/report-search';
import { distinctNames } from '~/kit/report/report-view';
import { useCompanyInfo } from '~/runtime/company/company-info';
import { inventoryCategoriesQuery, itemMastersQuery } from '~/stock/stock-queries';

const NO_ITEMS: readonly StockItem[] = [];
const NO_CATEGORIES: readonly { id: string; name: string }[] = [];

export interface StockItems {
  /** Without the charges of bills. */
  items: readonly StockItem[];
  info: ReadonlyMap<string, StockItem>;
  loading: boolean;
}

/** The items that a stock report filters by their masters. */
export function useStockItems(): StockItems {
  const { data = NO_ITEMS, isPending } = useQuery(itemMastersQuery);
  return useMemo(() => {
    const items = data.filter(item => item.entry_type === 'ITEM');
    return { items, info: new Map(items.map(item => [item.id, item])), loading: isPending };
  }, [data, isPending]);
}

export function useCategories() {
  const { data: categories = NO_CATEGORIES, isPending } = useQuery(inventoryCategoriesQuery);
  return {
    categories,
    loading: isPending,
    /** "* All" for none, and for one that is gone. */
    nameOf: (id: string) => categories.find(category => category.id === id)?.name ?? '* All',
  };
}

/** Stands in the address where the user wants all categories in place of a register's own. */
const ALL_CATEGORIES = 'all';

/** Who hands a register to an inspector at once gives what it is for: it begins with its own category. */
export function useOwnCategories(chosen: readonly string[], isOwn: (name: string) => boolean) {
  const { categories, loading } = useCategories();
  const inForce = useMemo(() => {
    if (chosen.length) return chosen.filter(id => id !== ALL_CATEGORIES);
    return categories.filter(({ name }) => isOwn(name)).map(({ id }) => id);
  }, [chosen, categories, isOwn]);
  return { chosen: inForce, isKnown: chosen.length > 0 || !loading };
}

const NONE: readonly string[] = [];
const neverOwn = () => false;

/** The same for a register of one category; `keep` tells what the address has of the user's choice. */
export function useRegisterCategory(chosen: string, isOwn: (name: string) => boolean = neverOwn) {
  const { categories } = useCategories();
  const choices = useMemo(() => (chosen ? [chosen] : NONE), [chosen]);
  const own = useOwnCategories(choices, isOwn);
  return {
    categories,
    /** Empty for all. */
    category: own.chosen[0] ?? '',
    isKnown: isOwn === neverOwn || own.isKnown,
    keep: (category: string) => category || (isOwn === neverOwn ? '' : ALL_CATEGORIES),
  };
}

/** What the address keeps of a register's categories, none of which stand for all. */
export function keptCategories(chosen: readonly string[]): string[] {
  return chosen.length ? [...chosen] : [ALL_CATEGORIES];
}

/** For a report that can't be without a category: `gate` goes to its screen, over the state of the answer. */
export function useRequiredCategory(category: string, patch: SearchPatch<{ category: string }>) {
  const known = useQuery(inventoryCategoriesQuery);
  const items = useQuery({ ...itemMastersQuery, enabled: !category });
  // A shop for seeds has no use for an empty list of pesticides.
  const hasGoods = useMemo(() => {
    const filled = new Set(items.data?.map(item => (item.entry_type === 'ITEM' ? item.category : '')));
    return ({ id }: { id: string }) => filled.has(id);
  }, [items.data]);
  useDefaultCategory(category, category || !items.isPending ? known.data : undefined, patch, hasGoods);
  const { waiting, ...failure } = requiredCategoryGate(category, known);
  return { ...useCategories(), gate: category ? {} : { loading: waiting, ...failure } };
}

const NO_PARTICULARS: ReadonlyMap<string, string> = new Map();

/** What papers tell of the company, such as its licences. */
export function useCompanyParticulars(): ReadonlyMap<string, string> {
  return useCompanyInfo().data?.map ?? NO_PARTICULARS;
}

type NamedField = 'company_name' | 'technical_name' | 'tax_group';

/** The names that these items have, for a choice among them. */
export function itemNames(items: readonly StockItem[], field: NamedField): string[] {
  return distinctNames(items.map(item => item[field]));
}
