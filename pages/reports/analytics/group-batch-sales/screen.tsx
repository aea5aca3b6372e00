/*
 * Shows the batch sales of one stock group, with the address as the source of its choices. The
 * search gives the query its filters and dates, the answer's rows are built into a view, and the
 * shared variant screen draws and prints it. Each field writes its change back through the patch,
 * which starts the same path again.
 */
import { useQuery } from '@tanstack/react-query';
import {
  type GroupBatchSale,
  getGroupBatchSales,
} from '@zarvo/native-contract/books/reports/analytics/group-batch-sales';
import { counted } from '@zarvo/values/format';
import { useMemo } from 'react';
import { formatReportQuantity } from '~/kit/figures/formats';
import { SaleBillFields } from '~/kit/filters/sale-bill-fields';
import { saleBillFilterParams } from '~/kit/filters/sale-bill-filters';
import { rowsInParts } from '~/kit/report/ask-in-parts';
import { stateWithChoice, useReportAnswer } from '~/kit/report/report-answer';
import { PeriodFields, useReportPeriod } from '~/kit/report/report-period';
import { useSearchPatch } from '~/kit/report/report-search';
import { isGroupRow, type ReportRow } from '~/kit/report/report-view';
import { StockVariantScreen } from '~/kit/report/stock-variant-screen';
import { useOpenStockLedger } from '~/reports/stock/open-stock-ledger';
import { GroupSelect } from '~/reports/stock/stock-fields';
import { booksQuery } from '~/runtime/books/call-books';
import { useOpenBill } from '~/runtime/navigation/open-bill';
import { stockGroupsQuery } from '~/stock/stock-queries';
import { buildGroupBatchSales, groupBatchSalesPaper, groupBatchSalesTable } from './columns';
import {
  groupBatchSalesOptionalColumns,
  groupBatchSalesSortKeys,
  parseGroupBatchSalesSearch,
  AppReportsAnalyticalReportsGroupBatchSalesRoute as Route,
} from './route';

/**
 * One shared array keeps the reference the same between renders. A new empty array each time would
 * make the memo below rebuild the view on every render without an answer.
 */
const NO_ROWS: GroupBatchSale[] = [];

export function Screen() {
  const search = Route.useSearch();
  const { group, q, sort, at } = search;
  const patch = useSearchPatch(parseGroupBatchSalesSearch);
  const openLedger = useOpenStockLedger();
  const openBill = useOpenBill();
  const period = useReportPeriod(search, patch);
  const { start, end } = period;
  const groups = useQuery(stockGroupsQuery);
  // Goes both into the key beside the path and into the query of each part, so the two can't
  // differ in their filters.
  const choice = { group_id: group, ...saleBillFilterParams(search) };
  // The last argument is true once both dates and a group are there. Each part brings its own
  // dates, to which the choice is added.
  const { answer, state } = useReportAnswer(
    rowsInParts([getGroupBatchSales.path, choice], { start_date: start, end_date: end }, part =>
      booksQuery(getGroupBatchSales, { query: { ...part, ...choice } }),
    ),
    Boolean(start && end && group),
  );
  // Without a group there are no rows, even if an answer is still at hand.
  const rows = (group && answer) || NO_ROWS;
  const view = useMemo(() => buildGroupBatchSales(rows, { q, sort }, groupBatchSalesTable), [rows, q, sort]);

  // Group headings don't open. A line with an invoice id opens its bill; one with a null or empty
  // id opens the product's stock ledger for the period of the report.
  const open = (row: ReportRow) => {
    if (isGroupRow(row)) return;
    if (row.hidden?.invoice) openBill(row.hidden.invoice);
    else {
      // The ledger needs the product's name; the line's own name is the customer.
      openLedger({ item: row.item, name: row.text.product ?? '', text: {} }, start, end);
    }
  };

  // A new group or bill filter clears the marked lines and the place in the same patch, since both
  // belong to the lines shown before. The group field takes the focus only while no place is set.
  // For the paper, the group's name is looked up by id and is empty until the groups have loaded
  // or if none has that id.
  return (
    <StockVariantScreen
      title="Group Wise Batch Sales"
      help={<Help />}
      prefix="batsale"
      search={search}
      patch={patch}
      fields={
        <>
          <GroupSelect
            id="batsale-group"
            autoFocus={!at}
            groups={groups}
            value={group}
            onChange={value => void patch({ group: value, sel: [], at: '' })}
          />
          <PeriodFields prefix="batsale" period={period} patch={patch} />
          <SaleBillFields
            prefix="batsale"
            search={search}
            onChange={change => void patch({ ...change, sel: [], at: '' })}
          />
        </>
      }
      findPlaceholder="Customer, bill, batch…"
      things="lines"
      table={groupBatchSalesTable}
      view={view}
      sortKeys={groupBatchSalesSortKeys}
      hideable={groupBatchSalesOptionalColumns}
      {...stateWithChoice(state, group, groups)}
      unchosen={!group && 'No group chosen'}
      emptyText={group ? 'No sales for these choices.' : 'Choose a group.'}
      status={
        <>
          <span>{counted(view.count, 'line')}</span>
          <span>Units {formatReportQuantity(view.totals.qty)}</span>
        </>
      }
      onOpen={open}
      openLabel="Open bill"
      prints={printed => [
        groupBatchSalesPaper(printed, search, groups.data?.find(({ id }) => id === group)?.name ?? ''),
      ]}
    />
  );
}

/**
 * The order told here is the fallback in buildGroupBatchSales, and what Enter does is the open
 * function above; a change to either needs a change of this text.
 */
function Help() {
  return (
    <>
      <p>
        Every sale of one product group with its batch: by customer, date and bill until a column title is
        clicked. Goods that were delivered and aren't billed yet stand there with their delivery note; Payment
        and GST leave them out.
      </p>
      <p>
        Enter opens the bill, and for goods without one the product's stock ledger. F2 marks lines; F10 then
        prints only the marked ones.
      </p>
    </>
  );
}
