/*
 * Writes a day book of all cash accounts together, in one of three variants, as pieces of JSON.
 * The variant picks two SQL conditions: which documents belong to the book, and which of them a
 * day adds up into sales. For each day, DAY then gives three lists: the summed sales by account,
 * the remaining documents, and the postings that move cash or an account other than cash. Postings
 * carry the entry of their document and the id of their account, and the names of the accounts are
 * sent once for all days.
 */
import type {
  DayBookVariant,
  FourColumnDayBook,
} from '@zarvo/native-contract/books/reports/money/four-column-day-book';
import { type BooksDatabase, value } from '@zarvo/service/database';
import { DOCUMENT_TYPE } from '../../figures/account-rows';
import { rupees } from '../../figures/amounts';
import { cashParts, MOVES_CASH } from '../../figures/cash-parts';
import { DOCUMENT_DAYS, dayByDay, type JsonPart, listedColumns } from '../../figures/written-json';
import type { Period } from '../../figures/year-bounds';
import { moneyBookFields } from './book-fields';
import { moneyAccounts, openingOf } from './money-account';

/**
 * These conditions are SQL text over a `voucher` row. The brackets around each let it be negated
 * or joined to another without changing its meaning.
 */
const IS_SALE = "(voucher.adjustment_type = 'SIN' AND voucher.invoice IS NOT NULL)";
const IS_NOTE = `(${DOCUMENT_TYPE} IN ('CNI', 'CNR', 'DNI', 'DNR'))`;
/**
 * A voucher without an invoice gives null in the subquery. IS turns that into false where = would
 * leave it null, and NOT and OR above it still get a plain answer.
 */
const IS_CREDIT_BILL = "((SELECT payment_mode FROM invoice_master WHERE entry = voucher.entry) IS 'credit')";
/** Credit bills, and notes that move no cash. */
const IS_OWED = `(NOT ${MOVES_CASH} AND (${IS_CREDIT_BILL} OR ${IS_NOTE}))`;

/** The documents of each book, and which of them a day sums up: the others stand there one by one. */
const DOCUMENTS: Record<DayBookVariant, [documents: string, summed: string]> = {
  standard: ['true', `(${IS_SALE} AND (${MOVES_CASH} OR ${IS_OWED}))`],
  cash: [`NOT ${IS_OWED}`, 'false'],
  bills: [`(${IS_OWED} OR ${IS_NOTE})`, IS_SALE],
};

type Day = FourColumnDayBook['days'][number];

const DOCUMENT: Record<keyof Day['bills'], string> = {
  entry: 'voucher.entry',
  invoice_no: moneyBookFields.invoice_no,
  voucher_number: moneyBookFields.voucher_number,
  voucher_reference: moneyBookFields.voucher_reference,
  voucher_type: moneyBookFields.voucher_type,
  narration: 'voucher.narration',
  voucher_id: moneyBookFields.voucher_id,
  invoice_id: moneyBookFields.invoice_id,
};

/**
 * Splits a posting into its cash part and the rest. A credit of 55 of which 15 came in cash gives
 * receipt 15 and credit 40. A cash account shows nothing in the inner columns.
 */
const POSTING: Record<keyof Day['lines'], string> = {
  entry: 'entry',
  account_id: 'account',
  narration: 'narration',
  receipt: 'receipt',
  credit: 'iif(is_cash, 0, credit - receipt)',
  debit: 'iif(is_cash, 0, debit - payment)',
  payment: 'payment',
};

/** All that a bill paid in cash posts is cash. */
const SALES: Record<keyof Day['sales'], string> = {
  account_id: 'account',
  narration: "''",
  receipt: 'iif(moves_cash, credit, 0)',
  credit: 'iif(moves_cash, 0, credit)',
  debit: 'iif(moves_cash, 0, debit)',
  payment: 'iif(moves_cash, debit, 0)',
};

/**
 * CROSS JOIN keeps SQLite to the written order, from the documents to their ledger rows. Sales
 * paid in cash and other sales stay apart, cash first, then by the earliest position of the
 * account within a document. AND binds before OR in the last condition, so a cash account is
 * listed just when it has a receipt or a payment.
 */
const DAY = `
  SELECT @start,
    (SELECT CAST(${listedColumns(SALES)} AS BLOB) FROM (
      SELECT moves_cash, account, debit, credit FROM (
        SELECT moves_cash, account, min(position) AS position, sum(debit) AS debit, sum(credit) AS credit
        FROM document CROSS JOIN ledger ON ledger.entry = document.entry
        WHERE is_summed AND debit + credit > 0 AND account NOT IN cash
        GROUP BY moves_cash, account)
      JOIN accounts_master ON accounts_master.id = account
      ORDER BY moves_cash DESC, position, display_name COLLATE NOCASE)),
    (SELECT CAST(${listedColumns(DOCUMENT)} AS BLOB)
      FROM document CROSS JOIN journal_master voucher ON voucher.entry = document.entry WHERE NOT is_summed),
    (SELECT CAST(${listedColumns(POSTING)} AS BLOB)
      FROM part WHERE receipt + payment > 0 OR NOT is_cash AND debit + credit > 0)`;

const ACCOUNT_NAMES =
  'SELECT CAST(json_group_array(json_array(id, display_name)) AS BLOB) FROM accounts_master';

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
  const days = dayByDay<[date: string, sales: Uint8Array, documents: Uint8Array, postings: Uint8Array]>(
    database,
    DOCUMENT_DAYS,
    `${cashParts(...DOCUMENTS[variant])} ${DAY}`,
    { ...period, cash: JSON.stringify(accounts.map(({ id }) => id)) },
  );
  // The pieces make one JSON object only in this order. The first day has place 0 and so gets no
  // comma before it.
  return [
    `${JSON.stringify(head).slice(0, -1)},"account_names":`,
    value<Uint8Array>(database, ACCOUNT_NAMES) ?? '[]',
    ',"days":[',
    ...days.flatMap(([date, sales, documents, postings], place): JsonPart[] => [
      `${place ? ',' : ''}{"date":"${date}","sales":`,
      ...[sales, ',"bills":', documents, ',"lines":', postings, '}'],
    ]),
    ']}',
  ];
}
