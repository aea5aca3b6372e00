/*
 * Shows opening, movement and closing stock of each item with its values and profit. The route's
 * search supplies the choices; the period in it decides the query, and the rest shape the table
 * and the view in memory. Status line and notes are worked out from that view, so they speak of
 * the listed items only. The print gets its own list and the same search.
 */
import { getStockValues, type StockValueRow } from '@zarvo/native-contract/books/reports/stock/stock-values';
import { counted } from '@zarvo/values/format';
import { useMemo } from 'react';
import { Checkbox } from '~/kit/fields/checkbox';
import { formatReportAmount } from '~/kit/figures/formats';
import { useReportAnswer } from '~/kit/report/report-answer';
import { useReportPeriod } from '~/kit/report/report-period';
import { useSearchPatch } from '~/kit/report/report-search';
import { booksQuery } from '~/runtime/books/call-books';
import { damageNote } from '../damage-note';
import { ItemStockScreen } from '../item-stock-screen';
import { CategoryPeriodFields, ReturnsSelect } from '../stock-fields';
import { stateWithItems, useBareItems, useCategories } from '../stock-items';
import { soldUnbilledNote, stockValuesColumns, stockValuesPaper } from './columns';
import { buildStockValues } from './model';
import {
  parseStockValuesSearch,
  AppReportsStockReportsStockValuesRoute as Route,
  stockValuesHideable,
  stockValuesSortKeys,
} from './route';

/**
 * Kept outside the component so that the view's dependencies stay the same while there is no
 * answer.
 */
const NO_ROWS: StockValueRow[] = [];

export function Screen() {
  const search = Route.useSearch();
  const { category, returns, zero, hide, sort, q } = search;
  const patch = useSearchPatch(parseStockValuesSearch);
  const period = useReportPeriod(search, patch);
  const { start, end } = period;
  const items = useBareItems();
  const { categories, nameOf } = useCategories();
  // Zero rows are always included in the answer and filtered in buildStockValues, so the checkbox
  // needs no new query. `as const` keeps the type of 'true' as that literal instead of widening it
  // to string.
  const query = { start_date: start, end_date: end, include_zero: 'true' } as const;
  // The second argument stays false until the period has both a start and an end.
  const { answer, state } = useReportAnswer(booksQuery(getStockValues, { query }), Boolean(start && end));

  const rows = answer?.data.rows ?? NO_ROWS;
  // `hide` is needed here because a hidden G.P. column also removes the profit line printed under
  // the item name.
  const table = useMemo(() => stockValuesColumns({ returns, hide }), [returns, hide]);
  // The table is passed to the model as well, so it has to be built first, and a change of columns
  // rebuilds the view.
  const view = useMemo(
    () => buildStockValues(rows, items.info, { category, zero, sort, q }, table),
    [rows, items.info, category, zero, sort, q, table],
  );
  // Taken from the view's lines, so choosing another category changes the note along with the
  // list. An empty string leaves it out of the status line.
  const unbilled = soldUnbilledNote(view.lines);
  // Outward has it among its units.
  const damage = returns ? damageNote(view.lines) : '';

  // Changing Returns also clears the sorting, because the sorted column may be one that goes away:
  // a list sorted by `inward` would otherwise stay sorted by a column no longer shown once returns
  // get their own. A new category needs no such reset, as no other choice here is drawn from it.
  // hasRows looks at the answer before any filter, which keeps an empty period apart from choices
  // that match nothing.
  return (
    <ItemStockScreen
      title="Stock Statement (Values)"
      help={HELP}
      prefix="values"
      search={search}
      patch={patch}
      fields={
        <>
          <CategoryPeriodFields
            prefix="values"
            {...{ search, patch, period, categories }}
            all
            onCategory={value => void patch({ category: value })}
          />
          <ReturnsSelect
            id="values-returns"
            value={returns}
            onChange={value => void patch({ returns: value, sort: '' })}
          />
          <Checkbox
            id="values-zero"
            label="Zero balances"
            checked={zero}
            onCheckedChange={checked => void patch({ zero: checked })}
          />
        </>
      }
      table={table}
      view={view}
      sortKeys={stockValuesSortKeys}
      hideable={stockValuesHideable}
      {...stateWithItems(state, items, view)}
      period={period}
      hasRows={rows.length > 0}
      status={
        <>
          <span>{counted(view.lines.length, 'item')}</span>
          <span>Closing stock value {formatReportAmount(view.totals.closingValue)}</span>
          <span>G.P./G.L. {formatReportAmount(view.totals.gp)}</span>
          {damage && <span>{damage}</span>}
          {unbilled && <span>{unbilled}</span>}
        </>
      }
      prints={printed => [stockValuesPaper(printed, search, nameOf(category))]}
    />
  );
}

/**
 * Stands below the component that uses it, which works because Screen reads it when it renders,
 * after the module has been run.
 */
const HELP = (
  <>
    <p>
      Opening, receipts, issues and closing stock of every item with their values, and the gross profit. All
      count at what their bills say, with GST and after discounts, purchases and their returns also with their
      bill's charges. Opening and closing stock are those of Closing Stock Valuation, with tax: a month opens
      with what the one before it closed with, and goods that nobody sold show no profit. Goods that came
      without their bill are worth nothing until it comes.
    </p>
    <p>
      Returns chooses own columns for purchases, sales returns, sales and purchase returns, or inward and
      outward. The print gives each item a quantity line and a value line.
    </p>
    <p>
      Click a column title to sort; Columns hides columns from the screen and the print. F2 marks items; F10
      then prints only the marked items.
    </p>
  </>
);
