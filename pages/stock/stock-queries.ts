import { queryOptions } from '@tanstack/react-query';
import { listItemCompanies, listTechnicalNames } from '@zarvo/native-contract/books/item-names/item-names';
import {
  listBareItems,
  listCategories,
  listGstRates,
  listItemAlternatives,
  listItems,
  type StockItem,
} from '@zarvo/native-contract/books/items/items';
import { listPackings } from '@zarvo/native-contract/books/packings/packings';
import { listStockGroups } from '@zarvo/native-contract/books/stock-groups/stock-groups';
import { compareText } from '@zarvo/values/text-order';
import { booksQuery, callBooks } from '~/runtime/books/call-books';
import { queryClient } from '~/runtime/books/query-cache';

// What the screens of products read, and every screen that looks items up.

/** The charges of bills are among them: items have the entry type `ITEM`. */
export const itemMastersQuery = booksQuery(listItems);

/** The same without their stock, for reports that only name, filter and convert by them. */
export const bareItemsQuery = booksQuery(listBareItems);

const MOST_GROUPS = 200;

/** The items of some groups as they are now: those of a large shop would take a second. */
export function readItemsOf(groups: readonly string[]): Promise<StockItem[]> {
  const ids = [...new Set(groups)];
  // An address has no room for more groups: all items are read then.
  return callBooks(listItems, { query: { groups: ids.length > MOST_GROUPS ? '' : ids.join() } });
}

/**
 * Shows newer items in place of those that the screens have, until the whole list has come anew. Items of `wholeGroup`
 * that aren't among them are gone.
 */
export function showItems(newer: readonly StockItem[], wholeGroup = ''): void {
  const ids = new Set(newer.map(({ id }) => id));
  const stays = ({ id, group }: StockItem) => !ids.has(id) && !(wholeGroup && group === wholeGroup);
  queryClient.setQueryData<StockItem[]>(
    itemMastersQuery.queryKey,
    items => items && [...items.filter(stays), ...newer].sort((a, b) => compareText(a.name, b.name)),
  );
}

export const inventoryCategoriesQuery = booksQuery(listCategories);

export const stockGroupsQuery = queryOptions({
  ...booksQuery(listStockGroups),
  select: ({ data }) => data,
});

/** What a report that can't be without a category begins with: the first of the categories that has goods. */
export const firstCategoryQueries = [inventoryCategoriesQuery, stockGroupsQuery] as const;

export const packingsQuery = queryOptions({ ...booksQuery(listPackings), select: ({ data }) => data });

export const itemCompaniesQuery = queryOptions({
  ...booksQuery(listItemCompanies),
  select: ({ data }) => data,
});

export const technicalNamesQuery = queryOptions({
  ...booksQuery(listTechnicalNames),
  select: ({ data }) => data,
});

export const gstRatesQuery = queryOptions({ ...booksQuery(listGstRates), select: ({ data }) => data });

/** The items that can stand in for another. Nothing is asked for while the id is empty. */
export function alternativesQuery(id: string) {
  return queryOptions({
    ...booksQuery(listItemAlternatives, { parameters: { id } }),
    select: ({ data }) => data,
    enabled: id !== '',
  });
}
