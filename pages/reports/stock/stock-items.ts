import { useQuery } from '@tanstack/react-query';
import type { BareItem, StockItem } from '@zarvo/native-contract/books/items/items';
import { useMemo } from 'react';
import { requiredCategoryGate, useDefaultCategory } from '~/kit/report/category-choice';
import type { AnswerState, ShownQuery } from '~/kit/report/report-answer';
import type { SearchPatch } from '~/kit/report/report-search';
import { distinctNames } from '~/kit/report/report-view';
import { useCompanyInfo } from '~/runtime/company/company-info';
import {
  bareItemsQuery,
  inventoryCategoriesQuery,
  itemMastersQuery,
  stockGroupsQuery,
} from '~/stock/stock-queries';

const NO_ITEMS: readonly never[] = [];
const NO_CATEGORIES: readonly { id: string; name: string }[] = [];

export interface KnownItems<Item = BareItem> {
  /** The items, without the charges of bills. */
  items: readonly Item[];
  info: ReadonlyMap<string, Item>;
  loading: boolean;
  error: Error | null;
  retry: () => void;
}

/**
 * The state of a report that chooses its lines by their items. Until these have come nobody knows that no line is left,
 * and without them nobody ever does.
 */
export function stateWithItems<State extends Omit<AnswerState, 'loading'> & { loading: unknown }>(
  state: State,
  items: Pick<KnownItems, 'loading' | 'error' | 'retry'>,
  { lines }: { lines: readonly unknown[] },
): State {
  if (state.error) return state;
  if (items.error) return { ...state, error: items.error, retry: items.retry };
  return { ...state, loading: state.loading || (items.loading && lines.length === 0) };
}

/**
 * The items that a report names, filters or converts by their masters. Where they are only there to choose from, they
 * aren't `wanted` before the report has come: so long a list would hold it up.
 */
export function useBareItems(wanted = true): KnownItems {
  return useKnownItems(bareItemsQuery, wanted);
}

/** The same with their stock and their batches: twice as much to read. */
export function useStockItems(wanted = true): KnownItems<StockItem> {
  return useKnownItems(itemMastersQuery, wanted);
}

function useKnownItems<Item extends BareItem>(query: ShownQuery<Item[]>, wanted: boolean): KnownItems<Item> {
  const { data = NO_ITEMS, isPending, error, refetch } = useQuery({ ...query, enabled: wanted });
  return useMemo(() => {
    const items = data.filter(item => item.entry_type === 'ITEM');
    return {
      items,
      info: new Map(items.map(item => [item.id, item])),
      loading: isPending,
      error,
      retry: () => void refetch(),
    };
  }, [data, isPending, error, refetch]);
}

export function useCategories() {
  const { data: categories = NO_CATEGORIES, isPending } = useQuery(inventoryCategoriesQuery);
  return {
    categories,
    loading: isPending,
    /** Finds the name of a category; "* All" for none, and for one that is gone. */
    nameOf: (id: string) => categories.find(category => category.id === id)?.name ?? '* All',
  };
}

/** Stands in the address where the user wants all categories in place of a register's own. */
const ALL_CATEGORIES = 'all';

/**
 * The categories of a register. It begins with its own: whoever hands it to an inspector at once then gives what it is
 * for.
 */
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

/** As `useOwnCategories`, for a register of one category; `keep` tells what the address has of the user's choice. */
export function useRegisterCategory(chosen: string, isOwn: (name: string) => boolean = neverOwn) {
  const { categories } = useCategories();
  const choices = useMemo(() => (chosen ? [chosen] : NONE), [chosen]);
  const own = useOwnCategories(choices, isOwn);
  return {
    categories,
    /** The id of the category; empty for all. */
    category: own.chosen[0] ?? '',
    isKnown: isOwn === neverOwn || own.isKnown,
    keep: (category: string) => category || (isOwn === neverOwn ? '' : ALL_CATEGORIES),
  };
}

/** The choice of categories as the address keeps it, where none chosen stands for all. */
export function keptCategories(chosen: readonly string[]): string[] {
  return chosen.length ? [...chosen] : [ALL_CATEGORIES];
}

/**
 * The category of a report that can't be without one: the chosen one, else the first that has goods, since a shop for
 * seeds has no use for an empty list of pesticides. `gate` goes to its screen, over the state of the answer.
 */
export function useRequiredCategory(chosen: string, patch: SearchPatch<{ category: string }>) {
  const known = useQuery(inventoryCategoriesQuery);
  const groups = useQuery({ ...stockGroupsQuery, enabled: !chosen });
  const filled = useMemo(
    () => new Set(groups.data?.map(({ items, category }) => (items > 0 ? category : ''))),
    [groups.data],
  );
  const offered = chosen || !groups.isPending ? known.data : undefined;
  const category = useDefaultCategory(chosen, offered, patch, ({ id }) => filled.has(id));
  const { waiting, ...failure } = requiredCategoryGate(category, known);
  return { ...useCategories(), category, gate: category ? {} : { loading: waiting, ...failure } };
}

const NO_PARTICULARS: ReadonlyMap<string, string> = new Map();

/** The particulars of the company that papers tell, such as its licences. */
export function useCompanyParticulars(): ReadonlyMap<string, string> {
  return useCompanyInfo().data?.map ?? NO_PARTICULARS;
}

/** The names of the companies whose goods the shop has, of one category or of all. */
export function useCompanyNames(category: string): string[] {
  const { data: groups } = useQuery(stockGroupsQuery);
  return useMemo(() => {
    const ofCategory = groups?.filter(group => group.items > 0 && (!category || group.category === category));
    return distinctNames((ofCategory ?? []).map(({ company_name }) => company_name));
  }, [groups, category]);
}

type NamedField = 'company_name' | 'technical_name' | 'tax_group';

/** The names that these items have, for a choice among them. */
export function itemNames(items: readonly BareItem[], field: NamedField): string[] {
  return distinctNames(items.map(item => item[field]));
}
