/*
 * Shows the company analysis and keeps its choices in the route's search. The search and the
 * company's financial year make up the query, its rows become a view, and that view feeds the
 * list, the status line and the print. A changed field patches the search, and the new search runs
 * the same path again. Find is not part of the query: it works on the rows already there.
 */
import {
  type CompanyAnalysisRow,
  getCompanyAnalysis,
} from '@zarvo/native-contract/books/reports/analytics/company-analysis';
import { useMemo } from 'react';
import { SelectField } from '~/kit/fields/select';
import { formatReportAmount } from '~/kit/figures/formats';
import { stateWithChoice, useReportAnswer } from '~/kit/report/report-answer';
import { useSearchPatch } from '~/kit/report/report-search';
import { StockVariantScreen } from '~/kit/report/stock-variant-screen';
import { booksQuery } from '~/runtime/books/call-books';
import { useCompanyInfo } from '~/runtime/company/company-info';
import { ManufacturerSelect, useManufacturers } from '../manufacturer-select';
import { companyAnalysisPaper, companyAnalysisTable } from './columns';
import { buildCompanyAnalysisView, type CompanyAnalysisSummary } from './model';
import {
  companyAnalysisFigureKeys,
  parseCompanyAnalysisSearch,
  AppReportsAnalyticalReportsCompanyAnalysisRoute as Route,
} from './route';
import styles from './screen.module.css';

/**
 * The values must be those that parseCompanyAnalysisSearch tells apart, or a choice would read
 * back as inclusive.
 */
const TAXES = [
  { value: 'inclusive', label: 'Inclusive' },
  { value: 'exclusive', label: 'Exclusive' },
] as const;

/**
 * One array for all renders: a new one each time would count as changed rows and make useMemo
 * rebuild the view.
 */
const NO_ROWS: CompanyAnalysisRow[] = [];

export function Screen() {
  const search = Route.useSearch();
  const { mfr, tax, q } = search;
  const patch = useSearchPatch(parseCompanyAnalysisSearch);
  const company = useCompanyInfo().data;
  // Until the company's details are there both dates are empty, and the condition given to
  // useReportAnswer below is false.
  const year = { start: company?.fyStartDate ?? '', end: company?.fyEndDate ?? '' };
  const manufacturers = useManufacturers();
  // The condition asks for both dates and a company, since a query without them would have no year
  // or no company to report on.
  const { answer, state } = useReportAnswer(
    booksQuery(getCompanyAnalysis, {
      query: { start_date: year.start, end_date: year.end, manufacturer: mfr, tax_basis: tax },
    }),
    Boolean(year.start && year.end && mfr),
  );
  // Without a chosen company the list is empty, even if an answer is still at hand.
  const rows = (mfr && answer?.data.rows) || NO_ROWS;
  const notices = answer?.data.notices ?? [];
  // Tax and company aren't dependencies, because a change of either reaches the view through new
  // rows. Typing in find rebuilds it from the same rows.
  const view = useMemo(() => buildCompanyAnalysisView(rows, { q }, companyAnalysisTable), [rows, q]);

  return (
    <StockVariantScreen
      title="Company Wise Analysis"
      help={<Help />}
      prefix="cmpanl"
      search={search}
      patch={patch}
      fields={
        <>
          <ManufacturerSelect
            id="cmpanl-company"
            manufacturers={manufacturers}
            autoFocus
            value={mfr}
            onChange={value => void patch({ mfr: value })}
          />
          <SelectField
            id="cmpanl-tax"
            label="Tax"
            fieldWidth="9.5rem"
            value={tax}
            options={TAXES}
            onValueChange={value => void patch({ tax: value })}
          />
        </>
      }
      findPlaceholder="Supplier…"
      things="parties"
      table={companyAnalysisTable}
      view={view}
      sortKeys={NOT_SORTED}
      hideable={companyAnalysisFigureKeys}
      markable={false}
      {...stateWithChoice(state, mfr, manufacturers)}
      printable={mfr !== ''}
      unchosen={!mfr && 'No company chosen'}
      emptyText={mfr ? 'Nothing recorded for this company.' : 'Choose a company.'}
      totalLabel="Total"
      status={
        <>
          <Status summary={view.summary} notices={notices} />
          {search.q && <span>Find shows matching lines; these figures are of all lines.</span>}
        </>
      }
      prints={printed => [companyAnalysisPaper(printed, search, view.summary, { year, notices })]}
    />
  );
}

/**
 * Stands outside the component to stay the same array between renders. It is set when the module
 * loads, before Screen first renders.
 */
const NOT_SORTED: readonly string[] = [];

/**
 * Reads as a sum from top to bottom: the debit total is noted on the last debit figure and the
 * credit total on the closing stock. With purchases 150, returns 5, credit notes issued 4 and
 * debit notes received 1, it shows 'Net 145.00' and then '150.00 Dr'. Notes issued are left out
 * when 0, which doesn't change the sums. Notices are keyed by their own text, so they should
 * differ from one another.
 */
function Status({ summary, notices }: { summary: CompanyAnalysisSummary; notices: readonly string[] }) {
  const { purchases, purchaseReturns, debitReceived, creditIssued } = summary;
  const { sales, salesReturns, creditReceived, debitIssued } = summary;
  const { closing, debit, credit, net } = summary;
  const text = formatReportAmount;
  return (
    <>
      <Figure title="Total Purchases (with opening stock)" amount={purchases} />
      <Figure
        title="−  Purchase returns"
        amount={purchaseReturns}
        note={`Net ${text(purchases - purchaseReturns)}`}
      />
      {creditIssued !== 0 && <Figure title="Credit notes issued" amount={creditIssued} />}
      <Figure title="Debit notes received" amount={debitReceived} note={`${text(debit)} Dr`} />
      <Figure title="Total Sales" amount={sales} />
      <Figure title="−  Sale returns" amount={salesReturns} note={`Net ${text(sales - salesReturns)}`} />
      <Figure title="Credit notes received" amount={creditReceived} />
      {debitIssued !== 0 && <Figure title="Debit notes issued" amount={debitIssued} />}
      <Figure title="Closing stock" amount={closing} note={`${text(credit)} Cr`} />
      <Figure title="Net value [Cr − Dr]" amount={net} />
      {notices.map(notice => (
        <span key={notice} className={styles.notice}>
          {notice}
        </span>
      ))}
    </>
  );
}

/**
 * A missing or empty note leaves out the dot as well.
 */
function Figure({ title, amount, note }: { title: string; amount: number; note?: string }) {
  return (
    <span>
      {title} <b>{formatReportAmount(amount)}</b>
      {note && <span className={styles.note}> · {note}</span>}
    </span>
  );
}

/**
 * The opening stock told of here is added in companyAnalysisLine, and the totals are made in
 * summaryOf, so a change to either needs this text changed too. How tax is counted is not worked
 * out on this screen: the choice goes out with the query.
 */
function Help() {
  return (
    <>
      <p>
        The year's trade in one company's goods, party by party. Purchase includes the value of the opening
        stock, and the closing stock counts at what the latest purchases cost. Purchases and their returns
        count with the charges and discounts of their bills, sales as their lines say: so goods that were only
        bought have a net value of 0.00.
      </p>
      <p>
        A credit or debit note without an item counts for the companies of the goods on the bill that it
        names. What names none is told below the list.
      </p>
      <p>
        Inclusive takes purchases, sales and the closing stock with GST, Exclusive before it. Under the list
        stand the debit and credit totals and what is left between them.
      </p>
    </>
  );
}
