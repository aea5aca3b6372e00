/*
 * Creates, changes and removes typed vouchers, each as one header in `journal_master` with its
 * postings in the ledger. The checks come first, on the rows as typed; then `headerRow` makes the
 * header, and `postedRows` turns the rows into postings in paise. Receipts and payments name their
 * cash or bank account once in the body, so its side is added only on posting. What a bill posted,
 * and what clearing a cheque paid, is guarded here against changes that would part it from its
 * source.
 */
import { isBankVoucher, voucherKindOfCode } from '@zarvo/bill-model/voucher';
import { modeOfType } from '@zarvo/bill-model/voucher-entry';
import type { AccountingVoucherBody, JournalEntry } from '@zarvo/native-contract/books/vouchers/vouchers';
import { type BooksDatabase, row, value } from '@zarvo/service/database';
import { Refusal } from '@zarvo/service/refusal';
import { dropDraftsOf } from '../entry-drafts/drafts';
import { paise } from '../figures/amounts';
import { takeEntry, takeNumber } from '../figures/take-number';
import { dateInYear, yearBounds } from '../figures/year-bounds';
import { moneyRows, post, unpost, type VoucherRow } from '../journals/post';
import type { Change, Row } from '../writing/change';
import { checkedRows, refuseGoneAccounts, refuseOtherBook } from './check-voucher';
import { readVoucher } from './read-voucher';

/** A receipt or payment makes one voucher of each row, a journal one of all; returns their ids. */
export function createVouchers(change: Change, body: AccountingVoucherBody): string[] {
  // Ids that came with the rows are dropped, since nothing of a new voucher is in the ledger yet.
  const rows = checkedRows(body).map(row => ({ ...row, id: '' }));
  refuseOtherBook(change.database, body);
  refuseGoneAccounts(change.database, body);
  // A receipt with three filled rows becomes three vouchers with three numbers; a journal with
  // three rows stays one voucher with one number.
  const shares = body.transaction_type === 'JV' ? [rows] : rows.map(row => [row]);
  return shares.map(share => {
    const { number, ...taken } = takeNumber(change, body.document_series);
    const id = change.insert('journal_master', {
      entry: takeEntry(change),
      document_series: body.document_series,
      ...taken,
      voucher_number: number,
      ...headerRow(change.database, body, share),
    });
    post(change, { kind: 'voucher', id, rows: postedRows(body, share) });
    return id;
  });
}

/** Series and number of a saved voucher never change. */
export function updateVoucher(change: Change, id: string, body: AccountingVoucherBody): void {
  // An unknown id passes `refusePosting`, which finds no invoice for it, and is then refused by
  // `readVoucher` with a 404.
  const { database } = change;
  refusePosting(database, id, 'This entry was made by a bill. Change the bill.');
  const saved = readVoucher(database, id);
  // The saved series replaces the one sent before the checks run, so the type can only change to
  // one that the book of this series also takes.
  const voucher = { ...body, document_series: saved.document_series, transaction_type_id: '' };
  // Each saved id can be claimed once, as `delete` is true only the first time. With a and b
  // saved, rows sent as a, a, c keep a for the first; the other two get an empty id and count as
  // new.
  const known = new Set(saved.entries.map(entry => entry.id));
  const rows = checkedRows(voucher, saved).map(row => ({
    ...row,
    id: row.id && known.delete(row.id) ? row.id : '',
  }));
  refuseOtherBook(database, voucher);
  refuseGoneAccounts(database, voucher);
  refuseOtherCheque(database, id, voucher, rows);
  change.update('journal_master', id, headerRow(database, voucher, rows));
  post(change, { kind: 'voucher', id, rows: postedRows(voucher, rows) });
}

export function removeVoucher(change: Change, id: string): void {
  const { database } = change;
  refusePosting(database, id, 'Delete the bill instead.');
  // Removing the voucher would leave the cheque pointing to a payment that is gone.
  const cheque = row(database, 'SELECT cheque_number FROM issued_cheques WHERE payment_voucher = ?', id);
  if (cheque) {
    throw new Refusal(409, 'This payment was made by clearing an issued cheque: reopen the cheque instead.');
  }
  unpost(change, { kind: 'voucher', id });
  change.delete('journal_master', id);
  dropDraftsOf(database, id);
}

function refusePosting(database: BooksDatabase, id: string, advice: string): void {
  const invoice = value(database, 'SELECT invoice FROM journal_master WHERE id = ?', id);
  if (invoice) throw new Refusal(409, advice);
}

/** The cheque says what was paid and when, to whom and from which bank. */
function refuseOtherCheque(
  database: BooksDatabase,
  id: string,
  { cash_bank_account, transaction_date }: AccountingVoucherBody,
  [payment]: readonly JournalEntry[],
): void {
  const cheque = row<Record<'bank_account' | 'payee_account' | 'cleared_date', string> & { amount: number }>(
    database,
    'SELECT amount, bank_account, payee_account, cleared_date FROM issued_cheques WHERE payment_voucher = ?',
    id,
  );
  // Cheques are stored in paise, so the typed debit is converted before comparing: 250.50 rupees
  // must meet 25050. Without a cheque this is false, which the next line lets pass.
  const isSame =
    cheque?.cleared_date === transaction_date &&
    cheque.bank_account === cash_bank_account &&
    cheque.payee_account === payment?.account &&
    cheque.amount === paise(payment.debit);
  if (!cheque || isSame) return;
  throw new Refusal(
    409,
    'This payment was made by clearing an issued cheque: its date, amount, bank and payee stay those of the cheque.',
  );
}

function headerRow(database: BooksDatabase, body: AccountingVoucherBody, rows: readonly JournalEntry[]): Row {
  const { transaction_type: type, adjustment_type = '', external_reference = '' } = body;
  const [first] = rows;
  const isJournal = type === 'JV';
  // The cheque is that of the first row. On creation each receipt or payment has a single row
  // here, so each voucher gets its own cheque number and date.
  const hasCheque = isBankVoucher(type) && first;
  // A receipt or payment prefers the narration of its row and falls back to that of the whole body
  // when the row's is blank; a journal always takes the body's.
  return {
    voucher_type: type,
    date: dateInYear(yearBounds(database), body.transaction_date),
    mode: modeOfType(type),
    narration: (!isJournal && first?.narration.trim()) || body.narration,
    adjustment_type,
    external_reference: external_reference.trim(),
    external_reference_date: body.external_reference_date ?? '',
    note_description: body.note_description ?? '',
    cheque_number: (hasCheque && first.cheque_number?.trim()) || '',
    cheque_date: (hasCheque && first.cheque_date) || '',
  };
}

function postedRows(body: AccountingVoucherBody, rows: readonly JournalEntry[]): VoucherRow[] {
  const kind = voucherKindOfCode(body.transaction_type);
  return rows.flatMap(row => {
    const posted = voucherRow(row);
    if (kind !== 'receipt' && kind !== 'payment') return posted;
    // The amount stands on one side and the other is 0, so the sum is the amount whichever side
    // was typed; `moneyRows` places it by the kind. Journal rows are posted as they were typed.
    const { debit, credit, ...other } = posted;
    return moneyRows(kind, body.cash_bank_account, { ...other, amount: debit + credit });
  });
}

function voucherRow(row: JournalEntry): VoucherRow {
  // An empty id leaves the key out altogether. Empty subaccounts and categories are stored as
  // null, which `readVoucher` turns back into empty text.
  return {
    ...(row.id && { id: row.id }),
    account: row.account,
    debit: paise(row.debit),
    credit: paise(row.credit),
    narration: row.narration,
    subaccount: row.subaccount || null,
    subaccount_name: row.subaccount_name ?? '',
    category_id: row.category_id || null,
    company_name: row.company_name ?? '',
  };
}
