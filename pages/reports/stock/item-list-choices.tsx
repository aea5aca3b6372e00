/*
 * Loads stock items, groups and companies through queries and lets the reader narrow a list by
 * company, category and group. The object that the hook returns serves both the choice fields and
 * the notes for paper. A choice isn't kept in state here: patch writes it to the search, and it
 * comes back as a prop. Opening an item finds its group first, then remembers the way back, then
 * navigates.
 */
import { useQuery } from '@tanstack/react-query';
import { useNavigate, useRouter } from '@tanstack/react-router';
import type { ListedName } from '@zarvo/native-contract/books/item-names/item-names';
import type { StockItem } from '@zarvo/native-contract/books/items/items';
import type { StockGroup } from '@zarvo/native-contract/books/stock-groups/stock-groups';
import { useMemo } from 'react';
import { optionsOf } from '~/kit/choose/options-of';
import { CategorySelect } from '~/kit/report/category-choice';
import type { SearchPatch } from '~/kit/report/report-search';
import { rememberRegister } from '~/runtime/navigation/register-return';
import { itemCompaniesQuery, itemMastersQuery, stockGroupsQuery } from '~/stock/stock-queries';
import type { ItemListSearch } from './item-list-search';
import { NamesSelect } from './stock-fields';
import { useCategories } from './stock-items';

const NO_ITEMS: readonly StockItem[] = [];
/**
 * One array for the whole module, so that listed keeps its identity while the groups have no data.
 * A literal [] in the hook would be new on each render, and useMemo would rebuild the map each
 * time.
 */
const NO_GROUPS: readonly StockGroup[] = [];
const NO_COMPANIES: readonly ListedName[] = [];

/** The lists that the price list and the product list are made from. */
export function useItemLists() {
  const items = useQuery(itemMastersQuery);
  const groups = useQuery(stockGroupsQuery);
  const companies = useQuery(itemCompaniesQuery);
  const { categories, nameOf } = useCategories();
  const { data: listed = NO_GROUPS } = groups;
  const groupNames = useMemo(() => new Map(listed.map(({ id, name }) => [id, name])), [listed]);
  return {
    items: items.data ?? NO_ITEMS,
    groups: listed,
    groupNames,
    companies: companies.data ?? NO_COMPANIES,
    categories,
    categoryOf: nameOf,
    state: {
      loading: items.isPending || groups.isPending,
      updating: items.isFetching && !items.isPending,
      error: items.error ?? groups.error,
      // Asks again for what failed and nothing else: where the groups fail and the items load, the
      // items aren't fetched a second time.
      retry: () => {
        if (items.error) void items.refetch();
        if (groups.error) void groups.refetch();
      },
    },
  };
}

export type ItemLists = ReturnType<typeof useItemLists>;

export interface ItemListNotes {
  /** The name of the category; "* All" for none. */
  category: string;
  companies: string;
  /**
   * Names joined by commas, with the bare id where a group's name isn't known; empty when no group
   * is chosen.
   */
  groups: string;
}

interface ItemListChoicesProps {
  prefix: string;
  search: ItemListSearch;
  patch: SearchPatch<ItemListSearch>;
  lists: ItemLists;
  autoFocus?: boolean;
}

export function ItemListChoices({ prefix, search, patch, lists, autoFocus }: ItemListChoicesProps) {
  const { category, company, group } = search;
  const { groups, companies, categories, state } = lists;
  // A chosen group stays on offer even when its category doesn't fit, or the field would hold a
  // value without an option. With category 'c1' and group ['g9'] in the search, where g9 belongs
  // to 'c2', g9 is still listed beside the groups of 'c1'.
  const offered = groups.filter(
    ({ id, ...of }) => !category || of.category === category || group.includes(id),
  );
  return (
    <>
      <NamesSelect
        label="Company"
        autoFocus={autoFocus}
        options={companies.map(({ name }) => name)}
        value={company}
        loading={state.loading}
        onChange={value => void patch({ company: value, sel: [], at: '' })}
      />
      <CategorySelect
        id={`${prefix}-category`}
        value={category}
        categories={categories}
        all
        onChange={value => void patch({ category: value, group: [], sel: [], at: '' })}
      />
      <NamesSelect
        label="Group"
        options={optionsOf(offered)}
        value={group}
        loading={state.loading}
        onChange={value => void patch({ group: value, sel: [], at: '' })}
      />
    </>
  );
}

/** What paper says of these choices. */
export function itemListNotes({ category, company, group }: ItemListSearch, lists: ItemLists): ItemListNotes {
  return {
    category: lists.categoryOf(category),
    companies: company.join(', '),
    groups: group.map(id => lists.groupNames.get(id) ?? id).join(', '),
  };
}

/** Opens an item in its group; the way back then leads to the list. */
export function useOpenGroup(items: readonly StockItem[]): (item: string) => void {
  const router = useRouter();
  const navigate = useNavigate();
  return id => {
    // An id that isn't among the items, or an item with an empty group, opens nothing.
    const group = items.find(item => item.id === id)?.group;
    if (!group) return;
    // This comes before navigate, while the router still stands at the list that the way back
    // leads to.
    rememberRegister(router, group);
    void navigate({ to: '/stock/groups/$groupId', params: { groupId: group }, search: { item: id } });
  };
}
