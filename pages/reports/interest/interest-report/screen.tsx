/*
 * Puts the interest report together: the search in the address gives the query, the engine's
 * answer becomes ledgers, and these become the view that is shown and printed. One account and
 * many accounts share this path and differ in headings, status figures and printed lines. Find
 * works on the view alone and asks the engine nothing. The interest in the status line comes
 * straight from the answer, so it stays that of the full statement.
 */
import { useQuery } from '@tanstack/react-query';
import { getInterestReport } from '@zarvo/native-contract/books/reports/interest/interest-report';
import { counted } from '@zarvo/values/format';
import { useMemo } from 'react';
import { formatBalance, formatFixedAmount } from '~/kit/figures/formats';
import { dateRangeLine } from '~/kit/report/print/print-model';
import { shownQuery, useReportAnswer } from '~/kit/report/report-answer';
import { useReportPeriod } from '~/kit/report/report-period';
import { useSearchPatch } from '~/kit/report/report-search';
import { useAccountOptions } from '~/masters/account-picker';
import { accountTypesQuery } from '~/masters/account-queries';
import { booksQuery } from '~/runtime/books/call-books';
import { useCompanyInfo } from '~/runtime/company/company-info';
import { signedBalance } from '../../ledgers/ledger-answers';
import { LedgerScreen } from '../../ledgers/ledger-screen';
import { buildLedgerView, type LedgerAccount } from '../../ledgers/ledger-view';
import { interestTotals } from '../interest-paper';
import { readCharged } from '../statements';
import { InterestFields } from './interest-fields';
import { hasChosenAccounts, interestReportQuery } from './model';
import {
  type InterestReportSearch,
  parseInterestReportSearch,
  AppReportsFinancialReportsInterestReportRoute as Route,
} from './route';

const COLUMNS = { type: true, ref: true, interest: true };
/**
 * One shared array keeps the same identity between renders, so the memoised view isn't rebuilt
 * while there is no answer.
 */
const NO_LEDGERS: LedgerAccount[] = [];

export function Screen() {
  const search = Route.useSearch();
  const { mode, account, type, accounts: picked, q, at } = search;
  const isMany = mode === 'multiple';
  // Changes go through the same parser as the address, so choices that don't fit the new method
  // are dropped there.
  const patch = useSearchPatch(parseInterestReportSearch);
  const period = useReportPeriod(search, patch);
  const { start, end } = period;
  const company = useCompanyInfo().data?.name ?? '';

  const known = useAccountOptions();
  // The types are needed only for the choice of many accounts, so they aren't fetched for a single
  // one.
  const { data: types = [] } = useQuery({ ...accountTypesQuery, enabled: isMany });
  // The name stays empty until the accounts are loaded or when the id isn't among them; the page
  // title then falls back to the report's own name.
  const name = known.options.find(({ value }) => value === account)?.label ?? '';

  // This looks at the accounts only, while `query` needs both dates too. With an account but no
  // date, nothing is asked for, yet the screen doesn't say that no account is chosen.
  const isChosen = hasChosenAccounts(search);
  const query = interestReportQuery(search, start, end);
  // The signed interest is the net figure; the debit and credit interest are kept apart for the
  // status line of many accounts.
  const { answer, state } = useReportAnswer(
    shownQuery(
      // Without the account and both dates, the report isn't asked for.
      booksQuery(getInterestReport, { query: query ?? NO_QUERY }),
      ({ data }) => ({
        ledgers: data.accounts.map(readCharged),
        interest: signedBalance(data.interest, data.interest_is_credit),
        debit: data.interest_debit,
        credit: data.interest_credit,
      }),
    ),
    query !== null,
  );
  // Without a query no answer is used, so figures of an earlier choice can't stand beside
  // incomplete fields.
  const shown = query ? answer : undefined;
  const ledgers = shown?.ledgers ?? NO_LEDGERS;
  const view = useMemo(() => buildLedgerView(ledgers, q, isMany), [ledgers, q, isMany]);
  // Set only for a single account. With many it stays undefined, which leaves Outstanding and
  // Grand total out of the status line, as neither would speak for all of them.
  const [only] = isMany ? [] : ledgers;

  return (
    <LedgerScreen
      title="Interest Report"
      pageTitle={name ? `${name} — Interest Report` : 'Interest Report'}
      help={HELP}
      prefix="interest-report"
      search={search}
      patch={patch}
      fields={
        <InterestFields
          search={search}
          patch={patch}
          period={period}
          known={known}
          types={types}
          autoFocus={!at}
        />
      }
      view={view}
      columns={COLUMNS}
      paper={{ descriptionTitle: 'Particulars' }}
      prints={() => ({
        title: 'INTEREST DETAILS STATEMENT',
        lines: [
          isMany
            ? {
                label: `A/c Type : ${types.find(({ id }) => id === type)?.name ?? '* All'}`,
                value: picked.length > 0 && `${counted(picked.length, 'account')} chosen`,
              }
            : {
                label: ['A/c Name : ', <b key="name">{name.toUpperCase()}</b>],
                value: mode === 'bill-wise' && 'Bill Wise',
              },
          { label: dateRangeLine(start, end) },
          ...rateLines(search),
        ],
        totals: interestTotals(view, company),
      })}
      legend={isMany ? [] : [['list', 'Account list']]}
      emptyText={emptyText(search)}
      unchosen={!isChosen && (isMany ? 'Choose the accounts' : 'No account chosen')}
      status={
        shown && (
          <>
            {isMany && <span>{counted(ledgers.length, 'account')}</span>}
            <span>Debit {formatFixedAmount(view.totals.debit ?? 0)}</span>
            <span>Credit {formatFixedAmount(view.totals.credit ?? 0)}</span>
            {only && <span>Outstanding {formatBalance(only.closing)}</span>}
            {isMany && (
              <span>
                Interest Dr {formatFixedAmount(shown.debit)} · Cr {formatFixedAmount(shown.credit)}
              </span>
            )}
            <span>Interest {formatBalance(shown.interest)}</span>
            {only && <span>Grand total {formatBalance(only.grandTotal ?? 0)}</span>}
          </>
        )
      }
      {...state}
      loading={isChosen && state.loading}
      error={known.error ?? state.error}
    />
  );
}

/**
 * Fills the required parameters so that the query can be built while choices are missing. It is
 * never sent, because the request is switched off whenever `query` is null.
 */
const NO_QUERY = { start_date: '', end_date: '', method: 'single', debit_rate: '', debit_basis: '' } as const;

/**
 * Gives the printed lines that state the rates, leaving out a side that isn't charged. Credit days
 * stand beside the credit rate and only when above zero; the parser sets them to 0 for every
 * method but Bill Wise.
 */
function rateLines(search: InterestReportSearch) {
  const { mode, side, credit_days } = search;
  // The side picks both fields by name: a debit rate of 12 with a basis of 360 reads "Rate of
  // Interest 12 % for 360 Days on Debit Balance".
  const rate = (of: 'debit' | 'credit', balance: string) =>
    `Rate of Interest ${search[`${of}_rate`]} % for ${search[`${of}_basis`]} Days on ${balance} Balance`;
  // One rate serves both sides here. The credit rate in the search is then just the parser's usual
  // value and must not be printed.
  if (mode === 'multiple') return [{ label: rate('debit', 'Debit and Credit') }];
  return [
    ...(side === 'credit' ? [] : [{ label: rate('debit', 'Debit') }]),
    ...(side === 'debit'
      ? []
      : [{ label: rate('credit', 'Credit'), value: credit_days > 0 && `Credit Days : ${credit_days}` }]),
  ];
}

/**
 * Tells apart a report that found nothing from one that still lacks its accounts, using the same
 * test as `hasChosenAccounts` for each method.
 */
function emptyText({ mode, account, type, accounts }: InterestReportSearch): string {
  if (mode === 'multiple') {
    return type || accounts.length
      ? 'No postings or openings for these accounts in the period.'
      : 'Choose the account type or the accounts above.';
  }
  return account
    ? 'No postings for this account in the period.'
    : 'Type the account above to see its interest.';
}

const HELP = (
  <>
    <p>
      Simple interest on an account's ledger. Single charges each balance from its posting to the next posting
      (the last to the To date); Bill Wise charges each posting's own amount to the To date, credit days
      reducing the days of bills; Multiple runs the balances of the chosen accounts with one rate on both
      sides, the last balance of each account to the To date inclusive. The opening is the balance brought
      forward to the From date. Interest is only calculated here; it is never posted.
    </p>
    <p>
      Enter on a posting opens its bill or voucher. Find narrows the postings shown; the balances and interest
      stay those of the full statement. F10 prints.
    </p>
  </>
);
