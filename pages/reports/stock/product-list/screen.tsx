import { getStockBoard, type StockBoardRow } from '@zarvo/native-contract/books/reports/stock/stock-board';
import { counted, countedOf } from '@zarvo/values/format';
import { useMemo } from 'react';
import { SelectField } from '~/kit/fields/select';
import { useReportAnswer } from '~/kit/report/report-answer';
import { AsOnField, useReportDate } from '~/kit/report/report-period';
import { useSearchPatch } from '~/kit/report/report-search';
import { isGroupRow, type ReportRow } from '~/kit/report/report-view';
import { type ListSearch, StockVariantScreen } from '~/kit/report/stock-variant-screen';
import { booksQuery } from '~/runtime/books/call-books';
import { parseReportSearch } from '~/runtime/search/report-choices';
import type { RawSearch } from '~/runtime/search/search-readers';
import { ItemListChoices, itemListNotes, useItemLists, useOpenGroup } from '../item-list-choices';
import { useOpenStockLedger } from '../open-stock-ledger';
import { productListColumns, productListPaper } from './columns';
import { buildProductListLines } from './model';
import {
  parseProductListSearch,
  productListOptionalColumns,
  productListOrderOptions,
  productListShowOptions,
  productListSortKeys,
  AppStockProductListRoute as Route,
} from './route';

const NO_ROWS: StockBoardRow[] = [];

function parseListSearch(search: RawSearch): ListSearch {
  return parseReportSearch(search, productListSortKeys, productListOptionalColumns);
}

export function Screen() {
  const search = Route.useSearch();
  const { show, ...listSearch } = search;
  const { order, category, company, group, sort, q, at } = search;
  const patch = useSearchPatch(parseProductListSearch);
  // The list would take `show` for its columns on request, of which there are none here.
  const patchList = useSearchPatch<ListSearch>(parseListSearch);
  const openLedger = useOpenStockLedger();
  const lists = useItemLists();
  const { items, groupNames } = lists;
  const openGroup = useOpenGroup(items);
  const isProducts = show === 'products';
  const day = useReportDate(search.date, date => void patch({ date }));
  const query = { as_of: day.end, balance_at: 'end', include_zero: 'true' } as const;
  const stock = useReportAnswer(booksQuery(getStockBoard, { query }), isProducts && Boolean(day.end));

  const rows = stock.answer?.data ?? NO_ROWS;
  const table = useMemo(() => productListColumns({ show, order }), [show, order]);
  const view = useMemo(
    () =>
      buildProductListLines(
        items,
        rows,
        groupNames,
        { show, order, category, company, group, sort, q },
        table,
      ),
    [items, rows, groupNames, show, order, category, company, group, sort, q, table],
  );
  const things = show === 'technical' ? 'groups' : 'items';
  const count = countedOf(view.lines.length, things);

  const open = (row: ReportRow) => {
    if (isGroupRow(row)) return;
    if (!isProducts) return openGroup(row.item);
    openLedger(row, day.start, day.end);
  };

  return (
    <StockVariantScreen
      title="Products & Technical Names"
      help={HELP}
      prefix="product-list"
      search={listSearch}
      patch={patchList}
      fields={
        <>
          <SelectField
            id="product-list-show"
            label="Show"
            fieldWidth="17rem"
            data-autofocus={at ? undefined : ''}
            value={show}
            options={productListShowOptions}
            onValueChange={value => void patch({ show: value, sort: '', sel: [], at: '' })}
          />
          {isProducts && (
            <AsOnField prefix="product-list" period={day} onDate={date => void patch({ date })} />
          )}
          <SelectField
            id="product-list-order"
            label="Order"
            fieldWidth="12rem"
            value={order}
            options={productListOrderOptions}
            onValueChange={value => void patch({ order: value, sort: '' })}
          />
          <ItemListChoices prefix="product-list" {...{ search, patch, lists }} />
        </>
      }
      things={things}
      table={table}
      view={view}
      sortKeys={productListSortKeys}
      hideable={productListOptionalColumns}
      {...(isProducts && !lists.state.loading && !lists.state.error ? stock.state : lists.state)}
      emptyText={items.length ? 'No items match these choices.' : 'No items yet.'}
      totalLabel={count}
      status={
        <>
          <span>
            {count}
            {order === 'company' && ` of ${counted(view.rows.filter(isGroupRow).length, 'company')}`}
          </span>
          {isProducts && <span>Quantities in units</span>}
        </>
      }
      onOpen={open}
      openLabel={isProducts ? 'Stock ledger' : 'Open group'}
      jumpLabel="Jump to item"
      prints={printed => [productListPaper(printed, search, itemListNotes(search, lists))]}
    />
  );
}

const HELP = (
  <>
    <p>
      Three lists of the items, which Show picks. Products & closing stock lists every item with stock or
      movement in the year to the date, with its packing, company and closing stock; its print leaves a
      Physical St.Position column for counting the stock. Technical names lists each group once with its
      company and technical name. Products, technical & MRP lists every item with its technical name, company
      and MRP.
    </p>
    <p>
      Order Company wise heads each company's items with its name. Company, Category and Group narrow the
      list; Find narrows it further. Click a column title to sort; the page address keeps every choice. F2
      marks lines; F10 then prints only the marked lines. Enter opens the stock ledger, or the group in the
      technical name list.
    </p>
  </>
);
