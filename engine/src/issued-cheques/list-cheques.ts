/*
 * Reads the issued cheques as they stood on a given day, with a status worked out from their
 * dates. `issuedCheques` does the query and is also what the changes to cheques check against.
 * `listedCheques` adds the payment found for each cheque, looked up one by one, up to the same
 * day. Both turn paise into rupees on the way out.
 */
import type {
  ChequeStatus,
  IssuedCheque,
  ListedCheque,
} from '@zarvo/native-contract/books/issued-cheques/issued-cheques';
import { type BooksDatabase, rows } from '@zarvo/service/database';
import { rupees } from '../figures/amounts';
import { chequePayment } from './cheque-payment';

/**
 * A filter that is missing or empty lets all cheques pass.
 */
interface AskedCheques {
  id?: string;
  as_of?: string | undefined;
  status?: ChequeStatus | undefined;
  bank?: string | undefined;
  payee?: string | undefined;
  number?: string | undefined;
}

/** The cheques, each with the payment that the books have for it. */
export function listedCheques(database: BooksDatabase, asked: AskedCheques): ListedCheque[] {
  return issuedCheques(database, asked).map(cheque => {
    // The asked day limits the payments as well, so a later one isn't shown. A payment carried
    // from last year may lack an id, which then becomes empty text.
    const paid = chequePayment(database, cheque, asked.as_of);
    if (!paid) return { ...cheque, payment: null };
    const { paise, id = '', ...payment } = paid;
    return { ...cheque, payment: { id, ...payment, amount: rupees(paise) } };
  });
}

/** What the bank did after the asked day hasn't happened yet. */
export function issuedCheques(database: BooksDatabase, asked: AskedCheques): IssuedCheque[] {
  // The last day stands for "no limit", and the empty texts switch their filters off through `IN
  // ('', …)`.
  const { as_of = '9999-12-31', id = '', status = '', bank = '', payee = '', number = '' } = asked;
  // An empty date sorts before '0', so BETWEEN keeps cheques without one out of cleared and
  // cancelled. Dates after the asked day come back empty, and so does the voucher of a later
  // clearing. The status is made in the inner query so that the outer one can filter by it.
  const cheques = rows<IssuedCheque>(
    database,
    `SELECT * FROM (
       SELECT cheque.id, bank_account, bank.display_name AS bank_name, payee_account,
         payee.display_name AS payee_name, cheque_number, issued_date, cheque_date, amount, narration,
         CASE WHEN cleared_date BETWEEN '0' AND @as_of THEN 'cleared'
           WHEN cancelled_date BETWEEN '0' AND @as_of THEN 'cancelled' ELSE 'pending' END AS status,
         iif(cleared_date <= @as_of, cleared_date, '') AS cleared_date,
         iif(cancelled_date <= @as_of, cancelled_date, '') AS cancelled_date,
         iif(cleared_date <= @as_of, coalesce(payment_voucher, ''), '') AS payment_voucher
       FROM issued_cheques cheque
       JOIN accounts_master bank ON bank.id = bank_account
       JOIN accounts_master payee ON payee.id = payee_account
       WHERE issued_date <= @as_of AND @id IN ('', cheque.id)
         AND (@number = '' OR ltrim(cheque_number, '0') = ltrim(@number, '0') COLLATE NOCASE))
     WHERE @status IN ('', status) AND @bank IN ('', bank_account) AND @payee IN ('', payee_account)
     ORDER BY issued_date, CAST(cheque_number AS INTEGER), cheque_number, id`,
    { as_of, id, status, bank, payee, number },
  );
  return cheques.map(cheque => ({ ...cheque, amount: rupees(cheque.amount) }));
}
