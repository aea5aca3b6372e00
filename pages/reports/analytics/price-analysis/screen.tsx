/*
 * Runs two reports on one list screen: lines sold or bought at their prices by party, and what
 * suppliers supplied. The route gives the report and the search from the page address; these make
 * the query, whose answer becomes lines, then a view, which feeds the list, the status line and
 * the paper. Choices live in the address and change through one patch, so this code holds no state
 * of its own. A long sales report has two queries, one for its first parties and one for the
 * whole.
 */
import { partyProductAnalysisApi } from '@zarvo/native-contract/books/reports/analytics/party-product-analysis';
import { counted } from '@zarvo/values/format';
import { useDeferredValue, useMemo } from 'react';
import { formatReportAmount, formatReportQuantity } from '~/kit/figures/formats';
import { saleBillFilterParams } from '~/kit/filters/sale-bill-filters';
import type { AskedPeriod } from '~/kit/report/ask-in-parts';
import { useFirstDays, useLongReportAnswer } from '~/kit/report/report-answer';
import { useReportPeriod } from '~/kit/report/report-period';
import { useSearchPatch } from '~/kit/report/report-search';
import { isGroupRow } from '~/kit/report/report-view';
import { StockVariantScreen } from '~/kit/report/stock-variant-screen';
import { askNamed, askNamedParts } from '~/reports/lines/named-parts';
import { booksQuery } from '~/runtime/books/call-books';
import type { AskingQuery } from '~/runtime/books/last-answer';
import { useOpenBill } from '~/runtime/navigation/open-bill';
import { priceAnalysisColumns } from './columns';
import { type PriceAnalysisLine, type PriceReport, priceAnalysisLines } from './lines';
import { buildPriceAnalysisView, priceAnalysisFilterOptions } from './model';
import { priceAnalysisPaper } from './paper';
import { PriceAnalysisFields } from './price-analysis-fields';
import {
  AppReportsAnalyticalReportsPartyProductPriceAnalysisRoute,
  AppReportsAnalyticalReportsSupplierPurchaseAnalysisRoute,
  type PriceAnalysisSearch,
  parsePriceAnalysisSearch,
  priceAnalysisHideable,
  priceAnalysisSortKeys,
} from './route';
import styles from './screen.module.css';

/**
 * Keyed by the report, so another kind of report won't compile until it has a title and a prefix
 * here.
 */
const REPORTS: Record<PriceReport, { title: string; prefix: string }> = {
  price: { title: 'Pur/Sales Analysis', prefix: 'cppanal' },
  supplier: { title: 'Purchase Analysis (Suppliers)', prefix: 'puranal' },
};

/**
 * One array for all renders. A fresh `[]` as the default would differ on each render and make the
 * view and the options anew for as long as there is no answer.
 */
const NO_LINES: PriceAnalysisLine[] = [];

interface PriceAnalysisScreenProps {
  report: PriceReport;
  search: PriceAnalysisSearch;
}

function PriceAnalysisScreen({ report, search }: PriceAnalysisScreenProps) {
  const { side, party, mfr, group, q, sort } = search;
  const { title, prefix } = REPORTS[report];
  // The supplier report is about purchases whatever side the address holds, so `side` counts only
  // for the price report.
  const trade = report === 'price' ? side : 'purchases';
  /** Sales always have the bills of parties without an account, since they have a choice of payment of their own. */
  const cash = trade === 'sales' || search.cash;
  const patch = useSearchPatch(parsePriceAnalysisSearch);
  const openBill = useOpenBill();
  const period = useReportPeriod(search, patch);
  const { start, end } = period;
  // The dates come from the period and not from the search. `beginning` is all that differs
  // between the two queries made from this.
  const asked = (beginning: boolean) =>
    priceAnalysisQuery(report, trade, { start_date: start, end_date: end }, { ...search, beginning });
  // Only sales begin with their first parties. Purchases are few, and a part of them would only hold up the others.
  const isLong = useFirstDays(search.at, period) !== undefined && trade === 'sales';
  // Nothing is asked until both dates are there. The query for the first parties goes along only
  // for long sales; in other cases the whole answer is the only one.
  const { answer: lines = NO_LINES, state } = useLongReportAnswer(
    asked(false),
    Boolean(start && end),
    isLong ? asked(true) : undefined,
  );

  // Depends on the report alone. The table has to stay the same object between renders, since the
  // view below is built again whenever it changes.
  const table = useMemo(() => priceAnalysisColumns(report), [report]);
  // Names the single choices and not `search`, so that a change in the address which doesn't bear
  // on the lines, such as `at`, doesn't build the view again.
  const view = useMemo(
    () => buildPriceAnalysisView(report, lines, { cash, party, mfr, group, q, sort }, table),
    [report, lines, cash, party, mfr, group, q, sort, table],
  );
  const { filled, parties, returns, unpriced, totals } = view;
  // To gather them from a year's lines takes longer than to draw the list, which goes before.
  const offered = useDeferredValue(lines);
  // Built from the deferred lines, so for a moment after a new answer the options may still be
  // those of the lines before it.
  const options = useMemo(() => priceAnalysisFilterOptions(offered, mfr), [offered, mfr]);
  // A party that isn't among the options, as when no lines have come yet, is told by its key.
  const partyName = (key: string) => options.parties.find(({ value }) => value === key)?.label ?? key;

  return (
    <StockVariantScreen
      title={title}
      help={<Help report={report} />}
      prefix={prefix}
      search={search}
      patch={patch}
      fields={
        <PriceAnalysisFields
          {...{ report, prefix, trade, search, patch, period, options }}
          loading={state.loading !== false}
        />
      }
      findPlaceholder="Product, party, bill no…"
      things="lines"
      table={table}
      view={view}
      sortKeys={priceAnalysisSortKeys}
      hideable={priceAnalysisHideable}
      {...state}
      emptyText={lines.length ? 'No lines match these choices.' : `No ${trade} in this period.`}
      totalLabel={`Total · ${counted(view.count, 'line')}`}
      status={
        <>
          <span>
            {counted(view.count, 'line')} of {counted(parties, 'party')}
            {returns > 0 && `, ${counted(returns, 'return')}`}
          </span>
          <span>Units {formatReportQuantity(totals.qty)}</span>
          <span>
            <b>Amount {formatReportAmount(totals.amount)}</b>
          </span>
          {filled?.agreed?.found && <span>Difference {formatReportAmount(totals.diff)}</span>}
        </>
      }
      unvalued={{
        count: unpriced,
        // Gives 1 for a line without a price and 0 for one with it, so that adding it up over some
        // lines counts the unpriced ones: of three lines with one unpriced, 0 + 1 + 0 is 1.
        countOf: line => Number(!line.isPriced),
        line: 'received line',
        lacks: 'recorded price',
        sums: 'the amounts',
      }}
      rowClass={returnClass}
      onOpen={row => {
        // A group row stands for no bill, and a line may have none either; both do nothing. The
        // group has to be ruled out first, since only a line has a `billId`.
        if (!isGroupRow(row) && row.billId) openBill(row.billId);
      }}
      openLabel="Open bill"
      jumpsToGroups
      prints={printed => [priceAnalysisPaper(report, printed, { table, search, trade, partyName })]}
    />
  );
}

const returnClass = (line: PriceAnalysisLine) => (line.isReturn ? styles.returned : undefined);

/**
 * Makes the key and the fetching function for one report and period. `beginning` is taken off the
 * search here, so that the sale filters get the plain search, and it comes back in `choice` only
 * when it is true.
 */
function priceAnalysisQuery(
  report: PriceReport,
  kind: 'sales' | 'purchases',
  period: AskedPeriod,
  { beginning, ...search }: PriceAnalysisSearch & { beginning: boolean },
) {
  // Spreading `false` adds nothing. Purchases without a beginning thus have the empty choice `{}`,
  // while sales with one have their bill filters and `beginning: 'true'`.
  const choice = {
    ...(kind === 'sales' && saleBillFilterParams(search)),
    ...(beginning && { beginning: 'true' as const }),
  };
  // Asks for one stretch of the period. The supplier report sends the dates alone, so neither the
  // kind nor the choice reaches its call.
  const ask = (part: AskedPeriod) =>
    report === 'price'
      ? booksQuery(partyProductAnalysisApi.priceAnalysis, { query: { ...part, kind, ...choice } })
      : booksQuery(partyProductAnalysisApi.supplierAnalysis, { query: part });
  // The key holds all that the calls are made from. Without `choice` in it the first parties alone
  // would share a key with the whole answer, and so would sales under different bill filters.
  return {
    queryKey: ['price-analysis', report, kind, period, choice],
    queryFn: async (asking?: AskingQuery) => {
      // The beginning is asked for with the whole period, which alone tells which parties stand first.
      if (beginning) {
        // This is one answer and not a list of parts, so it is put in an array below, as the line
        // builder takes parts.
        const { names, answer } = await askNamed(() => ask(period).queryFn(asking), asking);
        return priceAnalysisLines(report, names, [answer.data]);
      }
      // The whole report may come in several parts of the period. They are turned into lines
      // together, with one set of names for them all.
      const { names, parts } = await askNamedParts(period, ask, asking);
      return priceAnalysisLines(report, names, parts);
    },
  };
}

function Help({ report }: { report: PriceReport }) {
  return (
    <>
      <p>
        {report === 'price'
          ? 'Every line sold to a customer, or bought from a supplier, at its price with GST after discounts, beside the price agreed with the party. Returns stand under their product and are taken off. Cash bills stand under "Cash Sales" or "Cash Purchases": among purchases "Cash bills" leaves them out, and Payment and GST narrow sales.'
          : 'What each supplier supplied, with its delivery notes, bills and batches. Purchase returns stand under their product and are taken off at their price before discounts, and so are sales to the supplier of what he supplied in the period.'}
      </p>
      <p>
        Party, Company and Group narrow the report. A column title sorts within each party. Enter opens the
        bill. Every choice is kept in the page address. F2 marks lines; F10 then prints only the marked ones.
      </p>
    </>
  );
}

/**
 * The route fixes which report it is; the search can't change one into the other.
 */
export function PartyProductPrices() {
  const search = AppReportsAnalyticalReportsPartyProductPriceAnalysisRoute.useSearch();
  return <PriceAnalysisScreen report="price" search={search} />;
}

/**
 * Takes its search from its own route, though both routes hand the shared screen a search of the
 * same shape.
 */
export function SupplierPurchases() {
  const search = AppReportsAnalyticalReportsSupplierPurchaseAnalysisRoute.useSearch();
  return <PriceAnalysisScreen report="supplier" search={search} />;
}
