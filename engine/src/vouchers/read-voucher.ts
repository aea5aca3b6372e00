import type { AccountingVoucher, SavedJournalEntry } from '@zarvo/native-contract/books/vouchers/vouchers';
import { type BooksDatabase, row, rows, value } from '@zarvo/service/database';
import { Refusal } from '@zarvo/service/refusal';
import { rupees } from '../figures/amounts';

type StoredVoucher = Omit<AccountingVoucher, 'entries'> & { entry: number };

/**
 * What names a voucher in the books, as SQL. The posting of a sales return has the number that the customer gave his
 * paper, and customers may number theirs alike.
 */
export const VOUCHER_NUMBER = "iif(adjustment_type = 'SR', series || series_number, voucher_number)";

/** A typed voucher, or the posting of a bill or note, with both its sides. */
export function readVoucher(database: BooksDatabase, id: string): AccountingVoucher {
  const stored = row<StoredVoucher>(
    database,
    `SELECT entry, id, voucher_type, ${VOUCHER_NUMBER} AS voucher_number, series, coalesce(series_number, 0) AS series_number,
       date AS voucher_date, mode, narration, adjustment_type, external_reference, external_reference_date,
       note_description, cheque_number, cheque_date, coalesce(document_series, '') AS document_series
     FROM journal_master WHERE id = ?`,
    id,
  );
  if (!stored) throw new Refusal(404, 'This voucher was deleted meanwhile. Go back and refresh the list.');
  const { entry, ...voucher } = stored;
  const entries = rows<SavedJournalEntry>(
    database,
    `SELECT row.id, row.account, account.display_name AS account_name, row.narration, row.debit, row.credit,
       coalesce(row.subaccount, '') AS subaccount, row.subaccount_name,
       coalesce(row.category_id, '') AS category_id, row.company_name
     FROM ledger row JOIN accounts_master account ON account.id = row.account
     WHERE row.entry = ? ORDER BY row.position`,
    entry,
  );
  return {
    ...voucher,
    entries: entries.map(row => ({ ...row, debit: rupees(row.debit), credit: rupees(row.credit) })),
  };
}

/** Empty when the posting is gone. */
export function voucherOfEntry(database: BooksDatabase, entry: string): string {
  const id = value(
    database,
    'SELECT voucher.id FROM ledger row JOIN journal_master voucher ON voucher.entry = row.entry WHERE row.id = ?',
    entry,
  );
  return String(id ?? '');
}
