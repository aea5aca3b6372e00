/*
 * Shows the daily movement of stock, with its fields, list, status line and print. The address
 * holds the choices and the period, and only the period goes to the server; category, group, unit
 * and search text are applied here to the rows that came. Columns and view are both remembered
 * between renders, the view depending on the columns, and StockVariantScreen gets the two
 * together. Changes go through patch back into the address.
 */
import { type ColumnsByDay, recordsOfDays } from '@zarvo/native-contract/books/columns';
import {
  getDailyMovement,
  type MovementReceipt,
} from '@zarvo/native-contract/books/reports/stock/stock-receipts';
import type { StockRow } from '@zarvo/native-contract/books/reports/stock/stock-row';
import { counted } from '@zarvo/values/format';
import { useMemo } from 'react';
import { Checkbox } from '~/kit/fields/checkbox';
import { SelectField } from '~/kit/fields/select';
import { useReportAnswer } from '~/kit/report/report-answer';
import { useReportPeriod } from '~/kit/report/report-period';
import { useSearchPatch } from '~/kit/report/report-search';
import { isGroupRow, type ReportRow } from '~/kit/report/report-view';
import { StockVariantScreen } from '~/kit/report/stock-variant-screen';
import { booksQuery } from '~/runtime/books/call-books';
import { useOpenBill } from '~/runtime/navigation/open-bill';
import { printedWithoutSize } from '../missing-size';
import { useOpenStockLedger } from '../open-stock-ledger';
import { stockLineClass } from '../stock-columns';
import { BelowZeroSelect, belowZeroView, CategoryPeriodFields, ReturnsSelect } from '../stock-fields';
import { stockUnitNotes } from '../stock-figures';
import { stateWithItems, useBareItems, useCategories, useCompanyParticulars } from '../stock-items';
import { stockGroupOptions, stockStatementSortKeys } from '../stock-statement-search';
import { BelowZeroStatus, MissingSizeStatus } from '../stock-status';
import { dailyMovementColumns, dailyMovementPaper } from './columns';
import { buildDailyMovementView } from './model';
import {
  dailyMovementHideable,
  dailyMovementUnits,
  parseDailyMovementSearch,
  AppReportsStockReportsDailyMovementRoute as Route,
} from './route';

/**
 * Shared by all renders without an answer, so that the view isn't built again for a new empty
 * array each time.
 */
const NO_ROWS: StockRow[] = [];
/**
 * Receipts arrive packed in columns by day, unlike the rows, and are unpacked when the view is
 * built.
 */
const NO_RECEIPTS: ColumnsByDay<MovementReceipt> = [];

export function Screen() {
  const search = Route.useSearch();
  const { category, group, unit, returns, negative, sources, sort, q } = search;
  const patch = useSearchPatch(parseDailyMovementSearch);
  const openLedger = useOpenStockLedger();
  const openBill = useOpenBill();
  const period = useReportPeriod(search, patch);
  const { start, end } = period;
  const items = useBareItems();
  const { info } = items;
  const { categories, nameOf } = useCategories();
  const company = useCompanyParticulars();
  // The query has nothing but the two dates, so changing any other choice asks for no new answer.
  const { answer, state } = useReportAnswer(
    booksQuery(getDailyMovement, { query: { start_date: start, end_date: end } }),
    Boolean(start && end),
  );

  // The answer may not be there yet, and then both lists come from the constants above.
  const { rows = NO_ROWS, receipts = NO_RECEIPTS } = answer?.data ?? {};
  // The view below depends on this table, so a new table at each render would have the view built
  // anew each time too.
  const table = useMemo(
    () => dailyMovementColumns({ group, unit, returns, sources }),
    [group, unit, returns, sources],
  );
  const view = useMemo(() => {
    // The choices are picked out one by one, so that marking or folding lines, which changes the
    // search as well, doesn't build the view again. A choice added here must also go into the list
    // of dependencies, or the view would keep its old value.
    const choices = { category, group, unit, negative, sources, sort, q };
    return buildDailyMovementView(rows, recordsOfDays(receipts), info, choices, table);
  }, [rows, receipts, info, category, group, unit, negative, sources, sort, q, table]);

  // A group opens nothing. An item opens its ledger for the same period as the list, and a receipt
  // opens its bill.
  const open = (row: ReportRow) => {
    if (isGroupRow(row)) return;
    if (row.partOf === undefined) {
      // Must stay behind the test on partOf: a receipt carries the id of its item too, and would
      // otherwise lead to the ledger.
      openLedger(row, start, end);
    } else if (row.text.invoice) openBill(row.text.invoice);
  };

  // The count of items comes from view.lines, which has no receipts: two items with three receipts
  // between them read as 2 items, though the list has five rows. Jumping passes over receipts as
  // well, by their empty text. The text for an empty list goes by the rows of the answer, so it
  // can tell a period without any rows from choices that leave none of them.
  return (
    <StockVariantScreen
      title="Stock Daily Movement"
      help={HELP}
      prefix="movement"
      search={search}
      patch={patch}
      fields={
        <>
          <CategoryPeriodFields
            prefix="movement"
            {...{ search, patch, period, categories }}
            all
            onCategory={value => void patch({ category: value })}
          />
          <SelectField
            label="Group"
            fieldWidth="12rem"
            value={group}
            options={stockGroupOptions}
            onValueChange={value => void patch({ group: value })}
          />
          <SelectField
            label="Qty in"
            fieldWidth="9.5rem"
            value={unit}
            options={dailyMovementUnits}
            onValueChange={value => void patch({ unit: value })}
          />
          <ReturnsSelect value={returns} onChange={value => void patch({ returns: value })} />
          <BelowZeroSelect value={negative} onChange={value => void patch({ negative: value })} />
          <Checkbox
            label="Sources"
            checked={sources}
            onCheckedChange={checked => void patch({ sources: checked })}
          />
        </>
      }
      findPlaceholder="Item, company, page…"
      things="items"
      table={table}
      view={view}
      sortKeys={stockStatementSortKeys}
      firstSort="item"
      hideable={dailyMovementHideable}
      {...stateWithItems(state, items, view)}
      emptyText={rows.length ? 'No items match these choices.' : 'No stock moved in this period.'}
      status={
        <>
          <span>{counted(view.lines.length, 'item')} moved</span>
          <BelowZeroStatus count={view.negatives} negative={negative} />
          <span>{stockUnitNotes[unit]}</span>
          <MissingSizeStatus items={view.missingSize} />
        </>
      }
      rowClass={stockLineClass}
      onOpen={open}
      openLabel="Stock ledger / bill"
      jumpLabel="Jump to item"
      jumpText={line => (line.partOf === undefined ? line.name : '')}
      {...belowZeroView({ value: negative, onChange: value => void patch({ negative: value }) })}
      prints={printed => [
        dailyMovementPaper(printed, {
          search,
          category: nameOf(category),
          company,
          missingSize: printedWithoutSize(printed, view),
        }),
      ]}
    />
  );
}

/**
 * Declared below the component that uses it, which works because Screen runs only after the whole
 * module has loaded. The marks [P] and [SR] explained here are written into the receipts' names by
 * the model, so the two must change together.
 */
const HELP = (
  <>
    <p>
      Items that received or issued stock in the period, with their opening, inward, total, outward and
      closing stock. Under each item that received stock are its sources: [P] a purchase, [SR] a sales return,
      with the supplier or customer, bill, batch and dates.
    </p>
    <p>
      Group by company or technical name to list the items under each; set From and To to the same day for one
      day's movement. Returns shows purchases, sales returns, sales, purchase returns and damage in their own
      columns.
    </p>
    <p>
      Click a column title to sort (Page sorts by register page). F2 marks items; F10 then prints only the
      marked items. Enter opens the stock ledger, or the bill on a source line.
    </p>
  </>
);
