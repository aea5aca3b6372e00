/*
 * Shows what parties owe with interest, grouped by area. The period, rate, party type and areas go
 * to the engine, while Find and the sort order are applied here to the lines it returns. Status
 * line, printed paper and table all draw on that one view. A rate of zero asks for nothing and
 * shows a message in place of the rows.
 */
import { useNavigate } from '@tanstack/react-router';
import { getOutstandingInterest } from '@zarvo/native-contract/books/reports/interest/outstanding-interest';
import { areaLabel } from '@zarvo/values/area-label';
import { counted } from '@zarvo/values/format';
import { useMemo } from 'react';
import { formatBalance } from '~/kit/figures/formats';
import type { PrintedList, ReportPaper } from '~/kit/report/list-prints';
import { dateRangeLine } from '~/kit/report/print/print-model';
import { shownQuery, useReportAnswer } from '~/kit/report/report-answer';
import { PeriodFields, useReportPeriod } from '~/kit/report/report-period';
import { useSearchPatch } from '~/kit/report/report-search';
import {
  distinctNames,
  isGroupRow,
  plainView,
  type ReportLine,
  type ReportRow,
} from '~/kit/report/report-view';
import { StockVariantScreen } from '~/kit/report/stock-variant-screen';
import { useAccountOptions } from '~/masters/account-picker';
import { booksQuery } from '~/runtime/books/call-books';
import { PartyChoices } from '../parties/party-choices';
import { interestPartyColumns } from '../parties/party-columns';
import { bothSides, buildInterestOutstandingModel } from '../parties/party-lines';
import { interestPartyTotals, partyTypeLabel } from '../parties/party-paper';
import { interestOutstandingSortKeys } from '../parties/party-search';
import { RateFields } from '../rate-fields';
import { interestPartyTypeParams, toOutstandingInterestLines } from './model';
import {
  outstandingInterestOptionalColumns,
  parseOutstandingInterestSearch,
  AppReportsSpecialReportsOutstandingInterestRoute as Route,
} from './route';

/**
 * A fixed empty array, so the memoised view isn't built again on each render while there is no
 * answer.
 */
const NO_PARTIES: ReportLine[] = [];
const TITLES = {
  opening: 'Opening',
  debit: 'Debit',
  credit: 'Credit',
  closing: 'Cl.Balance',
  interest: 'Interest',
  total: 'Total',
};

export function Screen() {
  const search = Route.useSearch();
  const { rate, basis, party_type, areas, q, sort, at } = search;
  const patch = useSearchPatch(parseOutstandingInterestSearch);
  const navigate = useNavigate();
  const period = useReportPeriod(search, patch);
  // The same dates go to the engine and to the ledger that a row opens, so both cover the same
  // period.
  const dates = { start_date: period.start, end_date: period.end };
  // The accounts serve only to offer places to choose from; the parties themselves come from the
  // report.
  const { accounts, loading } = useAccountOptions();

  // The report is asked for only with both dates and a rate above zero. The party type is put into
  // the engine's word first, and areas are sent as a JSON list only when some are chosen.
  const { answer: parties = NO_PARTIES, state } = useReportAnswer(
    shownQuery(
      booksQuery(getOutstandingInterest, {
        query: {
          ...dates,
          kind: interestPartyTypeParams[party_type],
          rate: String(rate),
          days_basis: String(basis),
          ...(areas.length > 0 && { groups: JSON.stringify(areas) }),
        },
      }),
      ({ data }) => toOutstandingInterestLines(data.rows),
    ),
    Boolean(period.start && period.end && rate > 0),
  );
  // This looks at all parties, not just those that Find leaves, so the mobile column doesn't come
  // and go while the user types.
  const hasMobile = parties.some(({ text }) => text.mobile);
  // The table is an input of the view below, so it is kept until the need for a mobile column
  // changes.
  const table = useMemo(() => interestPartyColumns('Customer Name', TITLES, hasMobile), [hasMobile]);
  const view = useMemo(
    () => buildInterestOutstandingModel(parties, { q, sort }, table),
    [parties, q, sort, table],
  );
  // Both the area label and the city in capitals are offered for each account, with names that
  // occur twice listed once.
  const places = useMemo(
    () => distinctNames(accounts.flatMap(account => [areaLabel(account), account.city.toUpperCase()])),
    [accounts],
  );
  // Headings are counted after Find, so the status line gives the areas that still have a party
  // shown.
  const areaCount = view.rows.filter(isGroupRow).length;

  const openLedger = (row: ReportRow) => {
    // A heading stands for an area and has no account behind it, so opening it does nothing.
    if (isGroupRow(row)) return;
    // The row's id is the account id, set when the engine's rows were turned into lines.
    void navigate({ to: '/reports/financial-reports/ledger', search: { ...dates, account: row.id } });
  };
  // Totals are worked out from the rows handed in for printing and not from the view on screen, so
  // they fit the list on the paper. The printed choices give the rate, and name the party type and
  // areas only where they narrow the report.
  const paper = ({ rows, totals, marked, find }: PrintedList<ReportLine>): ReportPaper => ({
    title: 'CUSTOMERS OUTSTANDING WITH INTEREST',
    lines: [{ label: dateRangeLine(period.start, period.end), value: marked }],
    choices: [
      `Interest ${rate} % for ${basis} days on the daily balance`,
      party_type === 'all' ? '' : `Report type : ${partyTypeLabel(party_type)}`,
      areas.length ? `Areas : ${areas.join(', ')}` : '',
      find,
    ],
    totals: interestPartyTotals(rows, totals),
  });

  return (
    <StockVariantScreen
      title="Outstanding with Interest"
      help={HELP}
      prefix="outstanding-interest"
      search={search}
      patch={patch}
      fields={
        <>
          <PeriodFields prefix="outstanding-interest" period={period} patch={patch} autoFocus={!at} />
          <RateFields
            label="Interest %"
            rate={rate}
            basis={basis}
            onRate={next => void patch({ rate: next })}
            // An emptied field means the usual year again.
            onBasis={next => void patch({ basis: next || 360 })}
          />
          <PartyChoices
            typeLabel="Report type"
            search={search}
            patch={patch}
            places={places}
            loading={loading}
          />
        </>
      }
      findPlaceholder="Party, mobile, area…"
      things="parties"
      table={table}
      view={rate > 0 ? view : NO_VIEW}
      sortKeys={interestOutstandingSortKeys}
      firstSort="party"
      hideable={outstandingInterestOptionalColumns}
      pinned={1}
      foldable={false}
      hasHeadings
      jumpLabel="Jump to party"
      onOpen={openLedger}
      openLabel="Ledger"
      emptyText="No outstanding parties for these choices."
      status={
        <>
          <span>
            {counted(view.lines.length, 'party')} in {counted(areaCount, 'area')}
          </span>
          <span>Outst. {bothSides(view.rows, 'closing')}</span>
          <span>Interest {bothSides(view.rows, 'interest')}</span>
          <span>Balance {formatBalance(view.totals.total ?? 0)}</span>
        </>
      }
      prints={list => [paper(list)]}
      {...state}
      loading={rate > 0 && state.loading}
      error={rate > 0 ? state.error : NO_RATE}
      retry={rate > 0 ? state.retry : undefined}
    />
  );
}

/**
 * Takes the place of the view while the rate is zero, so that no rows of an earlier rate stay in
 * the table.
 */
const NO_VIEW = plainView<ReportLine>([]);
/**
 * Shown as the screen's error while the rate is zero. No retry is offered with it, since asking
 * again can't help until a rate is typed.
 */
const NO_RATE = new Error('Enter the interest rate.');

const HELP = (
  <>
    <p>
      Each customer's and farmer's closing balance with simple interest on its daily balance, by area: the
      opening and every day's postings run the balance, and each day it stands earns the rate for the year's
      days. The last day earns none. Parties whose balance is nil are left out. Interest is only worked out
      here; it is never posted.
    </p>
    <p>
      Click a column title to sort within the areas. F2 marks parties and F10 then prints only them; F8 marks
      all. Enter opens the party's ledger.
    </p>
  </>
);
