/*
 * Draws a stock statement for the screen that passes in its search, its fields and its way of
 * opening groups. The period alone decides what is asked for; the rows that come back are then
 * filtered, grouped and sorted into one view by the choices. List and status line read that view,
 * so they agree on what is shown. Choices change through patch, while opening a row leads to the
 * item's ledger or to the same route with other choices.
 */
import { useNavigate } from '@tanstack/react-router';
import type { StockRow } from '@zarvo/native-contract/books/reports/stock/stock-row';
import { getStockStatement } from '@zarvo/native-contract/books/reports/stock/stock-statement';
import { counted } from '@zarvo/values/format';
import { type ComponentType, type ReactNode, useMemo } from 'react';
import { useReportAnswer } from '~/kit/report/report-answer';
import { useReportPeriod } from '~/kit/report/report-period';
import type { SearchPatch } from '~/kit/report/report-search';
import { isGroupRow, type ReportGroup, type ReportRow } from '~/kit/report/report-view';
import { StockVariantScreen } from '~/kit/report/stock-variant-screen';
import { booksQuery } from '~/runtime/books/call-books';
import { printedWithoutSize } from '../missing-size';
import { useOpenStockLedger } from '../open-stock-ledger';
import { stockLineClass } from '../stock-columns';
import { belowZeroView } from '../stock-fields';
import { stockUnitNotes } from '../stock-figures';
import { stateWithItems, useBareItems, useCategories, useCompanyParticulars } from '../stock-items';
import {
  type StockStatementSearch,
  stockStatementHideable,
  stockStatementSortKeys,
} from '../stock-statement-search';
import { buildStockStatementView } from '../stock-statement-view';
import { BelowZeroStatus, MissingSizeStatus } from '../stock-status';
import { stockStatementPaper, stockStatementTable } from './columns';
import type { StatementChoicesProps } from './statement-choices';

/**
 * What differs between the item and the group statement comes in here. search and patch have to
 * belong to the same route, because opening a group navigates within the current one.
 */
interface StockStatementProps {
  title: string;
  help: ReactNode;
  prefix: string;
  findPlaceholder: string;
  search: StockStatementSearch;
  patch: SearchPatch<StockStatementSearch>;
  Choices: ComponentType<StatementChoicesProps>;
  /** The choices that show the items of a group; nothing where a group opens none. */
  itemsOf: (group: ReportGroup) => Partial<StockStatementSearch> | undefined;
}

/**
 * One shared array, because a new `[]` on each render would count as a changed dependency and
 * rebuild the view every time while there is no answer.
 */
const NO_ROWS: StockRow[] = [];

/** The screen of the stock statement, by items or by their families. */
export function StockStatement(props: StockStatementProps) {
  const { search, patch, Choices, itemsOf } = props;
  const { category, gst, mfr, tech, group, summary, unit, returns, zero, negative, sort, q } = search;
  const navigate = useNavigate();
  const openLedger = useOpenStockLedger();
  const period = useReportPeriod(search, patch);
  const { start, end } = period;
  const items = useBareItems();
  const { categories, nameOf } = useCategories();
  const company = useCompanyParticulars();
  // Rows with zero balances are asked for whatever the Zero rows choice says, so ticking it
  // changes only the view and not the query. The second argument is true only when both dates are
  // set.
  const { answer, state } = useReportAnswer(
    booksQuery(getStockStatement, { query: { start_date: start, end_date: end, include_zero: 'true' } }),
    Boolean(start && end),
  );

  const rows = answer?.data.rows ?? NO_ROWS;
  // The table is a dependency of the view below, so it has to stay the same object until one of
  // these four choices changes.
  const table = useMemo(
    () => stockStatementTable({ group, summary, unit, returns }),
    [group, summary, unit, returns],
  );
  // The choices are listed one by one instead of depending on `search`, so a change to another
  // field, such as `at`, doesn't rebuild the view. A choice added to this object has to join the
  // dependencies too, or the view would keep its old value.
  const view = useMemo(() => {
    const choices = { category, gst, mfr, tech, group, summary, unit, zero, negative, sort, q };
    return buildStockStatementView(rows, items.info, choices, table);
  }, [rows, items.info, category, gst, mfr, tech, group, summary, unit, zero, negative, sort, q, table]);

  const isFamilies = group === 'family';
  // Counts the group rows of the view and not of the answer, so the number follows the filters.
  const groups = counted(view.rows.filter(isGroupRow).length, 'group');

  // An item opens its ledger for the same period. A group opens only if itemsOf has choices for
  // it.
  const open = (row: ReportRow) => {
    if (!isGroupRow(row)) {
      openLedger(row, start, end);
    } else {
      const chosen = itemsOf(row);
      // `summary: false` comes last so that it wins over both the current search and the chosen
      // values; otherwise the group would open as a summary line again. By default navigate adds a
      // history entry, so Back returns to the groups.
      if (chosen) void navigate({ to: '.', search: { ...search, ...chosen, summary: false } });
    }
  };

  // The empty text looks at the answer's rows: if 40 came back and none passes the choices, it
  // says that nothing matches, and only an empty answer says that no stock is recorded. Headings
  // are for the full list, as in a summary the group rows are the list itself. The open label
  // follows the same split: 'Show items' for a summary of families, 'Open group' for another
  // summary, 'Stock ledger' otherwise.
  return (
    <StockVariantScreen
      title={props.title}
      help={props.help}
      prefix={props.prefix}
      search={search}
      patch={patch}
      fields={<Choices {...{ search, patch, period, items, categories }} />}
      findPlaceholder={props.findPlaceholder}
      things="items"
      table={table}
      view={view}
      summary={summary}
      foldable={false}
      hasHeadings={!summary}
      sortKeys={stockStatementSortKeys}
      firstSort="item"
      hideable={stockStatementHideable}
      {...stateWithItems(state, items, view)}
      emptyText={rows.length ? 'No items match these choices.' : 'No stock recorded for this period.'}
      {...(isFamilies && { totalLabel: `Total · ${groups}` })}
      status={
        <>
          <span>
            {counted(view.lines.length, 'item')}
            {(summary || isFamilies) && ` in ${groups}`}
          </span>
          <BelowZeroStatus count={view.negatives} negative={negative} />
          <span>{stockUnitNotes[unit]}</span>
          <MissingSizeStatus items={view.missingSize} />
        </>
      }
      rowClass={stockLineClass}
      onOpen={open}
      openLabel={summary ? (isFamilies ? 'Show items' : 'Open group') : 'Stock ledger'}
      jumpLabel="Jump to item"
      {...belowZeroView({ value: negative, onChange: value => void patch({ negative: value }) })}
      prints={printed => [
        stockStatementPaper(printed, {
          search,
          category: nameOf(category),
          company,
          missingSize: printedWithoutSize(printed, view),
        }),
      ]}
    />
  );
}
