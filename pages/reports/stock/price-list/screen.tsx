/*
 * Shows the sale prices of the items under their companies. The search from the page address and
 * the loaded item lists go into the model, and its view feeds the table, the counts and the print.
 * Company, category, group and find all work on the loaded items, so changing them sends no new
 * query from here.
 */
import { counted } from '@zarvo/values/format';
import { useMemo } from 'react';
import { useSearchPatch } from '~/kit/report/report-search';
import { isGroupRow } from '~/kit/report/report-view';
import { StockVariantScreen } from '~/kit/report/stock-variant-screen';
import { ItemListChoices, itemListNotes, useItemLists, useOpenGroup } from '../item-list-choices';
import { UNKNOWN_COMPANY_LABEL } from '../item-lists';
import { priceListColumns, priceListPaper } from './columns';
import { buildPriceListLines } from './model';
import {
  parsePriceListSearch,
  priceListOptionalColumns,
  priceListSortKeys,
  AppStockPriceListRoute as Route,
} from './route';

export function Screen() {
  const search = Route.useSearch();
  const { category, company, group, sort, q } = search;
  const patch = useSearchPatch(parsePriceListSearch);
  const lists = useItemLists();
  const { items, groupNames } = lists;
  // Gets all items and not just the visible ones, and returns the function that the Enter key uses
  // below.
  const openGroup = useOpenGroup(items);
  // The column table is a module constant and so is no dependency. The choices are listed singly,
  // so marking a row is in itself no reason to build the view again.
  const view = useMemo(
    () => buildPriceListLines(items, groupNames, { category, company, group, sort, q }, priceListColumns),
    [items, groupNames, category, company, group, sort, q],
  );
  // `view.rows` holds the headings along with the items, while `view.lines` is used for the item
  // count. With 2 headings and 30 lines the status tells of 30 items and 2 companies.
  const companies = view.rows.filter(isGroupRow).length;

  // The empty text depends on the loaded items, so books without items read differently from
  // choices that match none. A heading does nothing on opening, as it stands for no item. The
  // notes for the paper are made at print time from the current search and lists.
  return (
    <StockVariantScreen
      title="Company Price List"
      help={HELP}
      prefix="price-list"
      search={search}
      patch={patch}
      fields={<ItemListChoices prefix="price-list" autoFocus={!search.at} {...{ search, patch, lists }} />}
      things="items"
      table={priceListColumns}
      view={view}
      sortKeys={priceListSortKeys}
      hideable={priceListOptionalColumns}
      {...lists.state}
      emptyText={items.length ? 'No items match these choices.' : 'No items yet.'}
      totalLabel={counted(view.lines.length, 'item')}
      status={
        <span>
          {counted(view.lines.length, 'item')} of {counted(companies, 'company')}
        </span>
      }
      onOpen={row => {
        if (!isGroupRow(row)) openGroup(row.item);
      }}
      openLabel="Open group"
      jumpLabel="Jump to item"
      prints={printed => [priceListPaper(printed, search, itemListNotes(search, lists))]}
    />
  );
}

/**
 * Uses the same constant for the unknown company as the item lists do, so help and headings cannot
 * differ in that name.
 */
const HELP = (
  <>
    <p>
      The sale prices of the items, company-wise: each item with its price including GST, its price before GST
      and its MRP, under its company ({UNKNOWN_COMPANY_LABEL} for groups without one). Columns no item records
      are left out.
    </p>
    <p>
      Company, Category and Group narrow the list; Find narrows it further. Click a column title to sort
      within the companies; the page address keeps every choice. F2 marks items; F10 then prints only the
      marked items. Enter opens the item's group. Prices are changed quickest in Items (3 A).
    </p>
  </>
);
