import { useNavigate } from '@tanstack/react-router';
import {
  getPoolMovement,
  type StockPoolColumn,
} from '@zarvo/native-contract/books/reports/goods/stock-pool-report';
import { useMemo } from 'react';
import { dateRangeLine } from '~/kit/report/print/print-model';
import { useReportAnswer } from '~/kit/report/report-answer';
import { useReportPeriod } from '~/kit/report/report-period';
import { useSearchPatch } from '~/kit/report/report-search';
import { isGroupRow } from '~/kit/report/report-view';
import { StockVariantScreen } from '~/kit/report/stock-variant-screen';
import { categoryLicenceLine } from '~/reports/stock/licence-lines';
import { useCategories, useCompanyParticulars } from '~/reports/stock/stock-items';
import { stockLedgerSearch } from '~/reports/stock/stock-ledger-search';
import { booksQuery } from '~/runtime/books/call-books';
import { buildPoolReportView, poolColumns, poolSortKeys, poolStatus } from '../pool-report';
import { PoolChoices } from './pool-choices';
import { parsePoolMovementSearch, AppReportsStockReportsFertilizerPoolsRoute as Route } from './route';

const NO_COLUMNS: StockPoolColumn[] = [];
const PAPER_TITLES = {
  register_page: 'P.No',
  item_name: 'Product Name',
  technical_name: 'Technical',
  opening: 'Op.Stock',
  inward: 'Inward',
  transfer_in: 'Trf.In',
  total: 'Total',
  outward: 'Outward',
  transfer_out: 'Trf.Out',
  closing: 'Cl.Stock',
};

export function Screen() {
  const search = Route.useSearch();
  const { category_id, channel, unit, order_by, q, sort } = search;
  const patch = useSearchPatch(parsePoolMovementSearch);
  const navigate = useNavigate();
  const period = useReportPeriod(search, patch);
  const { start, end } = period;
  const { categories, nameOf } = useCategories();
  const company = useCompanyParticulars();
  const { answer, state } = useReportAnswer(
    booksQuery(getPoolMovement, {
      query: { start_date: start, end_date: end, category_id, channel, unit, order_by },
    }),
    Boolean(start && end),
  );

  const report = answer?.data;
  const columns = report?.columns ?? NO_COLUMNS;
  const view = useMemo(
    () => buildPoolReportView(report ?? { columns: [], rows: [] }, { q, sort }),
    [report, q, sort],
  );
  const table = useMemo(() => poolColumns(columns, PAPER_TITLES), [columns]);

  return (
    <StockVariantScreen
      title="Wholesale / Retail Stock Movement"
      help={
        <>
          <p>
            The wholesale or the retail pool of each fertiliser item over the period: opening, receipts,
            transfers between the pools, issues and closing. Enter opens the item's stock ledger over both
            pools.
          </p>
          {report?.notes.map(note => (
            <p key={note}>{note}</p>
          ))}
        </>
      }
      prefix="pool"
      search={search}
      patch={patch}
      things="items"
      markable={false}
      fields={<PoolChoices search={search} patch={patch} period={period} categories={categories} />}
      findPlaceholder="Item, page, godown…"
      table={table}
      view={view}
      sortKeys={poolSortKeys(columns)}
      {...state}
      emptyText="Nothing recorded for these choices."
      status={
        <>
          <span>{poolStatus(view.count, report)}</span>
          {report?.notes.map(note => (
            <span key={note}>{note}</span>
          ))}
        </>
      }
      onOpen={row => {
        if (isGroupRow(row)) return;
        void navigate({ to: '/reports/stock-reports/ledger', search: stockLedgerSearch(row, start, end) });
      }}
      jumpLabel="Jump to item"
      prints={({ find }) => [
        {
          title: 'STOCK DAILY MOVEMENT STATEMENT',
          lines: [
            {
              label: `Category : ${nameOf(category_id)}`,
              value: category_id && categoryLicenceLine(nameOf(category_id), company),
            },
            {
              label: dateRangeLine(start, end),
              value: `${channel === 'retail' ? 'Retail' : 'Whole Sale'} · quantities in ${unit}`,
            },
          ],
          choices: [order_by === 'page' ? 'Order : Page' : '', find],
        },
      ]}
    />
  );
}
