import { queryOptions } from '@tanstack/react-query';
import { listItemCompanies, listTechnicalNames } from '@zarvo/native-contract/books/item-names/item-names';
import {
  listCategories,
  listGstRates,
  listItemAlternatives,
  listItems,
} from '@zarvo/native-contract/books/items/items';
import { listPackings } from '@zarvo/native-contract/books/packings/packings';
import { listStockGroups } from '@zarvo/native-contract/books/stock-groups/stock-groups';
import { booksQuery } from '~/runtime/books/call-books';

// What the screens of products read, and every screen that looks items up.

/** The charges of bills are among them: items have the entry type `ITEM`. */
export const itemMastersQuery = booksQuery(listItems);

export const inventoryCategoriesQuery = booksQuery(listCategories);

export const stockGroupsQuery = queryOptions({
  ...booksQuery(listStockGroups),
  select: ({ data }) => data,
});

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

/** Asks for nothing while the id is empty. */
export function alternativesQuery(id: string) {
  return queryOptions({
    ...booksQuery(listItemAlternatives, { parameters: { id } }),
    select: ({ data }) => data,
    enabled: id !== '',
  });
}
