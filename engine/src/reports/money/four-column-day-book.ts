import type {
  DayBookEntry,
  DayBookVariant,
} from '@zarvo/native-contract/books/reports/money/four-column-day-book';
import type { BooksDatabase } from '@zarvo/service/database';
import { DOCUMENT_TYPE } from '../../figures/account-rows';
import { rupees } from '../../figures/amounts';
import { cashParts, MOVES_CASH } from '../../figures/cash-parts';
import { DOCUMENT_DAYS, dayByDay, dayColumns, type JsonPart, joinLists } from '../../figures/written-json';
import type { Period } from '../../figures/year-bounds';
import { moneyBookFields } from './book-fields';
import { moneyAccounts, openingOf } from './money-account';

const IS_SALE = "(voucher.adjustment_type = 'SIN' AND voucher.invoice IS NOT NULL)";
const IS_NOTE = `(${DOCUMENT_TYPE} IN ('CNI', 'CNR', 'DNI', 'DNR'))`;
const IS_CREDIT_BILL = "((SELECT payment_mode FROM invoice_master WHERE entry = voucher.entry) IS 'credit')";
/** Credit bills, and notes that move no cash. */
const IS_OWED = `(NOT ${MOVES_CASH} AND (${IS_CREDIT_BILL} OR ${IS_NOTE}))`;

/** The documents of each book, and which of them a day sums up: the others stand there one by one. */
const DOCUMENTS: Record<DayBookVariant, [documents: string, summed: string]> = {
  standard: ['true', `(${IS_SALE} AND (${MOVES_CASH} OR ${IS_OWED}))`],
  cash: [`NOT ${IS_OWED}`, 'false'],
  bills: [`(${IS_OWED} OR ${IS_NOTE})`, IS_SALE],
};

const DOCUMENT_FIELDS: Record<keyof DayBookEntry, string> = {
  ...moneyBookFields,
  receipt: 'receipt / 100.0',
  credit: 'iif(is_cash, 0, credit - receipt) / 100.0',
  debit: 'iif(is_cash, 0, debit - payment) / 100.0',
  payment: 'payment / 100.0',
};

const SINGLE_DOCUMENTS = `
  SELECT ${dayColumns(DOCUMENT_FIELDS)}
  FROM part row
  CROSS JOIN journal_master voucher ON voucher.entry = row.entry
  CROSS JOIN accounts_master account ON account.id = row.account
  WHERE NOT is_summed AND (receipt + payment > 0 OR NOT is_cash AND debit + credit > 0)`;

/** One line for each account: no document stands behind it. */
const SUMMED_FIELDS: Record<keyof DayBookEntry, string> = {
  date: '@start',
  invoice_no: "''",
  voucher_number: "''",
  voucher_reference: "''",
  voucher_type: "'SIN'",
  account_name: 'display_name',
  account_id: 'account',
  narration: "''",
  voucher_id: "''",
  invoice_id: "''",
  receipt: 'receipt / 100.0',
  credit: '(credit - receipt) / 100.0',
  debit: '(debit - payment) / 100.0',
  payment: 'payment / 100.0',
};

const SUMMED_SALES = `
  SELECT ${dayColumns(SUMMED_FIELDS)}
  FROM (
    SELECT moves_cash, account, display_name, sum(receipt) AS receipt, sum(payment) AS payment,
      sum(credit) AS credit, sum(debit) AS debit
    FROM part JOIN accounts_master ON accounts_master.id = account
    WHERE is_summed AND debit + credit > 0 AND NOT is_cash
    GROUP BY moves_cash, account
    ORDER BY moves_cash DESC, min(position), display_name COLLATE NOCASE)`;

/** A `FourColumnDayBook`. */
export function fourColumnDayBook(
  database: BooksDatabase,
  period: Period,
  variant: DayBookVariant,
): JsonPart[] {
  const accounts = moneyAccounts(database, 'Cash');
  const opening = openingOf(database, accounts, period.start);
  const head = {
    show_cash_balances: variant !== 'bills',
    opening_balance: rupees(Math.abs(opening)),
    opening_balance_is_credit: opening < 0,
  };
  const days = dayByDay<[summed: Uint8Array, documents: Uint8Array]>(
    database,
    DOCUMENT_DAYS,
    `${cashParts(...DOCUMENTS[variant])} SELECT (${SUMMED_SALES}), (${SINGLE_DOCUMENTS})`,
    { ...period, cash: JSON.stringify(accounts.map(({ id }) => id)) },
  );
  return [`${JSON.stringify(head).slice(0, -1)},"days":`, ...joinLists(days.flat()), '}'];
}
