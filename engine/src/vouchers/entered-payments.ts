/*
 * Looks for bank receipts or payments already in the books with the same account, amount and
 * cheque number, leaving out the voucher given as `exclude`.
 */
import type { EnteredPayment } from '@zarvo/native-contract/books/vouchers/vouchers';
import { type BooksDatabase, rows } from '@zarvo/service/database';
import { paise } from '../figures/amounts';

interface TypedPayment {
  type: 'BR' | 'BP';
  account: string;
  number: string;
  amount: number;
  exclude: string;
}

/** Whoever types from the bank's statement may meet what somebody else has typed from the slip. */
export function enteredPayments(
  database: BooksDatabase,
  { amount, ...typed }: TypedPayment,
): EnteredPayment[] {
  // The sum of debit and credit finds the amount on whichever side it stands. Leading zeros and
  // the case of letters don't count, so 000123 finds 123.
  return rows(
    database,
    `SELECT voucher.voucher_number AS number, voucher.date
     FROM ledger posting INDEXED BY ledger_by_account
     CROSS JOIN journal_master voucher ON voucher.entry = posting.entry
     WHERE posting.account = @account AND posting.debit + posting.credit = @paise
       AND voucher.voucher_type = @type AND voucher.id <> @exclude
       AND ltrim(voucher.cheque_number, '0') = ltrim(trim(@number), '0') COLLATE NOCASE
     ORDER BY voucher.entry`,
    { ...typed, paise: paise(amount) },
  );
}
