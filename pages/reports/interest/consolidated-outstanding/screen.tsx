/*
 * Shows what linked parties owe or are owed across the joined books, by area, with or without
 * interest. The choices in the address become one request; its answer is turned into party lines,
 * and finding and sorting then work on those lines without asking again. The interest switch
 * changes the request, the columns, the status line and the paper together. From a party's row the
 * user goes on to its interest statement, with the same dates and rate.
 */
import { useNavigate } from '@tanstack/react-router';
import { getConsolidatedOutstanding } from '@zarvo/native-contract/books/reports/interest/consolidated';
import { counted } from '@zarvo/values/format';
import { useMemo } from 'react';
import { toolbarButtonClass } from '~/kit/document/toolbar-button';
import { formatBalance } from '~/kit/figures/formats';
import { shownQuery, useReportAnswer } from '~/kit/report/report-answer';
import { useReportPeriod } from '~/kit/report/report-period';
import { useSearchPatch } from '~/kit/report/report-search';
import { isGroupRow, type ReportRow } from '~/kit/report/report-view';
import { StockVariantScreen } from '~/kit/report/stock-variant-screen';
import { booksQuery } from '~/runtime/books/call-books';
import { ConsolidationGate, OpeningAlerts } from '../consolidation';
import styles from '../consolidation.module.css';
import { ConsolidationSetup } from '../consolidation-setup/consolidation-setup';
import { interestPartyColumns } from '../parties/party-columns';
import { bothSides, buildInterestOutstandingModel } from '../parties/party-lines';
import { interestOutstandingSortKeys } from '../parties/party-search';
import { ConsolidatedOutstandingFields } from './fields';
import { type LinkedParties, toLinkedParties } from './model';
import { linkedPartiesPaper } from './paper';
import {
  type ConsolidatedOutstandingSearch,
  parseConsolidatedOutstandingSearch,
  AppReportsFinancialReportsConsolidatedOutstandingInterestRoute as Route,
} from './route';

const TITLE = 'Consolidated Outstanding';
/**
 * Stands in until there is an answer. Being one constant, it keeps `parties` the same array
 * between renders, so the memo of the view holds.
 */
const NOTHING: LinkedParties = { parties: [], areas: [], leftOut: '', differences: [] };
/**
 * The keys name the figures of a party line and the values are the column titles. Opening, debit
 * and credit have columns only in the principal form below, and interest and total only in this
 * one.
 */
const WITH_INTEREST = { closing: 'Cl.Balance', interest: 'Interest', total: 'Total' };
const PRINCIPAL = {
  opening: 'Opening',
  debit: 'Period debit',
  credit: 'Period credit',
  closing: 'Closing',
};

/**
 * The request is made in the inner component, whose hooks run only once the gate renders its
 * children.
 */
export function Screen() {
  const search = Route.useSearch();
  return (
    <ConsolidationGate title={TITLE}>
      <ConsolidatedOutstanding search={search} />
    </ConsolidationGate>
  );
}

function ConsolidatedOutstanding({ search }: { search: ConsolidatedOutstandingSearch }) {
  const { rate, basis, principal, party_type, areas, unassigned, settled, q, sort } = search;
  const patch = useSearchPatch(parseConsolidatedOutstandingSearch);
  const navigate = useNavigate();
  const period = useReportPeriod(search, patch);
  const dates = { start_date: period.start, end_date: period.end };

  // For the principal alone the rate is sent as 0, but the rate in the search is left as it is, so
  // ticking Interest again brings it back. The flags and numbers go as text, and the list of areas
  // as one JSON string. Nothing is asked until both dates are there.
  const { answer, state } = useReportAnswer(
    shownQuery(
      booksQuery(getConsolidatedOutstanding, {
        query: {
          ...dates,
          rate: principal ? '0' : String(rate),
          basis: String(basis),
          party_type,
          include_unassigned: unassigned ? 'true' : 'false',
          include_settled: settled ? 'true' : 'false',
          areas: JSON.stringify(areas),
        },
      }),
      ({ data }) => toLinkedParties(data),
    ),
    Boolean(period.start && period.end),
  );
  const { parties, areas: known, leftOut: unassignedNames, differences } = answer ?? NOTHING;
  // Stays an empty string when nobody was left out, so it can serve as a condition too. The
  // sentence is shown once: as the empty text when no party is listed, otherwise in the status
  // line.
  const leftOut = unassignedNames && `Left out, since they have no area: ${unassignedNames}`;
  // Looks at all parties of the answer, not just those that match the find text, so the mobile
  // column doesn't come and go while the user types.
  const hasMobile = parties.some(({ text }) => text.mobile);
  // The table is itself a dependency of the view below; without this memo each render would make a
  // new one and have the view built again.
  const table = useMemo(
    () => interestPartyColumns('Party', principal ? PRINCIPAL : WITH_INTEREST, hasMobile),
    [principal, hasMobile],
  );
  const view = useMemo(
    () => buildInterestOutstandingModel(parties, { q, sort }, table),
    [parties, q, sort, table],
  );
  // Offers the setup only when a finished answer has no parties and neither left-out names, chosen
  // areas nor a party type can explain it. While loading, or after narrowing to one area, an empty
  // list doesn't mean that no books are linked.
  const isUnlinked =
    answer !== undefined &&
    !state.loading &&
    !parties.length &&
    !leftOut &&
    !areas.length &&
    party_type === 'all';

  const openStatement = (row: ReportRow) => {
    // Area headings are rows as well, but they have no account whose statement could open.
    if (isGroupRow(row)) return;
    // This report has one rate and one basis, whereas the statement has a pair for each side, so
    // both sides get the same: 18 % for 365 days here opens as 18 % for 365 days on debit and on
    // credit. Both reports then start from the same terms.
    void navigate({
      to: '/reports/financial-reports/consolidated-interest',
      search: {
        ...dates,
        account: row.id,
        debit_rate: rate,
        credit_rate: rate,
        debit_basis: basis,
        credit_basis: basis,
      },
    });
  };
  return (
    <StockVariantScreen
      title={TITLE}
      help={HELP}
      prefix="consolidated-outstanding"
      search={search}
      patch={patch}
      actions={
        <button
          type="button"
          className={toolbarButtonClass()}
          onClick={() =>
            void navigate({ to: '/reports/financial-reports/consolidated-ledger', search: { setup: true } })
          }
        >
          Setup
        </button>
      }
      fields={<ConsolidatedOutstandingFields search={search} patch={patch} period={period} known={known} />}
      findPlaceholder="Party, mobile, area…"
      things="parties"
      above={
        <>
          {differences.length > 0 && (
            // The alerts scroll on their own: after a late entry in March there may be one for every party.
            <div className={styles.alerts}>
              {differences.map(({ id, name, of }) => (
                <OpeningAlerts
                  key={id}
                  differences={of}
                  sentence={(entity, recorded, expected) =>
                    `${name}, ${entity}: recorded opening ${recorded} differs from the carried balance ${expected}; the report carries the earlier closing.`
                  }
                />
              ))}
            </div>
          )}
          {isUnlinked && <ConsolidationSetup />}
        </>
      }
      table={table}
      view={view}
      sortKeys={interestOutstandingSortKeys}
      firstSort="party"
      pinned={1}
      foldable={false}
      hasHeadings
      jumpLabel="Jump to party"
      onOpen={openStatement}
      openLabel="Interest statement"
      emptyText={(!parties.length && leftOut) || 'No linked parties for these choices.'}
      status={
        <>
          <span>
            {counted(view.lines.length, 'party')} in {counted(view.rows.filter(isGroupRow).length, 'area')}
          </span>
          {leftOut && parties.length > 0 && <span>{leftOut}</span>}
          <span>Principal {bothSides(view.rows, 'closing')}</span>
          {!principal && (
            <>
              <span>Interest {bothSides(view.rows, 'interest')}</span>
              <span>Balance {formatBalance(view.totals.total ?? 0)}</span>
            </>
          )}
        </>
      }
      prints={list => [linkedPartiesPaper(list, period, search)]}
      readingText="Reading company databases…"
      {...state}
    />
  );
}

/**
 * The text explains the two forms of the report and that sorting keeps to the areas, as the rows
 * are grouped by them.
 */
const HELP = (
  <>
    <p>
      The outstanding of every linked party across the selected company databases and years, by area: closing
      principal, interest on the daily balance and the total. Untick Interest for the principal only with the
      opening and period movement. Interest is only calculated here; it is never posted.
    </p>
    <p>
      Click a column title to sort within the areas. F2 marks parties and F10 then prints only them; F8 marks
      all. Enter opens the party's consolidated interest statement.
    </p>
  </>
);
