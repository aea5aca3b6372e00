/*
 * Draws one screen for two reports on a linked account: the plain statement and the statement with
 * interest. The mode decides whether there are interest terms, and those decide the query, the
 * columns, the printed heading and the totals. The account, period, filter and open panel live in
 * the search, and the fields change them through patch instead of local state. The answer of
 * consolidatedQuery goes through buildLedgerView to LedgerScreen, while the status line and the
 * opening alerts also read the answer itself. The list of linked accounts is a separate query that
 * fills the choice, gives the name and decides whether the setup opens unasked.
 */
import { useQuery } from '@tanstack/react-query';
import {
  type ConsolidatedAccount,
  listConsolidatedAccounts,
} from '@zarvo/native-contract/books/linked-companies/consolidated-accounts';
import { useMemo } from 'react';
import { toolbarButtonClass } from '~/kit/document/toolbar-button';
import { SelectField } from '~/kit/fields/select';
import { formatBalance, formatFixedAmount } from '~/kit/figures/formats';
import { dateRangeLine } from '~/kit/report/print/print-model';
import { useReportAnswer } from '~/kit/report/report-answer';
import { PeriodFields, useReportPeriod } from '~/kit/report/report-period';
import type { SearchPatch } from '~/kit/report/report-search';
import { booksQuery } from '~/runtime/books/call-books';
import { useCompanyInfo } from '~/runtime/company/company-info';
import { LedgerScreen } from '../../ledgers/ledger-screen';
import { buildLedgerView } from '../../ledgers/ledger-view';
import { OpeningAlerts } from '../consolidation';
import { ConsolidationSetup } from '../consolidation-setup/consolidation-setup';
import { interestTotals } from '../interest-paper';
import { ConsolidatedTerms, termLines } from './consolidated-terms';
import { consolidatedQuery } from './model';
import type { ConsolidatedInterestSearch, ConsolidatedLedgerSearch } from './route';

const LEDGER_COLUMNS = { company: true, type: true, ref: true };
const INTEREST_COLUMNS = { ...LEDGER_COLUMNS, interest: true };
const PAPER = { dateTitle: 'Tr.Date', descriptionTitle: 'Transaction Details', openings: false };
/**
 * One shared empty list, so that accounts keeps its identity between renders while there is no
 * answer.
 */
const NO_ACCOUNTS: ConsolidatedAccount[] = [];

/**
 * The mode ties search and patch together: a check of props.mode narrows both, so the interest
 * fields can only be given a patch that knows the rates and the method.
 */
type ConsolidationScreenProps =
  | { mode: 'ledger'; search: ConsolidatedLedgerSearch; patch: SearchPatch<ConsolidatedLedgerSearch> }
  | { mode: 'interest'; search: ConsolidatedInterestSearch; patch: SearchPatch<ConsolidatedInterestSearch> };

/** The screen of a linked account over all its companies and years, as a statement or with interest. */
export function ConsolidationScreen(props: ConsolidationScreenProps) {
  const { search } = props;
  // What both reports share changes only ledger fields, so either patch fits this narrower type.
  // ConsolidatedTerms needs the full one and takes props.patch after a check of the mode.
  const patch: SearchPatch<ConsolidatedLedgerSearch> = props.patch;
  // Null for the plain statement. Everything below that differs between the reports asks this
  // value, apart from the terms fields, which need the narrowed props.
  const terms = props.mode === 'interest' ? props.search : null;
  const title = terms ? 'Consolidated Interest' : 'Consolidated Ledger';
  const { account, setup, q, at } = search;
  const period = useReportPeriod(search, patch);
  const { start, end } = period;
  const company = useCompanyInfo().data?.name ?? '';

  const linked = useQuery(booksQuery(listConsolidatedAccounts));
  const accounts = linked.data?.data ?? NO_ACCOUNTS;
  // Empty until the list is read, and also when the id in the search is no longer linked; the page
  // title then falls back to the report title alone.
  const name = accounts.find(({ id }) => id === account)?.name ?? '';
  // The condition is true only with an account and both dates, so a half-filled period or the
  // empty choice doesn't count as a question to answer.
  const { answer, state } = useReportAnswer(
    consolidatedQuery({ account, start_date: start, end_date: end }, terms),
    Boolean(account && start && end),
  );
  // Without an account no answer counts, whatever the hook still holds. Clearing the choice thus
  // empties the rows, the alerts and the status together.
  const shown = account ? answer : undefined;
  // The view takes a list of ledgers, here one or none. It is built again only for another answer
  // or another find text, not for each render.
  const view = useMemo(() => buildLedgerView(shown ? [shown.ledger] : [], q), [shown, q]);
  const labels = shown?.databases.join(' · ') ?? '';
  // Open when asked for, or when the list was read and is empty. The check of isSuccess matters
  // because accounts is also empty while the list loads or after it failed, and the panel must not
  // open for that.
  const isSettingUp = setup || (linked.isSuccess && accounts.length === 0);

  // The order of the last props counts: loading and error stand after the spread of state and
  // replace its values. Without an account neither the loading nor the error of the statement is
  // shown. A failed list of accounts comes before a failed statement, since nothing can be chosen
  // without it. Another account also clears the place held in at, which belonged to the former
  // rows.
  return (
    <LedgerScreen
      title={title}
      pageTitle={name ? `${name} — ${title}` : title}
      help={<Help isInterest={terms !== null} />}
      prefix="consolidated"
      search={search}
      patch={patch}
      actions={
        <button
          type="button"
          aria-pressed={setup}
          className={toolbarButtonClass(setup ? 'primary' : 'outline')}
          onClick={() => void patch({ setup: !setup })}
        >
          Setup
        </button>
      }
      fields={
        <>
          <SelectField
            label="A/c Name"
            fieldWidth="24rem"
            data-autofocus={at ? undefined : ''}
            required
            value={account}
            options={[
              { value: '', label: 'Choose…' },
              ...accounts.map(one => ({ value: one.id, label: one.name })),
            ]}
            onValueChange={chosen => void patch({ account: chosen, at: '' })}
          />
          {/* The period isn't bound to the open year: the statement is over several. */}
          <PeriodFields prefix="consolidated" period={{ ...period, fyStart: '', fyEnd: '' }} patch={patch} />
          {props.mode === 'interest' && <ConsolidatedTerms search={props.search} patch={props.patch} />}
        </>
      }
      above={
        <>
          <OpeningAlerts
            differences={shown?.differences ?? []}
            sentence={(entity, recorded, expected) =>
              `${entity}: the next year records an opening of ${recorded}; the year before closes at ${expected}. The statement carries the earlier closing.`
            }
          />
          {isSettingUp && <ConsolidationSetup />}
        </>
      }
      view={view}
      columns={terms ? INTEREST_COLUMNS : LEDGER_COLUMNS}
      paper={PAPER}
      prints={() => ({
        title: terms ? 'INTEREST DETAILS STATEMENT' : 'A/c STATEMENT',
        lines: [
          {
            label: [terms ? 'A/c Name : ' : 'A/c Statement : ', <b key="name">{name.toUpperCase()}</b>],
            value: labels,
          },
          { label: dateRangeLine(start, end) },
          ...(terms ? termLines(terms) : []),
        ],
        ...(terms && { totals: interestTotals(view, company) }),
      })}
      onOpenPosting={null}
      emptyText={
        account
          ? 'No postings for this account in the period.'
          : 'Choose a linked account above (Setup links accounts across the company databases).'
      }
      unchosen={!account && 'No account chosen'}
      status={
        shown && (
          <>
            {shown.ledger.opening !== null && <span>Opening {formatBalance(shown.ledger.opening)}</span>}
            <span>Debit {formatFixedAmount(view.totals.debit ?? 0)}</span>
            <span>Credit {formatFixedAmount(view.totals.credit ?? 0)}</span>
            <span>Closing {formatBalance(shown.ledger.closing)}</span>
            {terms && (
              <>
                <span>Interest {formatBalance(shown.ledger.interest ?? 0)}</span>
                <span>Grand total {formatBalance(shown.ledger.grandTotal ?? 0)}</span>
              </>
            )}
            <span>{labels}</span>
          </>
        )
      }
      readingText="Reading company databases…"
      {...state}
      loading={account !== '' && state.loading}
      // While the panel is open, it tells itself of a list that can't be read.
      error={(isSettingUp ? null : linked.error) ?? (account ? state.error : null)}
    />
  );
}

/**
 * Only the first paragraph depends on the report; the second holds for both.
 */
function Help({ isInterest }: { isInterest: boolean }) {
  return (
    <>
      <p>
        {isInterest
          ? 'Interest on an account linked across company databases and years: Single works on the daily balance, Bill-wise on each posting (credit days reduce the days of bills). Interest is only calculated here; it is never posted.'
          : 'The statement of an account linked across company databases and years. Consecutive years of one business carry the earlier closing; different businesses add their openings.'}
      </p>
      <p>
        Setup lists the company databases and the linked accounts. Find narrows the postings shown; balances
        stay those of the full statement. F10 prints.
      </p>
    </>
  );
}
