/*
 * Builds the SQL for the list of vouchers in a period and has it written as JSON by day. An inner
 * query picks the vouchers and sums up their postings; `FIELDS` then says how each column is made
 * from its rows. What a bill posted appears only if it has an adjustment type.
 */
import { BILL_TYPES } from '@zarvo/native-contract/books/document-fields';
import { NOTE_TYPES } from '@zarvo/native-contract/books/notes/notes';
import type { VoucherRegisterRow } from '@zarvo/native-contract/books/vouchers/voucher-register';
import type { BooksDatabase } from '@zarvo/service/database';
import { type JsonPart, writtenDays } from '../figures/written-json';
import type { Period } from '../figures/year-bounds';
import { VOUCHER_NUMBER } from './read-voucher';

const OWN_KINDS = [...NOTE_TYPES, ...BILL_TYPES].map(type => `'${type}'`).join(', ');
/**
 * The purpose is the kind only if it is in this list; a journal with any other purpose stays a JV.
 */
const KIND = `iif(adjustment_type IN (${OWN_KINDS}), adjustment_type, voucher_type)`;

/**
 * Reads from an outer row named `voucher`, so the query around it must use that alias.
 */
const firstAccount = (side: 'debit' | 'credit') =>
  `(SELECT display_name FROM ledger row JOIN accounts_master account ON account.id = row.account
    WHERE row.entry = voucher.entry AND row.${side} > 0 ORDER BY row.position LIMIT 1)`;

/**
 * Line counts and amount come from the inner query. Dividing by 100.0 keeps the paise, 12345
 * giving 123.45, where 100 would cut them off. For SR the customer's number moves to the external
 * reference, as `VOUCHER_NUMBER` shows the series and its number instead.
 */
const FIELDS: Record<keyof VoucherRegisterRow, string> = {
  id: 'id',
  kind: KIND,
  number: VOUCHER_NUMBER,
  date: 'date',
  debit_account: `coalesce(${firstAccount('debit')}, '')`,
  credit_account: `coalesce(${firstAccount('credit')}, '')`,
  debit_lines: 'debit_lines',
  credit_lines: 'credit_lines',
  amount: 'amount / 100.0',
  narration: 'narration',
  note_description: 'note_description',
  cheque_number: 'cheque_number',
  external_reference: "iif(adjustment_type = 'SR', voucher_number, external_reference)",
};

// With a limit, even one that lets all pass, the database keeps the order.
const VOUCHERS = `
  SELECT voucher.*, count(nullif(debit, 0)) AS debit_lines, count(nullif(credit, 0)) AS credit_lines,
    sum(debit) AS amount
  FROM journal_master voucher INDEXED BY vouchers_by_date
  CROSS JOIN ledger posting ON posting.entry = voucher.entry
  WHERE voucher.date BETWEEN @start AND @end AND (invoice IS NULL OR adjustment_type <> '')
    AND (@kinds = '[]' OR ${KIND} IN (SELECT value FROM json_each(@kinds)))
  GROUP BY voucher.date, voucher.entry ORDER BY voucher.date, voucher.entry LIMIT -1`;

/** The vouchers of the period by date and order of entry: `ColumnsByDay` of them. */
export function voucherRegister(
  database: BooksDatabase,
  period: Period,
  kinds: readonly string[] = [],
): JsonPart[] {
  // No kinds become `[]`, which the query takes as no filter.
  return writtenDays(database, 'date', FIELDS, `(${VOUCHERS}) voucher`, {
    ...period,
    kinds: JSON.stringify(kinds),
  });
}
