import { type BooksDatabase, row, value } from '@zarvo/service/database';

export interface ChequePayment {
  /** Of its voucher; missing in what earlier versions kept of last year's. */
  id?: string;
  date: string;
  number: string;
  paise: number;
}

interface WrittenCheque {
  id: string;
  bank_account: string;
  payee_account: string;
  cheque_number: string;
  /** What clearing it has posted. */
  payment_voucher?: string | null;
}

/** Under this name a year keeps the cheques that it took over from the one before it. */
export const CARRIED_CHEQUE = 'cheque';

/**
 * The payment that clearing a cheque has made, or that somebody has entered for it by hand: from its bank to its payee,
 * with its number. Last year's books may have it, too.
 */
export function chequePayment(
  database: BooksDatabase,
  cheque: WrittenCheque,
  until = '9999-12-31',
): ChequePayment | undefined {
  const { id, bank_account, payee_account, cheque_number, payment_voucher = '' } = cheque;
  const paid = row<ChequePayment>(
    database,
    `SELECT voucher.id, voucher.date, voucher.voucher_number AS number, paid.debit AS paise
     FROM ledger paid JOIN journal_master voucher ON voucher.entry = paid.entry
     WHERE paid.account = @payee_account AND paid.debit > 0 AND voucher.date <= @until
       AND (voucher.id = @payment_voucher OR voucher.cheque_number <> ''
         AND ltrim(voucher.cheque_number, '0') = ltrim(@cheque_number, '0') COLLATE NOCASE)
       AND EXISTS (SELECT 1 FROM ledger bank
         WHERE bank.entry = paid.entry AND bank.account = @bank_account AND bank.credit > 0)
     ORDER BY paid.entry LIMIT 1`,
    { payee_account, bank_account, cheque_number, payment_voucher, until },
  );
  if (paid) return paid;
  const before = value<string>(
    database,
    "SELECT closed ->> '$.paid' FROM carried_records WHERE kind = ? AND record = ?",
    CARRIED_CHEQUE,
    id,
  );
  return before ? JSON.parse(before) : undefined;
}
