/*
 * Asks the books for the movement of one pool over a period and hands the answer to the shared
 * pool table, which builds the columns and lines. This screen adds what is particular to the
 * statement: the fields above it, the titles on paper and the paper's heading lines. A changed
 * field alters the search, and with it the query.
 */
import { getPoolMovement } from '@zarvo/native-contract/books/reports/goods/stock-pool-report';
import { dateRangeLine } from '~/kit/report/print/print-model';
import { useReportAnswer } from '~/kit/report/report-answer';
import { useReportPeriod } from '~/kit/report/report-period';
import { useSearchPatch } from '~/kit/report/report-search';
import { categoryLicenceLine } from '~/reports/stock/licence-lines';
import { useCategories, useCompanyParticulars } from '~/reports/stock/stock-items';
import { booksQuery } from '~/runtime/books/call-books';
import { StockPoolReportTable } from '../pool-report-table';
import { ALL_FERTILISERS, PoolChoices } from './pool-choices';
import { parsePoolMovementSearch, AppReportsStockReportsFertilizerPoolsRoute as Route } from './route';

/**
 * Keyed by the column keys of the answer. A column without an entry here is printed under the
 * label that the books give it.
 */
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
  // These four and the dates make up the query. The find text and the sort are left out, since the
  // table applies them to the answer it has.
  const { category_id, channel, unit, order_by } = search;
  const patch = useSearchPatch(parsePoolMovementSearch);
  const period = useReportPeriod(search, patch);
  const { start, end } = period;
  // The list fills the category field, and `nameOf` gives the paper the name for the chosen id.
  // Without a category the paper says `ALL_FERTILISERS` and has no licence line beside it.
  const { categories, nameOf } = useCategories();
  const company = useCompanyParticulars();
  const { answer, state } = useReportAnswer(
    booksQuery(getPoolMovement, {
      query: { start_date: start, end_date: end, category_id, channel, unit, order_by },
    }),
    Boolean(start && end),
  );

  return (
    <StockPoolReportTable
      title="Wholesale / Retail Stock Movement"
      help="The wholesale or the retail pool of each fertiliser item over the period: opening, receipts, transfers between the pools, issues and closing. Enter opens the item's stock ledger over both pools."
      prefix="pool"
      search={search}
      patch={patch}
      fields={<PoolChoices search={search} patch={patch} period={period} categories={categories} />}
      report={answer?.data}
      state={state}
      paperTitles={PAPER_TITLES}
      paper={{
        title: 'STOCK DAILY MOVEMENT STATEMENT',
        lines: [
          {
            label: `Category : ${category_id ? nameOf(category_id) : ALL_FERTILISERS}`,
            value: category_id && categoryLicenceLine(nameOf(category_id), company),
          },
          {
            label: dateRangeLine(start, end),
            value: `${channel === 'retail' ? 'Retail' : 'Whole Sale'} · quantities in ${unit}`,
          },
        ],
        choices: [order_by === 'page' ? 'Order : Page' : ''],
      }}
      ledgerPeriod={{ start, end }}
    />
  );
}
