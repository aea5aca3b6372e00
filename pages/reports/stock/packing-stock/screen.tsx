/*
 * Shows the closing stock of one day, grouped by packing, company or technical name. The choices
 * live in the page address: a field patches the search, the new search comes back through the
 * route, and query, column table and view follow from it. The bare item list is loaded separately
 * and supplies the names that the selects offer. The filters work on rows already fetched, so only
 * the date enters the query.
 */
import { getPackingStock } from '@zarvo/native-contract/books/reports/stock/packing-stock';
import type { StockRow } from '@zarvo/native-contract/books/reports/stock/stock-row';
import { useMemo } from 'react';
import { SelectField } from '~/kit/fields/select';
import { useReportAnswer } from '~/kit/report/report-answer';
import { AsOnField, useReportDate } from '~/kit/report/report-period';
import { useSearchPatch } from '~/kit/report/report-search';
import { distinctNames } from '~/kit/report/report-view';
import { booksQuery } from '~/runtime/books/call-books';
import { ItemStockScreen } from '../item-stock-screen';
import { NamesSelect } from '../stock-fields';
import { itemNames, useBareItems } from '../stock-items';
import { packingStockColumns, packingStockPaper } from './columns';
import { buildPackingStock } from './model';
import {
  packingStockHideable,
  packingStockOrderOptions,
  packingStockSortKeys,
  parsePackingStockSearch,
  AppReportsStockReportsPackingStockRoute as Route,
} from './route';

/**
 * One shared array, so `rows` keeps its identity while there is no answer. A new [] on each render
 * would make the view memo run each time.
 */
const NO_ROWS: StockRow[] = [];
/**
 * Has one entry for each order, as it is looked up by `order` when the screen is drawn.
 */
const GROUP_WORDS = { alphabetical: 'packings', company: 'companies', technical: 'technical names' };

export function Screen() {
  const search = Route.useSearch();
  const { order, pack, mfr, tech, sort, q, at } = search;
  const patch = useSearchPatch(parsePackingStockSearch);
  const day = useReportDate(search.date, date => void patch({ date }));
  const { items, loading } = useBareItems();
  // The query takes a period, so the same day stands at both ends.
  const query = { start_date: day.end, end_date: day.end };
  // The flag is false as long as the day has no date, since the query would have nothing to ask
  // for.
  const { answer, state } = useReportAnswer(booksQuery(getPackingStock, { query }), Boolean(day.end));

  const rows = answer?.data.rows ?? NO_ROWS;
  // Depends on the order alone, so the table keeps its identity when a filter changes.
  const table = useMemo(() => packingStockColumns(order), [order]);
  // Takes the single choices instead of `search`, so a change of `at` or `sel` is in itself no
  // reason to build the view again.
  const view = useMemo(
    () => buildPackingStock(rows, { order, pack, mfr, tech, sort, q }, table),
    [rows, order, pack, mfr, tech, sort, q, table],
  );
  // Offers the packings of the items that fit the chosen names: with manufacturer 'Acme' these are
  // the packings of Acme's items. They come from the item list and not from the stock rows, so a
  // packing without stock on that day can be offered too.
  const packings = useMemo(() => {
    // The names are trimmed as in packingLine of the model. Otherwise a name with a stray blank
    // would match there and be missed here.
    const offered = items.filter(
      item =>
        (!mfr.length || mfr.includes(item.company_name.trim())) &&
        (!tech.length || tech.includes(item.technical_name.trim())),
    );
    return distinctNames(offered.map(item => item.packing_label));
  }, [items, mfr, tech]);

  // A new order clears both name filters and the sort in the same patch, because the names belong
  // to one order and the sorted column may be hidden in the next. The chosen packings stay.
  // `hasRows` looks at the rows before filtering, so an answer without stock can be told apart
  // from filters that match nothing. The date takes the focus only if `at` is empty.
  return (
    <ItemStockScreen
      title="Packing Wise Stock"
      help={HELP}
      prefix="packing"
      search={search}
      patch={patch}
      fields={
        <>
          <AsOnField prefix="packing" period={day} autoFocus={!at} onDate={date => void patch({ date })} />
          <SelectField
            id="packing-order"
            label="Order"
            fieldWidth="12rem"
            value={order}
            options={packingStockOrderOptions}
            onValueChange={value => void patch({ order: value, mfr: [], tech: [], sort: '' })}
          />
          {order === 'company' && (
            <NamesSelect
              label="Manufacturer"
              options={itemNames(items, 'company_name')}
              value={mfr}
              loading={loading}
              onChange={value => void patch({ mfr: value })}
            />
          )}
          {order === 'technical' && (
            <NamesSelect
              label="Technical"
              options={itemNames(items, 'technical_name')}
              value={tech}
              loading={loading}
              onChange={value => void patch({ tech: value })}
            />
          )}
          <NamesSelect
            label="Packing"
            options={packings}
            value={pack}
            loading={loading}
            onChange={value => void patch({ pack: value })}
          />
        </>
      }
      table={table}
      view={view}
      sortKeys={packingStockSortKeys}
      hideable={packingStockHideable}
      {...state}
      period={day}
      hasRows={rows.length > 0}
      noStockText="No stock as on this date."
      groups={GROUP_WORDS[order]}
      prints={printed => [packingStockPaper(printed, search)]}
    />
  );
}

/**
 * A constant, as the text does not depend on the choices. It is declared below Screen but read
 * only when that renders, after the module has loaded. It describes rules kept elsewhere, such as
 * stock above zero in the model, and has to follow them.
 */
const HELP = (
  <>
    <p>
      Closing stock as on the date of every item above zero, under its packing. Order chooses the
      Alphabetical, Company wise or Technical wise order: the company or technical name heads each group, and
      the packings they carry are offered.
    </p>
    <p>
      Click a column title to sort within the groups; the page address keeps every choice. F2 marks items; F10
      then prints only the marked items.
    </p>
  </>
);
