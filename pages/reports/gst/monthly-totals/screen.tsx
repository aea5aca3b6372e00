/*
 * Shows GST totals by month and opens a month as its GSTR-3B. The period and the purchase basis
 * come from the address; the period is asked for in parts, and the model joins the months that
 * come back. The view then feeds both the list and the status line. Opening a row carries the
 * basis along, so the figures there are drawn up on the same footing.
 */
import { useNavigate } from '@tanstack/react-router';
import { getGstTaxSummary, type TaxMonth } from '@zarvo/native-contract/books/reports/gst/gst-tax-summary';
import { counted } from '@zarvo/values/format';
import { monthPeriodWithin } from '@zarvo/values/months';
import { useMemo } from 'react';
import { formatFixedAmount } from '~/kit/figures/formats';
import { type AskedPeriod, rowsInParts } from '~/kit/report/ask-in-parts';
import { type ShownQuery, useReportAnswer } from '~/kit/report/report-answer';
import { PeriodFields, useReportPeriod } from '~/kit/report/report-period';
import { useSearchPatch } from '~/kit/report/report-search';
import { StockVariantScreen } from '~/kit/report/stock-variant-screen';
import { booksQuery } from '~/runtime/books/call-books';
import type { PurchaseBasis } from '../purchase-basis';
import { PurchaseBasisField } from '../purchase-basis-field';
import { gstr3bSearchDefaults, parseGstr3bSearch } from '../tax-summary/route';
import { gstMonthColumns, gstMonthPaper } from './columns';
import { buildGstMonthRows } from './model';
import { AppReportsFinancialReportsGstSalePurchaseSummaryRoute as Route } from './route';

/**
 * A constant default keeps its identity, so the view is not rebuilt on each render while no months
 * have arrived.
 */
const NO_MONTHS: TaxMonth[] = [];

export function Screen() {
  const search = Route.useSearch();
  const { basis, at } = search;
  const patch = useSearchPatch(parseGstr3bSearch);
  const navigate = useNavigate();
  const period = useReportPeriod(search, patch);
  const { start, end } = period;
  const { answer: months = NO_MONTHS, state } = useReportAnswer(
    monthsQuery(basis, { start_date: start, end_date: end }),
    Boolean(start && end),
  );
  const view = useMemo(() => buildGstMonthRows(months, gstMonthColumns), [months]);
  // GST here is CGST + SGST, so the status line adds IGST to reach the whole tax of each side.
  const { inGst = 0, inIgst = 0, outGst = 0, outIgst = 0 } = view.totals;

  return (
    <StockVariantScreen
      title="GST Monthly Totals"
      help={HELP}
      prefix="gst-months"
      search={search}
      patch={patch}
      fields={
        <>
          <PeriodFields prefix="gst-months" period={period} patch={patch} autoFocus={!at} />
          <PurchaseBasisField basis={basis} onBasis={value => void patch({ basis: value })} />
        </>
      }
      things="months"
      totalLabel="Totals"
      table={gstMonthColumns}
      view={view}
      sortKeys={[]}
      markable={false}
      findable={false}
      pinned={1}
      {...state}
      emptyText="No GST bills in this period."
      status={
        <>
          <span>{counted(view.lines.length, 'month')}</span>
          <span>Inward GST {formatFixedAmount(inGst + inIgst)}</span>
          <span>Outward GST {formatFixedAmount(outGst + outIgst)}</span>
        </>
      }
      onOpen={row => {
        // The month is cut to the period on screen: for 2024-04-15 to 2024-06-10, June opens as
        // 2024-06-01 to 2024-06-10. The full month could show more than the line that was opened.
        const month = monthPeriodWithin(row.id, start, end);
        const dates = { start_date: month.start, end_date: month.end };
        void navigate({
          to: '/reports/gst-reports/gstr-3b',
          search: { ...gstr3bSearchDefaults, ...dates, basis },
        });
      }}
      openLabel="Month GSTR-3B"
      prints={printed => [gstMonthPaper(printed, search)]}
    />
  );
}

/**
 * The basis is part of the key, since the same dates give other months under another basis.
 */
function monthsQuery(purchase_date_basis: PurchaseBasis, period: AskedPeriod): ShownQuery<TaxMonth[]> {
  return rowsInParts([getGstTaxSummary.path, purchase_date_basis], period, part => {
    // The monthly list needs no detail lines, so they are left out of the request.
    const query = { ...part, purchase_date_basis, without_details: 'true' } as const;
    const { queryKey, queryFn } = booksQuery(getGstTaxSummary, { query });
    // The query keeps its own key, but its result is reshaped: the months are handed on as rows,
    // the form in which the parts are joined. A month split between two parts comes twice and is
    // merged later in the model.
    return { queryKey, queryFn: async asking => ({ data: { rows: (await queryFn(asking)).data.months } }) };
  });
}

const HELP = (
  <>
    <p>
      The taxable value, CGST + SGST and IGST of what came in and went out in each month, with returns taken
      off their side.
    </p>
    <p>
      Purchases count in the month of their received date or of the supplier's invoice date. Enter opens the
      month's GSTR-3B.
    </p>
  </>
);
