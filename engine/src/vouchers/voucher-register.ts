import { BILL_TYPES } from '@zarvo/native-contract/books/document-fields';
import { NOTE_TYPES } from '@zarvo/native-contract/books/notes/notes';
import { type BooksDatabase, values } from '@zarvo/service/database';
import type { Period } from '../figures/year-bounds';

// A year holds a voucher for each bill as well, and all of them are listed at once: the database writes the rows as
// JSON itself, as it does for the register of bills.

const OWN_KINDS = [...NOTE_TYPES, ...BILL_TYPES].map(type => `'${type}'`).join(', ');
const KIND = `iif(adjustment_type IN (${OWN_KINDS}), adjustment_type, voucher_type)`;

const firstAccount = (side: 'debit' | 'credit') =>
  `(SELECT display_name FROM ledger row JOIN accounts_master account ON account.id = row.account
    WHERE row.entry = voucher.entry AND row.${side} > 0 ORDER BY row.position LIMIT 1)`;

/** The vouchers of the period by date and order of entry: each is a `VoucherRegisterRow` as JSON. */
export function voucherRegister(
  database: BooksDatabase,
  period: Period,
  kinds: readonly string[] = [],
): string[] {
  return values<string>(
    database,
    `SELECT json_object('id', voucher.id, 'kind', ${KIND}, 'number', voucher_number, 'date', voucher.date,
       'debit_account', coalesce(${firstAccount('debit')}, ''),
       'credit_account', coalesce(${firstAccount('credit')}, ''),
       'debit_lines', count(nullif(debit, 0)), 'credit_lines', count(nullif(credit, 0)),
       'amount', sum(debit) / 100.0, 'narration', voucher.narration, 'note_description', note_description,
       'cheque_number', cheque_number, 'external_reference', external_reference)
     FROM journal_master voucher INDEXED BY vouchers_by_date
     CROSS JOIN ledger posting ON posting.entry = voucher.entry
     WHERE voucher.date BETWEEN @start AND @end AND (invoice IS NULL OR adjustment_type <> '')
       AND (@kinds = '[]' OR ${KIND} IN (SELECT value FROM json_each(@kinds)))
     GROUP BY voucher.date, voucher.entry`,
    { ...period, kinds: JSON.stringify(kinds) },
  );
}
