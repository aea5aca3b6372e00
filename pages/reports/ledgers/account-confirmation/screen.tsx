/*
 * Lists accounts with their trial balance figures for a period and prints a confirmation letter
 * for each one wanted. The route's search holds the choices; these, the accounts, their types and
 * the trial balance entries go through `buildAccountConfirmationLines` to make the view that the
 * grid shows. Letters take a path of their own: only when printing is asked for are the ledgers of
 * the wanted accounts fetched, in one call, and turned into papers. The list, the letters and the
 * link to the ledger use one pair of dates, so their figures cover the same period.
 */
import { useQuery } from '@tanstack/react-query';
import { useNavigate } from '@tanstack/react-router';
import { type AccountType, listAccountTypes } from '@zarvo/native-contract/books/accounts/account-types';
import {
  getTrialBalance,
  type TrialBalanceEntry,
} from '@zarvo/native-contract/books/reports/financial/trial-balance';
import { getMultiLedger } from '@zarvo/native-contract/books/reports/ledgers/multi-ledger';
import { counted } from '@zarvo/values/format';
import { useMemo, useState } from 'react';
import { optionsOf } from '~/kit/choose/options-of';
import { Checkbox } from '~/kit/fields/checkbox';
import { DateInput } from '~/kit/fields/date-input/date-input';
import { Field } from '~/kit/fields/field';
import { formatFixedAmount } from '~/kit/figures/formats';
import { ReportMultiSelect } from '~/kit/filters/report-multi-select';
import { PrintHint } from '~/kit/keyboard/key-hint';
import type { PrintedList, ReportPaper } from '~/kit/report/list-prints';
import { useReportAnswer } from '~/kit/report/report-answer';
import { PeriodFields, useReportPeriod } from '~/kit/report/report-period';
import { useSearchPatch } from '~/kit/report/report-search';
import { isGroupRow, type ReportLine, type ReportRow } from '~/kit/report/report-view';
import { StockVariantScreen } from '~/kit/report/stock-variant-screen';
import { useAccountOptions } from '~/masters/account-picker';
import { booksQuery, callBooks } from '~/runtime/books/call-books';
import { useCompanyInfo } from '~/runtime/company/company-info';
import { readMultiLedger } from '../ledger-answers';
import { CONFIRMATION_COLUMNS } from './columns';
import { buildAccountConfirmationLines } from './model';
import { confirmationPaper } from './print';
import {
  confirmationSortKeys,
  parseConfirmationSearch,
  AppReportsSpecialReportsAccountConfirmationRoute as Route,
} from './route';

/**
 * These empty lists are made once, so they keep the same identity on every render. An inline `[]`
 * would be a new array each time and make the memo of the view rebuild for as long as the answer
 * is missing.
 */
const NO_ENTRIES: TrialBalanceEntry[] = [];
const NO_TYPES: AccountType[] = [];

export function Screen() {
  const search = Route.useSearch();
  const { types: chosen, zero, q, sort, at, dated } = search;
  const patch = useSearchPatch(parseConfirmationSearch);
  const navigate = useNavigate();
  const period = useReportPeriod(search, patch);
  // Named as the queries expect them, since the object is spread into the trial balance query, the
  // multi-ledger query and the search of the ledger link.
  const dates = { start_date: period.start, end_date: period.end };
  const { data: company } = useCompanyInfo();
  const { accounts, loading, error } = useAccountOptions();
  const { data: types = NO_TYPES } = useQuery({
    ...booksQuery(listAccountTypes),
    select: answer => answer.data,
  });
  // The flag becomes true once both ends of the period are set; a half-filled period is not a
  // question to ask.
  const { answer, state } = useReportAnswer(
    booksQuery(getTrialBalance, { query: { ...dates, type: 'detailed', group_by_type: 'false' } }),
    Boolean(period.start && period.end),
  );
  const entries = answer?.data.entries ?? NO_ENTRIES;
  // The dependencies are the separate choices rather than `search` as a whole, so a new letter
  // date, mark or cursor place does not by itself rebuild the lines.
  const view = useMemo(
    () =>
      buildAccountConfirmationLines(
        accounts,
        types,
        entries,
        { types: chosen, zero, q, sort },
        CONFIRMATION_COLUMNS,
      ),
    [accounts, types, entries, chosen, zero, q, sort],
  );
  // The row that the grid last reported through `onActiveChange`. It is undefined until then, and
  // `letters` falls back to it when nothing is marked.
  const [active, setActive] = useState<ReportLine>();

  /** Makes the letters of the marked accounts, in the order of the list, or that of the current one. */
  const letters = async ({ rows, marked }: PrintedList<ReportLine>): Promise<ReportPaper[]> => {
    // Group rows are dropped because their ids are not accounts to ask for. Marked rows a,
    // [group], b give `[a, b]`; with no marks and the cursor on c the result is `[c]`, and with
    // neither it is empty.
    const wanted = marked
      ? rows.filter(row => !isGroupRow(row)).map(({ id }) => id)
      : active
        ? [active.id]
        : [];
    // Stops before the call, so an empty list of accounts is not sent; the caller gets the message
    // as a rejected promise.
    if (!wanted.length) throw new Error('Mark the accounts to confirm (F2), or move to one.');
    const { data } = await callBooks(getMultiLedger, { query: { ...dates, accounts: wanted.join(',') } });
    // Both maps are keyed by account id, because the papers follow the order of `wanted`, whatever
    // order the answer comes in.
    const ledgers = new Map(readMultiLedger(data).map(ledger => [ledger.id, ledger]));
    const parties = new Map(accounts.map(account => [account.id, account]));
    // An account without a ledger in the answer yields an empty array and so no paper: a, b, c
    // with ledgers for a and c give two letters, a before c. An account missing from `parties`
    // still gets its letter, with `account` undefined.
    return wanted.flatMap(id => {
      const ledger = ledgers.get(id);
      const letter = { company, account: parties.get(id), dated: dated ?? period.end };
      return ledger ? [confirmationPaper(ledger, period, letter)] : [];
    });
  };

  const open = (row: ReportRow) =>
    void navigate({ to: '/reports/financial-reports/ledger', search: { ...dates, account: row.id } });

  // The letter date is stored only when it differs from the period's end; picking the end date or
  // clearing the field stores undefined, so the date goes on following the period. For a period
  // ending 2026-06-30, picking that day stores nothing, while 2026-07-05 stays even if the period
  // moves. `loading` and `error` stand after the spread of `state` because they must override it
  // to take in the accounts' own loading and error.
  return (
    <StockVariantScreen
      title="A/c Confirmation"
      help={HELP}
      prefix="account-confirmation"
      search={search}
      patch={patch}
      fields={
        <>
          <PeriodFields prefix="account-confirmation" period={period} patch={patch} autoFocus={!at} />
          <Field label="Letter date" width="13rem">
            <DateInput
              when="free"
              value={dated ?? period.end}
              data-enter-advance=""
              onChange={({ target: { value } }) =>
                void patch({ dated: value === period.end ? undefined : value || undefined })
              }
            />
          </Field>
          <ReportMultiSelect
            dense
            label="A/c Category"
            allLabel="* All"
            value={chosen}
            options={optionsOf(types)}
            onChange={ids => void patch({ types: ids })}
          />
          <Checkbox
            label="Nil accounts"
            checked={zero}
            onCheckedChange={checked => void patch({ zero: checked })}
          />
        </>
      }
      findPlaceholder="Account, area, category…"
      things="accounts"
      pinned={2}
      table={CONFIRMATION_COLUMNS}
      view={view}
      sortKeys={confirmationSortKeys}
      onOpen={open}
      openLabel="Ledger"
      jumpLabel="Jump to account"
      onActiveChange={setActive}
      emptyText="No accounts for these choices."
      status={
        <>
          <span>{counted(view.lines.length, 'account')}</span>
          <span>
            Closing Dr {formatFixedAmount(view.closingDr)} · Cr {formatFixedAmount(view.closingCr)}
          </span>
          {active && !search.sel.length && (
            <span>
              <PrintHint>the letter of {active.name}</PrintHint>
            </span>
          )}
        </>
      }
      markedText="their letters"
      printLabel="Print letters"
      prints={letters}
      {...state}
      loading={loading || state.loading}
      error={error ?? state.error}
    />
  );
}

/**
 * Declared below `Screen`, which reads it only while rendering, after the module has run. The keys
 * are named here as plain text, so a changed key must be changed here too.
 */
const HELP = (
  <>
    <p>
      Balance confirmation letters: each marked account prints its statement for the period (opening, every
      entry, totals and closing balance) followed by a letter asking the party to confirm the closing balance,
      with a reply block to sign and return.
    </p>
    <p>
      Choose account categories to list only those accounts; click Area to list them by area. F2 marks
      accounts and F8 marks all; F10 prints the marked accounts, or the account under the cursor when none is
      marked, and F12 exports their statements to Excel. Enter opens the ledger.
    </p>
  </>
);
