/*
 * Shows one supplier's purchases or returns for a period. All suppliers' rows for the period are
 * fetched at once, and supplier, view, kind and find text are applied here, so changing them asks
 * for nothing new. If the supplier in the address isn't in the answer, an effect puts the first
 * one in its place. The model makes the view from the rows, and the list shows and prints it.
 */
import {
  getPurchaseDiscounts,
  type PurchaseDiscountRow,
} from '@zarvo/native-contract/books/reports/analytics/purchase-discounts';
import { counted } from '@zarvo/values/format';
import { useEffect, useEffectEvent, useMemo } from 'react';
import { SelectField } from '~/kit/fields/select';
import { formatReportAmount } from '~/kit/figures/formats';
import { type AskedPeriod, askInParts } from '~/kit/report/ask-in-parts';
import { useReportAnswer } from '~/kit/report/report-answer';
import { PeriodFields, useReportPeriod } from '~/kit/report/report-period';
import { useSearchPatch } from '~/kit/report/report-search';
import { isGroupRow, type ReportRow } from '~/kit/report/report-view';
import { type ListSearch, StockVariantScreen } from '~/kit/report/stock-variant-screen';
import { useOpenStockLedger } from '~/reports/stock/open-stock-ledger';
import { callBooks } from '~/runtime/books/call-books';
import type { AskingQuery } from '~/runtime/books/last-answer';
import { useOpenBill } from '~/runtime/navigation/open-bill';
import { parseReportSearch } from '~/runtime/search/report-choices';
import type { RawSearch } from '~/runtime/search/search-readers';
import { purchaseDiscountColumns, purchaseDiscountPaper } from './columns';
import { billKind, buildPurchaseDiscountView, purchaseDiscountSuppliers } from './model';
import {
  parsePurchaseDiscountSearch,
  purchaseDiscountHideable,
  purchaseDiscountShowOptions,
  purchaseDiscountSortKeys,
  purchaseDiscountViews,
  AppReportsAnalyticalReportsPurchaseDiscountAnalysisRoute as Route,
} from './route';

/**
 * Reads just the choices that the list changes by itself, leaving out period, supplier, view and
 * kind.
 */
function parseListSearch(search: RawSearch): ListSearch {
  return parseReportSearch(search, purchaseDiscountSortKeys, purchaseDiscountHideable);
}

/**
 * One array for all renders, so that the suppliers and the view aren't built again while there is
 * no answer.
 */
const NO_ROWS: PurchaseDiscountRow[] = [];

/**
 * The period is the only choice in the key, since the call depends on nothing else. Anything added
 * to the call later must be added to the key too.
 */
function purchaseDiscountsQuery(period: AskedPeriod) {
  return {
    queryKey: [getPurchaseDiscounts.path, period],
    queryFn: async (asking?: AskingQuery) => {
      // A period may be asked for in several parts. Their rows and charges are joined below in the
      // order of the parts.
      const parts = await askInParts(period, query => callBooks(getPurchaseDiscounts, { query, asking }));
      return {
        rows: parts.flatMap(({ data }) => data.rows),
        charges: parts.flatMap(({ data }) => data.unallocated_charges),
      };
    },
  };
}

export function Screen() {
  const search = Route.useSearch();
  const { show, ...listSearch } = search;
  const { supplier, view: shape, q, sort, at } = search;
  const patch = useSearchPatch(parsePurchaseDiscountSearch);
  // The list would take `show` for its columns on request, of which there are none here.
  const patchList = useSearchPatch(parseListSearch);
  const openLedger = useOpenStockLedger();
  const openBill = useOpenBill();
  const period = useReportPeriod(search, patch);
  const { start, end } = period;
  // Waits for both dates before it asks.
  const { answer, state } = useReportAnswer(
    purchaseDiscountsQuery({ start_date: start, end_date: end }),
    Boolean(start && end),
  );
  const rows = answer?.rows ?? NO_ROWS;
  const suppliers = useMemo(() => purchaseDiscountSuppliers(rows), [rows]);
  const [first] = suppliers;
  // False while the rows are on their way, and also when the chosen supplier has nothing in a
  // newly chosen period.
  const isKnown = suppliers.some(({ value }) => value === supplier);
  // An effect event sees the latest `first` and `patch` without being a dependency of the effect.
  // The marked lines and the place in the list belonged to other rows, so they are cleared as
  // well.
  const chooseFirst = useEffectEvent(() => void patch({ supplier: first?.value ?? '', sel: [], at: '' }));
  // Without any suppliers nothing is changed, so the choice in the address outlasts the loading.
  // Once the first supplier is chosen `isKnown` turns true, and the effect doesn't patch again.
  useEffect(() => {
    if (first && !isKnown) chooseFirst();
  }, [first, isKnown]);

  const table = useMemo(() => purchaseDiscountColumns(shape), [shape]);
  const view = useMemo(
    () => buildPurchaseDiscountView(rows, { supplier, show, view: shape, q, sort }, table),
    [rows, supplier, show, shape, q, sort, table],
  );
  const { totals } = view;
  const isDetail = shape === 'detail';
  const count = isDetail ? counted(view.count, 'line') : counted(view.count, 'product');
  // Only charges of the kind of bill now shown are counted, and before an answer there are none.
  const charges = answer?.charges.filter(({ kind }) => kind === billKind(show)).length ?? 0;

  // A detailed line opens the bill whose id it carries, or nothing if it has none. A summary line
  // stands for many bills and carries no id, so it opens the product's stock ledger for the same
  // period.
  const open = (row: ReportRow) => {
    if (isGroupRow(row)) return;
    if (!isDetail) {
      openLedger(row, start, end);
    } else if (row.hidden?.invoice) openBill(row.hidden.invoice);
  };

  // A change of supplier, view or kind clears the marked lines and the place in the list, since
  // both point to rows that may be gone. A change of view clears the sort too, because a column
  // such as the date isn't shown in the summary. While the supplier isn't known, an extra option
  // "…" holds its value, so that the field has an option to show until the rows arrive or the
  // effect chooses another.
  return (
    <StockVariantScreen
      title="Pur.Analysis ( Disc. )"
      help={<Help />}
      prefix="purdisc"
      search={listSearch}
      patch={patchList}
      fields={
        <>
          <PeriodFields prefix="purdisc" period={period} patch={patch} autoFocus={!at} />
          <SelectField
            id="purdisc-supplier"
            label="Supplier"
            fieldWidth="22rem"
            value={supplier}
            options={isKnown ? suppliers : [{ value: supplier, label: '…' }, ...suppliers]}
            onValueChange={value => void patch({ supplier: value, sel: [], at: '' })}
          />
          <SelectField
            id="purdisc-view"
            label="View"
            fieldWidth="9.5rem"
            value={shape}
            options={purchaseDiscountViews}
            onValueChange={value => void patch({ view: value, sel: [], at: '', sort: '' })}
          />
          <SelectField
            id="purdisc-show"
            label="Show"
            fieldWidth="10rem"
            value={show}
            options={purchaseDiscountShowOptions}
            onValueChange={value => void patch({ show: value, sel: [], at: '' })}
          />
        </>
      }
      findPlaceholder="Product, bill no, batch…"
      things={isDetail ? 'lines' : 'products'}
      table={table}
      view={view}
      sortKeys={purchaseDiscountSortKeys}
      hideable={purchaseDiscountHideable}
      {...state}
      emptyText={first ? `No ${show} from this supplier in the period.` : 'No purchases in this period.'}
      totalLabel={`Total · ${count}`}
      status={
        <>
          <span>{count}</span>
          <span>
            <b>Disc. {formatReportAmount(totals.discount)}</b>
          </span>
          <span>
            <b>Net {formatReportAmount(totals.net)}</b>
          </span>
        </>
      }
      unvalued={{
        count: charges,
        // These charges belong to no line, so each line counts as 0 and the number comes from
        // `count` alone.
        countOf: () => 0,
        line: 'bill charge',
        lacks: 'product basis',
        sums: 'the lines',
      }}
      onOpen={open}
      openLabel={isDetail ? 'Open bill' : 'Stock ledger'}
      prints={printed => [
        purchaseDiscountPaper(
          printed,
          table,
          search,
          suppliers.find(({ value }) => value === supplier)?.label ?? '',
        ),
      ]}
    />
  );
}

function Help() {
  return (
    <>
      <p>
        One supplier's purchases or returns, product by product. A bill's charges and deductions are spread
        over its lines by their value, so that Net Amt is what a line cost in all and Net.Rate what a unit of
        it did. Detailed lists every line of the bills, Summary one line for each product.
      </p>
      <p>
        Click a column title to sort by it, and again to reverse. Enter opens the bill, and in Summary the
        product's stock ledger. Every choice is kept in the page address. F2 marks lines; F10 then prints only
        the marked ones.
      </p>
    </>
  );
}
