/*
 * Draws a money book of any kind: it asks for the entries of the chosen account and period, has
 * buildMoneyBook lay them out in steps, and hands the view and its columns to the shared report
 * screen. The choices live in the search of the page, and each change goes back there through
 * patch, from which the next query follows. The kind decides whether there is an account to
 * choose, which columns appear and how the paper looks. Opening a row leads to its bill, its
 * voucher or a ledger of one day.
 */
import { useNavigate } from '@tanstack/react-router';
import { counted } from '@zarvo/values/format';
import { BANK_TYPES, CASH_TYPES } from '@zarvo/values/money-types';
import { useMemo } from 'react';
import { formatBalance, formatFixedAmount } from '~/kit/figures/formats';
import { standoutRow } from '~/kit/grid/standout-row';
import { dateRangeLine } from '~/kit/report/print/print-model';
import { useFirstDays, useLongReportAnswer } from '~/kit/report/report-answer';
import { PeriodFields, useReportPeriod } from '~/kit/report/report-period';
import { useSearchPatch } from '~/kit/report/report-search';
import type { ReportRow } from '~/kit/report/report-view';
import { StockVariantScreen } from '~/kit/report/stock-variant-screen';
import { useViewInSteps } from '~/kit/report/view-in-steps';
import { useAccountOptions } from '~/masters/account-picker';
import { useOpenBill } from '~/runtime/navigation/open-bill';
import { useOpenVoucher } from '~/runtime/navigation/open-voucher';
import { StatusAlert } from '../../financial/status-alert';
import { missingAccountText } from '../missing-account';
import { MoneyAccountField } from '../money-account-field';
import { type MoneyBookSource, moneyBookQuery } from './answers';
import { moneyBookColumns, moneyBookPaper } from './columns';
import type { MoneyBookKind } from './kinds';
import { buildMoneyBook, type MoneyBookRow, type MoneyBookView } from './model';
import styles from './money-book.module.css';
import {
  MONEY_BOOK_HIDE_KEYS,
  MONEY_BOOK_SORT_KEYS,
  type MoneyBookSearch,
  parseMoneyBookSearch,
} from './route';

/**
 * One constant object, so renders without an answer pass on the same source instead of a new one
 * each time.
 */
const NOTHING: MoneyBookSource = { lines: [] };
/**
 * Only these two books are kept for an account; the other kinds fall back to the empty list.
 */
const ACCOUNT_TYPES: Partial<Record<MoneyBookKind, readonly string[]>> = {
  cash: CASH_TYPES,
  bank: BANK_TYPES,
};
const NO_TYPES: readonly string[] = [];

interface MoneyBookProps {
  kind: MoneyBookKind;
  title: string;
  printTitle: string;
  help: string;
  search: MoneyBookSearch;
}

/** The screen of all six books: cash book, bank book, journal and the three day books. */
export function MoneyBook({ kind, title, printTitle, help, search }: MoneyBookProps) {
  const { account, sort, at } = search;
  const patch = useSearchPatch(parseMoneyBookSearch);
  const period = useReportPeriod(search, patch);
  const { start, end } = period;
  const { options: accounts, loading, error } = useAccountOptions(ACCOUNT_TYPES[kind] ?? NO_TYPES, true);
  // Set only for the books of one account, so an empty list of accounts in the other four isn't
  // taken for a missing account.
  const ofAccount = kind === 'bank' || kind === 'cash' ? kind : undefined;
  // Waits until the accounts have loaded without error, since before that an empty list says
  // nothing.
  const hasNone = ofAccount !== undefined && !loading && !error && accounts.length === 0;
  // Without a bank account there is nothing to ask for. The cash book asks all the same, and its
  // answer may name an account itself.
  const isReady = Boolean(start && end) && !(kind === 'bank' && hasNone);
  const query = { account, start_date: start, end_date: end };
  // Where first days are given, a second query with the same account and start but that earlier
  // end goes along with the full one.
  const firstDays = useFirstDays(at, period);
  const { answer, state } = useLongReportAnswer(
    moneyBookQuery(kind, query),
    isReady,
    firstDays ? moneyBookQuery(kind, { ...query, end_date: firstDays }) : undefined,
  );
  // An answer outweighs the empty list of accounts. Only when both are lacking does the screen
  // drop its loading and error states and show the text about the missing account.
  const lacksAccount = hasNone && !answer;
  const source = answer ?? NOTHING;
  // While the view is late, the screen gets 'soon' as its loading state unless the answer itself
  // is still loading.
  const { view, isLate } = useViewInSteps(source, { kind, sort }, buildMoneyBook);
  const { hasCheque, hasSubaccount } = view;
  // Depends on the two flags and not on the view, so a new answer or sort with the same filled
  // columns keeps the same table.
  const table = useMemo(
    () => moneyBookColumns(kind, { hasCheque, hasSubaccount }),
    [kind, hasCheque, hasSubaccount],
  );
  const open = useOpenLine();

  // With no account in the search, the field shows the one that the answer was made for.
  const shown = account || (source.accountId ?? '');
  // The label from the list comes first; the name in the answer serves when the account isn't in
  // that list.
  const name = accounts.find(({ value }) => value === shown)?.label ?? source.accountName ?? '';
  // The bank book shows its field even with a single account; elsewhere one account leaves nothing
  // to choose, so its name moves to the status line and the period takes the focus. Choosing
  // another account also empties at in the search.
  const isChoosing = kind === 'bank' || accounts.length > 1;

  return (
    <StockVariantScreen
      title={title}
      help={<Help text={help} />}
      prefix={`${kind}-book`}
      search={search}
      patch={patch}
      fields={
        <>
          {isChoosing && (
            <MoneyAccountField
              label={kind === 'bank' ? 'Bank A/c' : 'Cash A/c'}
              accounts={accounts}
              value={shown}
              autoFocus={!at}
              onChange={chosen => void patch({ account: chosen, at: '' })}
            />
          )}
          <PeriodFields
            prefix={`${kind}-book`}
            period={period}
            patch={patch}
            autoFocus={!at && !isChoosing}
          />
        </>
      }
      findable={false}
      markable={false}
      things="entries"
      table={table}
      view={view}
      sortKeys={MONEY_BOOK_SORT_KEYS}
      hideable={MONEY_BOOK_HIDE_KEYS}
      pinned={1}
      jumpText={row => (row.kind === 'line' ? row.account : '')}
      jumpLabel="Jump to account"
      rowClass={noteClass}
      onOpen={open}
      openLabel="Open voucher / bill"
      status={<BookStatus view={view} name={isChoosing ? '' : name} difference={source.difference ?? 0} />}
      prints={list => [
        {
          ...moneyBookPaper(kind, view, search, list),
          title: printTitle,
          about: kind === 'bank' ? name : undefined,
          lines: [
            {
              label: dateRangeLine(start, end),
              value: name && ['Account Name : ', <b key="name">{name}</b>],
            },
          ],
        },
      ]}
      {...state}
      loading={!lacksAccount && (state.loading || (isLate && 'soon'))}
      error={lacksAccount ? null : (state.error ?? error)}
      emptyText={lacksAccount ? missingAccountText(ofAccount) : 'No entries in this period.'}
    />
  );
}

/** Opens the bill or voucher behind a line. For a sum of a day's sales it opens its account's ledger of that day. */
function useOpenLine(): (row: ReportRow<MoneyBookRow>) => void {
  const navigate = useNavigate();
  const openBill = useOpenBill();
  const openVoucher = useOpenVoucher();
  return row => {
    if (row.kind !== 'line') return;
    // The bill comes first when a line has both ids. A line with neither goes to the ledger with
    // start and end on its own date, and without an account nothing opens.
    const { invoiceId, voucherId, accountId: account, date } = row;
    if (invoiceId) openBill(invoiceId);
    else if (voucherId) openVoucher(voucherId);
    else if (account) {
      const day = { account, start_date: date, end_date: date };
      void navigate({ to: '/reports/financial-reports/ledger', search: day });
    }
  };
}

/**
 * The other roles double as class names in the stylesheet, so a new role needs a class of the same
 * name to be styled.
 */
function noteClass(row: MoneyBookRow): string | undefined {
  if (row.kind === 'line') return undefined;
  return row.role === 'day' ? `${standoutRow} ${styles.day}` : styles[row.role];
}

interface BookStatusProps {
  view: MoneyBookView;
  /** The name of the account, where no field has it. */
  name: string;
  /**
   * Zero means that the ledger agrees, and an answer without a difference is passed in as zero
   * too. Either sign raises the alert, which shows the amount without its sign.
   */
  difference: number;
}

function BookStatus({ view, name, difference }: BookStatusProps) {
  // Days is 0 in a book not told by day, which drops that part of the count. Opening and closing
  // are tested against undefined, so a balance of zero still shows.
  const { count, days, opening, closing } = view;
  return (
    <>
      {name && <span>{name}</span>}
      <span>
        {counted(count, 'entry')}
        {days > 0 && ` on ${counted(days, 'day')}`}
      </span>
      {opening !== undefined && <span>Opening {formatBalance(opening)}</span>}
      {closing !== undefined && <span>Closing {formatBalance(closing)}</span>}
      {difference !== 0 && (
        <StatusAlert>
          Cash ledger differs by {formatFixedAmount(Math.abs(difference))} — check the voucher postings
        </StatusAlert>
      )}
    </>
  );
}

/**
 * Only the first paragraph belongs to the single book; the rest is shared, so it has to hold for
 * all six kinds.
 */
function Help({ text }: { text: string }) {
  return (
    <>
      <p>{text}</p>
      <p>
        Click a column title to sort the entries within each day, and again to reverse; the day headings and
        balances stay in place. Columns chooses the columns shown and printed. Enter opens the voucher or bill
        of an entry.
      </p>
      <p>Every choice is kept in the page address, so a copied link opens the same book. F10 prints it.</p>
    </>
  );
}
