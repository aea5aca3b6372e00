import type {
  DayBookEntry,
  DayBookVariant,
} from '@zarvo/native-contract/books/reports/money/four-column-day-book';
import { type BooksDatabase, value, values } from '@zarvo/service/database';
import { DOCUMENT_TYPE } from '../../figures/account-rows';
import { rupees } from '../../figures/amounts';
import { cashParts, MOVES_CASH } from '../../figures/cash-parts';
import type { Period } from '../../figures/year-bounds';
import { moneyBookFields } from './book-fields';
import { moneyAccounts, openingOf } from './money-account';

const IS_SALE = "(voucher.adjustment_type = 'SIN' AND voucher.invoice IS NOT NULL)";
const IS_NOTE = `(${DOCUMENT_TYPE} IN ('CNI', 'CNR', 'DNI', 'DNR'))`;
/** Credit bills, and notes that move no cash. */
const IS_OWED = `(NOT ${MOVES_CASH} AND (${IS_NOTE}
  OR voucher.invoice IN (SELECT id FROM invoice_master WHERE entry = row.entry AND payment_mode = 'credit')))`;

const IS_SUMMED_SALE = `(${IS_SALE} AND (${MOVES_CASH} OR ${IS_OWED}))`;

/** The documents of each book: those that a day sums up, and those that stand there one by one. */
const DOCUMENTS: Record<DayBookVariant, { summed: string; single: string }> = {
  standard: { summed: IS_SUMMED_SALE, single: `NOT ${IS_SUMMED_SALE}` },
  cash: { summed: 'false', single: `NOT ${IS_OWED}` },
  bills: { summed: `${IS_SALE} AND ${IS_OWED}`, single: `NOT ${IS_SALE} AND (${IS_OWED} OR ${IS_NOTE})` },
};

const record = (fields: Record<keyof DayBookEntry, string>) =>
  `json_object(${Object.entries(fields).map(([name, sql]) => `'${name}', ${sql}`)})`;

const singleDocuments = (documents: string) => `${cashParts(documents)}
  SELECT json_group_array(${record({
    ...moneyBookFields,
    receipt: 'receipt / 100.0',
    credit: 'iif(is_cash, 0, credit - receipt) / 100.0',
    debit: 'iif(is_cash, 0, debit - payment) / 100.0',
    payment: 'payment / 100.0',
  })})
  FROM part row
  CROSS JOIN journal_master voucher ON voucher.entry = row.entry
  CROSS JOIN accounts_master account ON account.id = row.account
  WHERE receipt + payment > 0 OR NOT is_cash AND debit + credit > 0`;

/** One line for each account: no document stands behind it. */
const summedSales = (documents: string) => `${cashParts(documents)}
  SELECT json_group_array(${record({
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
  })})
  FROM (
    SELECT moves_cash, account, display_name, sum(receipt) AS receipt, sum(payment) AS payment,
      sum(credit) AS credit, sum(debit) AS debit
    FROM part JOIN accounts_master ON accounts_master.id = account
    WHERE debit + credit > 0 AND NOT is_cash
    GROUP BY moves_cash, account
    ORDER BY moves_cash DESC, min(position), display_name COLLATE NOCASE)`;

/** A `FourColumnDayBook` as JSON, which the database writes as it does the lines of a cash book. */
export function fourColumnDayBook(database: BooksDatabase, period: Period, variant: DayBookVariant): string {
  const accounts = moneyAccounts(database, 'Cash');
  const cash = JSON.stringify(accounts.map(({ id }) => id));
  const opening = openingOf(database, accounts, period.start);
  const { summed, single } = DOCUMENTS[variant];
  const parts = [summedSales(summed), singleDocuments(single)];
  const dates = values<string>(
    database,
    'SELECT DISTINCT date FROM journal_master WHERE date BETWEEN @start AND @end ORDER BY date',
    { ...period },
  );
  const days = dates.flatMap(date => {
    const lists = parts.map(sql =>
      value<string>(database, sql, { start: date, end: date, cash })?.slice(1, -1),
    );
    const entries = lists.filter(Boolean).join(',');
    return entries ? `{"entries":[${entries}]}` : [];
  });
  const head = {
    show_cash_balances: variant !== 'bills',
    opening_balance: rupees(Math.abs(opening)),
    opening_balance_is_credit: opening < 0,
  };
  return `${JSON.stringify(head).slice(0, -1)},"days":[${days}]}`;
}
