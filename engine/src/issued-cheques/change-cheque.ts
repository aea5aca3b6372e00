/*
 * Takes an issued cheque through its states: pending, then cleared or cancelled, and from cleared
 * back to pending by reopening. No state is stored. Each change reads the cheque through
 * `issuedCheques`, which derives the status from its dates, refuses what doesn't fit that status,
 * and then writes dates through the `Change`. Clearing may also post a bank payment, whose voucher
 * id the cheque keeps so that reopening can remove it. Amounts are paise in the table but rupees
 * in the form and in the cheques read here.
 */
import { paidAlready } from '@zarvo/bill-model/paid-cheque';
import { emptyJournalEntry, emptyVoucher } from '@zarvo/bill-model/voucher';
import type {
  ChequeClearance,
  IssuedChequeForm,
} from '@zarvo/native-contract/books/issued-cheques/cheque-changes';
import type { ChequeStatus, IssuedCheque } from '@zarvo/native-contract/books/issued-cheques/issued-cheques';
import { type BooksDatabase, value } from '@zarvo/service/database';
import { Refusal, wrongField } from '@zarvo/service/refusal';
import { formatDate } from '@zarvo/values/format';
import { LARGEST_RUPEES, paise, rupees } from '../figures/amounts';
import { dateInYear, yearBounds } from '../figures/year-bounds';
import { createVouchers, removeVoucher } from '../vouchers/save-voucher';
import type { Change, Row } from '../writing/change';
import { chequePayment } from './cheque-payment';
import { issuedCheques } from './list-cheques';

/**
 * Each text ends the sentence "Cheque 000123 …" in `chequeThatIs`. The one for pending is met only
 * by reopening, since the other changes ask for a pending cheque.
 */
const STATES: Record<ChequeStatus, string> = {
  pending: 'is not cleared',
  cleared: 'is cleared already',
  cancelled: 'is cancelled',
};

export function issueCheque(change: Change, form: IssuedChequeForm): void {
  change.insert('issued_cheques', chequeRow(change.database, form));
}

export function editCheque(change: Change, id: string, form: IssuedChequeForm): void {
  // The saved cheque goes along so that `chequeRow` doesn't take its own number for a double.
  const saved = chequeThatIs(change.database, id, 'pending');
  change.update('issued_cheques', id, chequeRow(change.database, form, saved));
}

export function clearCheque(change: Change, id: string, clearance: ChequeClearance): void {
  const { cleared_date, post_payment, document_series } = clearance;
  const cheque = chequeThatIs(change.database, id, 'pending');
  refuseBeforeIssue(cheque, cleared_date);
  const { cheque_number, cheque_date } = cheque;
  // Dates are year-first text, so comparing them as strings follows the calendar. A cheque dated
  // 2025-09-02 is refused for 2025-09-01 and passes on the day itself.
  if (cleared_date < cheque_date) {
    throw new Refusal(400, `Cheque ${cheque_number} is dated ${formatDate(cheque_date)}, after this date.`);
  }
  // A year that has ended can't know it: the next one has the cheque by then.
  const year = yearBounds(change.database);
  // Called for its refusal alone; the result isn't used. With books that end on 2026-03-31,
  // 2026-04-05 gets here and is refused.
  if (cleared_date > year.end) dateInYear(year, cleared_date);
  if (post_payment) refuseSecondPayment(change.database, cheque);
  // The voucher comes first because its id goes into the cheque's row. Without a posting the row
  // holds null.
  const payment_voucher = post_payment ? postPayment(change, cheque, cleared_date, document_series) : null;
  change.update('issued_cheques', id, { cleared_date, payment_voucher });
}

export function cancelCheque(change: Change, id: string, cancelled_date: string): void {
  refuseBeforeIssue(chequeThatIs(change.database, id, 'pending'), cancelled_date);
  // The date alone makes it cancelled. The row stays, and so its number remains taken for this
  // bank.
  change.update('issued_cheques', id, { cancelled_date });
}

export function reopenCheque(change: Change, id: string): void {
  const { payment_voucher } = chequeThatIs(change.database, id, 'cleared');
  // The cheque lets go of its voucher before that is removed, so its row never points at a voucher
  // that is gone. The id was read beforehand, and is empty where clearing posted nothing.
  change.update('issued_cheques', id, { cleared_date: '', payment_voucher: null });
  if (payment_voucher) removeVoucher(change, payment_voucher);
}

function chequeThatIs(database: BooksDatabase, id: string, status: ChequeStatus): IssuedCheque {
  // Without `as_of` all dates count, even later ones, so this is the latest state of the cheque.
  const [cheque] = issuedCheques(database, { id });
  if (!cheque) throw new Refusal(404, 'This cheque was deleted meanwhile. Go back and refresh the list.');
  if (cheque.status === status) return cheque;
  throw new Refusal(409, `Cheque ${cheque.cheque_number} ${STATES[cheque.status]}.`);
}

/**
 * Checks the form and turns it into a row, for a new cheque as well as for an edited one, which
 * comes as `saved`.
 */
function chequeRow(database: BooksDatabase, form: IssuedChequeForm, saved?: IssuedCheque): Row {
  const cheque_number = form.cheque_number.trim();
  if (!cheque_number) throw wrongField('cheque_number', 'Enter the number of the cheque.');
  const amount = paise(form.amount);
  // Stated as what must hold, so that an amount that is not a number fails too. 0.004 rupees comes
  // to no whole paisa and is refused as zero.
  if (!(amount > 0 && form.amount <= LARGEST_RUPEES)) {
    throw wrongField('amount', 'Enter an amount greater than zero.');
  }
  if (form.payee_account === form.bank_account) {
    throw wrongField('payee_account', "The payee can't be the bank itself. Choose who gets the cheque.");
  }
  // A cheque is the same one with and without the zeros before its number.
  const taken = value(
    database,
    `SELECT id FROM issued_cheques
     WHERE bank_account = ? AND ltrim(cheque_number, '0') = ltrim(?, '0') COLLATE NOCASE AND id <> ?`,
    form.bank_account,
    cheque_number,
    saved?.id ?? '',
  );
  // Two banks that were merged into one may both have had the number.
  const isSame = saved?.bank_account === form.bank_account && saved.cheque_number === cheque_number;
  // An edit that leaves bank and number exactly as saved passes in spite of a double. Of two
  // merged cheques 000123, one can get a new amount, but retyping its number as 0123 is refused.
  if (taken && !isSame)
    throw wrongField('cheque_number', `Cheque ${cheque_number} of this bank is already issued.`);
  // The checked values come after the spread, or the untrimmed texts and the rupees of the form
  // would overwrite them.
  return { ...form, cheque_number, amount, narration: form.narration.trim() };
}

function refuseBeforeIssue({ cheque_number, issued_date }: IssuedCheque, date: string): void {
  if (date >= issued_date) return;
  throw new Refusal(
    400,
    `Cheque ${cheque_number} was issued on ${formatDate(issued_date)}, after this date.`,
  );
}

function refuseSecondPayment(database: BooksDatabase, cheque: IssuedCheque): void {
  // No last day is given, so a payment of any date counts, also one carried over from last year's
  // books.
  const paid = chequePayment(database, cheque);
  if (!paid) return;
  const told = paidAlready(cheque.cheque_number, { ...paid, amount: rupees(paid.paise) });
  throw new Refusal(409, `${told} Clear it without “Post bank payment”.`);
}

/**
 * Enters one line, the payee's debit. The bank is named in the header as `cash_bank_account`, and
 * its balance falls by the same amount.
 */
function postPayment(change: Change, cheque: IssuedCheque, date: string, series: string): string {
  const { payee_account: account, amount: debit, narration, cheque_number, cheque_date } = cheque;
  const book = value<string>(
    change.database,
    'SELECT accounting_transaction_type FROM document_series WHERE id = ?',
    series,
  );
  // An empty or unknown series finds no book. One of another kind of voucher does find a book, and
  // is refused later, while the voucher is created.
  if (!book) throw new Refusal(400, 'Select the series of the payment.');
  const [payment = ''] = createVouchers(change, {
    ...emptyVoucher(date),
    transaction_type: 'BP',
    transaction_type_id: book,
    document_series: series,
    payment_mode: 'Bank',
    cash_bank_account: cheque.bank_account,
    narration,
    journal_entries: [{ ...emptyJournalEntry(), account, debit, narration, cheque_number, cheque_date }],
  });
  return payment;
}
