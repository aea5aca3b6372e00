/*
 * Shows the trial balance of a period and lets the reader regroup, find, sort, mark and print it.
 * Fields patch the search, and the search feeds both the query and the model. The server is asked
 * for the period alone; option, grouping, Find and order are worked out here from the entries
 * already loaded. Table and view are memoized in that order, because the view is built with the
 * table.
 */
import { useNavigate } from '@tanstack/react-router';
import {
  getTrialBalance,
  type TrialBalanceEntry,
} from '@zarvo/native-contract/books/reports/financial/trial-balance';
import { counted } from '@zarvo/values/format';
import { useMemo } from 'react';
import { Checkbox } from '~/kit/fields/checkbox';
import { SelectField } from '~/kit/fields/select';
import { useReportAnswer } from '~/kit/report/report-answer';
import { PeriodFields, useReportPeriod } from '~/kit/report/report-period';
import { useSearchPatch } from '~/kit/report/report-search';
import type { ReportRow } from '~/kit/report/report-view';
import { StockVariantScreen } from '~/kit/report/stock-variant-screen';
import { booksQuery } from '~/runtime/books/call-books';
import { DifferenceAlert } from '../status-alert';
import { trialBalanceColumns, trialBalancePaper } from './columns';
import { buildTrialBalance, formatSigned } from './model';
import {
  parseTrialBalanceSearch,
  AppReportsFinancialReportsTrialBalanceRoute as Route,
  trialBalanceGroupOptions,
  trialBalanceHideable,
  trialBalanceOptions,
  trialBalanceSortKeys,
} from './route';

/**
 * One shared array for the time before an answer. A new [] in each render would count as a change
 * and make the view be built again each time.
 */
const NO_ENTRIES: TrialBalanceEntry[] = [];

/**
 * Keeps the choices in the search instead of in local state, which is why a copied address opens
 * the same report.
 */
export function Screen() {
  const search = Route.useSearch();
  const { option, group, summary, sort, q, at } = search;
  const patch = useSearchPatch(parseTrialBalanceSearch);
  const navigate = useNavigate();
  const period = useReportPeriod(search, patch);
  const { start, end } = period;
  // The type asked for is 'detailed' whatever the option says. Those entries hold opening,
  // movement and closing, so the model can serve each option without asking again. Nothing is
  // asked until both ends of the period are known.
  const { answer, state } = useReportAnswer(
    booksQuery(getTrialBalance, { query: { start_date: start, end_date: end, type: 'detailed' } }),
    Boolean(start && end),
  );

  const entries = answer?.data.entries ?? NO_ENTRIES;
  const table = useMemo(() => trialBalanceColumns({ option, group, summary }), [option, group, summary]);
  // The dependencies name the single choices rather than the search object, so marking a row or
  // hiding a column doesn't build the view again.
  const view = useMemo(
    () => buildTrialBalance(entries, { option, group, summary, sort, q }, table),
    [entries, option, group, summary, sort, q, table],
  );

  // An account leads to its ledger for the same period. A row that stands for several accounts, in
  // a summary or as a party total in an ungrouped list, switches to the grouped view that lists
  // them. A heading in that view already has its accounts below it, so nothing happens.
  const open = (row: ReportRow) => {
    if (row.kind === 'line') {
      const account = { account: row.id, start_date: start, end_date: end };
      void navigate({ to: '/reports/financial-reports/ledger', search: account });
    } else if (summary || !group) void patch({ group: 'type', summary: false });
  };

  // Choosing no group clears the summary in the same patch, and its checkbox disappears with the
  // group. Folding is offered only where headings have accounts below them. The empty text looks
  // at the entries rather than the view: with entries but no rows the choices are the cause,
  // without entries it is the period. The status shows the difference of the whole books even
  // while Find narrows the list, so the alert doesn't come and go with the search.
  return (
    <StockVariantScreen
      title="Trial Balance"
      help={HELP}
      prefix="trial-balance"
      search={search}
      patch={patch}
      fields={
        <>
          <PeriodFields prefix="trial-balance" period={period} patch={patch} autoFocus={!at} />
          <SelectField
            label="Option"
            fieldWidth="19rem"
            value={option}
            options={trialBalanceOptions}
            onValueChange={value => void patch({ option: value })}
          />
          <SelectField
            label="Group"
            fieldWidth="11.5rem"
            value={group}
            options={trialBalanceGroupOptions}
            onValueChange={value => void patch({ group: value, summary: summary && value !== '' })}
          />
          {group && (
            <Checkbox
              label="Summary"
              checked={summary}
              onCheckedChange={checked => void patch({ summary: checked })}
            />
          )}
        </>
      }
      findPlaceholder="Account or type…"
      things="accounts"
      table={table}
      view={view}
      summary={summary}
      foldable={group !== '' && !summary}
      sortKeys={trialBalanceSortKeys}
      hideable={trialBalanceHideable}
      {...state}
      emptyText={entries.length ? 'No accounts match these choices.' : 'No balances for this period.'}
      status={
        <>
          <span>
            {counted(view.lines.length, 'account')}
            {summary && ` in ${counted(view.rows.length, 'group')}`}
          </span>
          {view.difference ? (
            <DifferenceAlert>
              Trial balance not tallied · difference {formatSigned(view.difference)}
            </DifferenceAlert>
          ) : (
            <span>Tallied</span>
          )}
        </>
      }
      onOpen={open}
      openLabel={summary ? 'Open group' : 'Ledger'}
      jumpLabel="Jump to account"
      jumpsToGroups
      prints={printed => [trialBalancePaper(printed, view, search)]}
    />
  );
}

/**
 * The text explains the party totals, the marks and the meaning of each option, so it has to
 * change together with the model and the option list.
 */
const HELP = (
  <>
    <p>
      Debit and credit balances of every account for the period. Transactions only shows the period's
      movement; With opening balance adds the opening; Detailed shows the opening, the period's debits and
      credits and the closing balance.
    </p>
    <p>
      Accounts are grouped by account type, with customers and suppliers under Sundry Debtors or Sundry
      Creditors and farmers under Farmers Debtors or Creditors by the side of their balance. Tick Summary for
      one line per group; Group None gives one list without headings, where the parties appear only as those
      four totals (Detailed lists each party). Enter opens an account's ledger, or a group's accounts.
    </p>
    <p>
      Click a column title to sort by it. Every choice is kept in the page address, so a copied link opens the
      same report. F2 marks accounts; F10 then prints only the marked accounts.
    </p>
  </>
);
