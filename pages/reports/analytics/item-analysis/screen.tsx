/*
 * Shows units, amount and average price per product, as one screen for sales and purchases. Each
 * exported component passes its kind and the search of its own route to `ItemAnalysisScreen`. From
 * there the period, category and filters form the query, rows become lines as the answer arrives,
 * and the table and view are built from them. Opening a product leads to its bills for the same
 * period.
 */
import { useNavigate } from '@tanstack/react-router';
import { getProductAnalysis } from '@zarvo/native-contract/books/reports/analytics/product-analysis';
import { counted } from '@zarvo/values/format';
import { useMemo } from 'react';
import { formatReportAmount, formatReportQuantity } from '~/kit/figures/formats';
import { SaleBillFields } from '~/kit/filters/sale-bill-fields';
import { saleBillFilterParams } from '~/kit/filters/sale-bill-filters';
import { CategorySelect } from '~/kit/report/category-choice';
import { shownQuery, useReportAnswer } from '~/kit/report/report-answer';
import { PeriodFields, useReportPeriod } from '~/kit/report/report-period';
import { useSearchPatch } from '~/kit/report/report-search';
import { isGroupRow, type ReportRow } from '~/kit/report/report-view';
import { StockVariantScreen } from '~/kit/report/stock-variant-screen';
import { useCategories } from '~/reports/stock/stock-items';
import { booksQuery } from '~/runtime/books/call-books';
import { type ItemAnalysisKind, itemAnalysisColumns, itemAnalysisKinds, itemAnalysisPaper } from './columns';
import { buildItemAnalysisLines, type ItemAnalysisLine, itemAnalysisLine } from './model';
import {
  AppReportsAnalyticalReportsPurchaseAnalysisRoute,
  AppReportsAnalyticalReportsSalesAnalysisRoute,
  type ItemAnalysisSearch,
  itemAnalysisHideable,
  itemAnalysisSortKeys,
  parseItemAnalysisSearch,
} from './route';

/**
 * One constant for the time without an answer: a new empty list on each render would make the
 * view's memo rebuild every time.
 */
const NO_LINES: ItemAnalysisLine[] = [];

/**
 * The search comes in as a prop because each kind reads it from a different route.
 */
function ItemAnalysisScreen({ kind, search }: { kind: ItemAnalysisKind; search: ItemAnalysisSearch }) {
  const { category, sort, q, at, pay, gst } = search;
  const { title, type, noun, openLabel } = itemAnalysisKinds[kind];
  const isSales = kind === 'sales';
  const patch = useSearchPatch(parseItemAnalysisSearch);
  const navigate = useNavigate();
  const period = useReportPeriod(search, patch);
  const { start, end } = period;
  const { categories, nameOf } = useCategories();
  // Payment and GST are sent for sales only, even if the address of the purchases holds them.
  const filters = isSales ? saleBillFilterParams({ pay, gst }) : {};
  // The category is narrowed by the query, while `q` and `sort` are missing here because the view
  // applies them to the lines already received.
  const query = { type, start_date: start, end_date: end, category, ...filters };
  // Rows are mapped to lines as part of the query, so `lines` already has the figures that the
  // columns and the view rely on.
  const { answer: lines = NO_LINES, state } = useReportAnswer(
    shownQuery(booksQuery(getProductAnalysis, { query }), ({ data }) => data.map(itemAnalysisLine)),
    Boolean(start && end),
  );
  // Memoized because the table is a dependency of the view; a new one on each render would rebuild
  // the view too.
  const table = useMemo(() => itemAnalysisColumns(kind), [kind]);
  const view = useMemo(() => buildItemAnalysisLines(lines, { sort, q }, table), [lines, sort, q, table]);

  // Passes on the product and the period but not the category, as the product alone already
  // settles what is listed.
  const open = (row: ReportRow<ItemAnalysisLine>) => {
    if (isGroupRow(row)) return;
    const bills = {
      item: [row.item],
      group: '' as const,
      summary: false,
      start_date: start,
      end_date: end,
    };
    // Sales here count once they are billed, so the statement is opened with `billed` and the same
    // payment and GST filters to list matching bills. Purchases also count goods not yet billed,
    // so no such limit is passed.
    if (isSales) {
      void navigate({
        to: '/reports/stock-reports/sales-statement',
        search: { ...bills, billed: true, pay, gst },
      });
    } else void navigate({ to: '/reports/stock-reports/purchase-statement', search: bills });
  };

  // A change of payment or GST also empties `sel`, so that marks set under the former filter do
  // not stay. `prints` gets the name of the category, while the address and the query hold its
  // value.
  return (
    <StockVariantScreen
      title={title}
      help={<Help kind={kind} />}
      prefix="analysis"
      search={search}
      patch={patch}
      fields={
        <>
          <CategorySelect
            id="analysis-category"
            value={category}
            categories={categories}
            all
            autoFocus={!at}
            onChange={chosen => void patch({ category: chosen })}
          />
          <PeriodFields prefix="analysis" period={period} patch={patch} />
          {isSales && (
            <SaleBillFields
              prefix="analysis"
              search={search}
              onChange={change => void patch({ ...change, sel: [] })}
            />
          )}
        </>
      }
      findPlaceholder="Product, HSN, page…"
      things="products"
      table={table}
      view={view}
      sortKeys={itemAnalysisSortKeys}
      hideable={itemAnalysisHideable}
      {...state}
      emptyText={`No ${noun} for these choices.`}
      status={
        <>
          <span>{counted(view.count, 'product')}</span>
          <span>Units {formatReportQuantity(view.totals.qty)}</span>
          <span>Net amount {formatReportAmount(view.totals.amount)}</span>
        </>
      }
      unvalued={{
        count: view.unpriced,
        // Gives the unpriced count of a single line, whereas `count` above is that of all the
        // lines found.
        countOf: line => line.unpriced,
        line: 'received line',
        lacks: 'recorded cost',
        sums: 'the amounts',
      }}
      onOpen={open}
      openLabel={openLabel}
      prints={printed => [itemAnalysisPaper(printed, kind, search, nameOf(category))]}
    />
  );
}

/**
 * The texts differ by kind because the figures do: sales wait for the bill, while purchases take
 * in goods received before it, at the price typed with them.
 */
function Help({ kind }: { kind: ItemAnalysisKind }) {
  return (
    <>
      <p>
        Units, net amount and average price of every product {kind === 'sales' ? 'sold' : 'bought'} in the
        period. The net amount is after discounts and with GST, the average price is what a unit came to.{' '}
        {kind === 'sales'
          ? 'Delivered goods count once they are billed. Payment narrows to cash or credit bills, GST to customers with or without a GSTIN.'
          : 'Goods received and not yet billed count at the price that was typed with them, which may be before GST.'}
      </p>
      <p>
        Click Product for the order of names and Page for that of the register, and again to reverse. Enter
        lists the product's bills. Every choice is kept in the page address, so a copied link opens the same
        report. F2 marks products; F10 then prints only the marked ones.
      </p>
    </>
  );
}

/**
 * Has to be rendered under the sales route, whose search it reads.
 */
export function SalesAnalysis() {
  return (
    <ItemAnalysisScreen kind="sales" search={AppReportsAnalyticalReportsSalesAnalysisRoute.useSearch()} />
  );
}

/**
 * Reads the search of the purchase route, so the choices of the two pages stay apart although they
 * share a parser.
 */
export function PurchaseAnalysis() {
  return (
    <ItemAnalysisScreen
      kind="purchases"
      search={AppReportsAnalyticalReportsPurchaseAnalysisRoute.useSearch()}
    />
  );
}
