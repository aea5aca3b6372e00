/*
 * Defines the form's particulars, its search and its route. The search holds just what was typed,
 * and an empty text means that the company's value counts.
 */
import { createRoute } from '@tanstack/react-router';
import { AppRoute } from '~/runtime/routes/app-route';
import { screenSearch } from '~/runtime/routes/screen-search';
import { type RawSearch, searchDateText, searchText } from '~/runtime/search/search-readers';

export interface FormXParticulars {
  owner: string;
  /** The name of the owner's father or mother. */
  parent: string;
  address: string;
  place: string;
}

/**
 * The date stands apart from the particulars because it isn't among those kept for the company.
 */
export interface FormXSearch extends FormXParticulars {
  date: string;
}

/**
 * The screen also calls this with an empty object to get a cleared search after keeping the
 * particulars.
 */
export function parseFormXSearch(search: RawSearch): FormXSearch {
  return {
    owner: searchText(search.owner),
    parent: searchText(search.parent),
    address: searchText(search.address),
    place: searchText(search.place),
    date: searchDateText(search.date),
  };
}

export const AppReportsStockReportsFormXRoute = createRoute({
  getParentRoute: () => AppRoute,
  path: '/reports/stock-reports/form-x',
  ...screenSearch(parseFormXSearch),
});
