/*
 * Finds the first thing that stops a voucher or a financial note from being saved, as a sentence
 * and the field to go to. A voucher is checked from its header down to its rows, then their
 * limits, and last the rule for the whole: a journal must balance, and a saved payment or receipt
 * must keep to one account. The order decides which message the user sees, and later steps rely on
 * the earlier ones having passed.
 */
import type { AccountingVoucherBody, JournalEntry } from '@zarvo/native-contract/books/vouchers/vouchers';
import { toPaise } from '@zarvo/values/rounding';
import { isAmount } from './amounts';
import { isReceivedNote, type NoteRows } from './financial-note';
import { type AmountSide, amountSideOfKind, sumPaise, voucherKindOfCode } from './voucher';

/** The sentence to show, and the field to go to. */
export interface FieldProblem {
  message: string;
  field: string;
}

/**
 * In rupees, and itself still allowed: 1e12 passes, 1e12 + 0.01 doesn't.
 */
const LARGEST_AMOUNT = 1_000_000_000_000;

/** The first reason why the voucher can't be saved; page and engine ask the same. */
export function validateVoucher(
  voucher: AccountingVoucherBody,
  entries: readonly JournalEntry[],
  edit = false,
): FieldProblem | null {
  const isJournal = voucher.transaction_type === 'JV';
  // An edited voucher may lack the entry type, which is looked up through its series when the form
  // is filled and can come out empty.
  if (!edit && !voucher.transaction_type_id) return problem('Select an entry type.', 'transaction_type');
  if (!voucher.document_series) return problem('Select a voucher series.', 'document_series');
  if (!voucher.transaction_date) return problem('Enter the voucher date.', 'transactionDate');
  if (!isJournal && !voucher.cash_bank_account)
    return problem('Select the cash or bank account.', 'hoaAccount');

  // Rows come before the totals, so a balance is only asked of amounts that are whole paise and
  // within the limit.
  const ofRow = rowProblem(voucher, entries) ?? limitProblem(entries);
  if (ofRow) return ofRow;
  if (isJournal)
    return sumPaise(entries, 'debit') === sumPaise(entries, 'credit')
      ? null
      : problem('Balance the debit and credit amounts before saving.', 'entry-debit-0');
  // Blank rows don't count here; any filled row has an account by now, as rowProblem has passed.
  return edit && entries.filter(({ account }) => account).length !== 1
    ? problem('A saved payment or receipt must contain one account entry.', 'entry-account-0')
    : null;
}

function problem(message: string, field: string): FieldProblem {
  return { message, field };
}

function rowProblem(voucher: AccountingVoucherBody, entries: readonly JournalEntry[]): FieldProblem | null {
  // The column to send the user to when an amount is wrong. A journal has both columns open, so it
  // gets the debit one.
  const side =
    voucher.transaction_type === 'JV'
      ? 'debit'
      : amountSideOfKind(voucherKindOfCode(voucher.transaction_type));
  // Pairs each row with its index before the blank ones are dropped, so labels and field names
  // still fit the form: with row 0 blank, the next is 'Entry 2' and 'entry-account-1'.
  const filled = [...entries.entries()].filter(([, row]) => holdsAnything(row));
  if (!filled.length) return problem('Add at least one account and amount.', 'entry-account-0');
  for (const [index, row] of filled) {
    const [label, field] = [`Entry ${index + 1}`, `entry-${side}-${index}`];
    if (!row.account) return problem(`${label}: select an account.`, `entry-account-${index}`);
    if (!isAmount(row.debit) || !isAmount(row.credit) || (!row.debit && !row.credit))
      return problem(`${label}: enter an amount greater than zero.`, field);
    if (row.debit && row.credit)
      return problem(`${label}: enter an amount in either Debit or Credit, not both.`, field);
    // The cash or bank account is already the other side of a receipt or payment, so a row on it
    // would post the money against itself.
    if (voucher.transaction_type !== 'JV' && row.account === voucher.cash_bank_account)
      return problem(
        `${label}: select another account than the cash or bank account.`,
        `entry-account-${index}`,
      );
  }
  return null;
}

/**
 * Spaces alone and zero amounts count as nothing, but any other text, even just a name without an
 * account, makes the row one to check.
 */
function holdsAnything(row: JournalEntry): boolean {
  return Object.values(row).some(value => (typeof value === 'string' ? value.trim() : value));
}

function limitProblem(entries: readonly JournalEntry[]): FieldProblem | null {
  const sides: AmountSide[] = ['debit', 'credit'];
  for (const [index, row] of entries.entries()) {
    const side = sides.find(each => !isWithinLimit(row[each]));
    if (side)
      return problem(
        `Entry ${index + 1}: enter an amount within the permitted limit and with at most two decimal places.`,
        `entry-${side}-${index}`,
      );
  }
  return null;
}

/**
 * The tolerance absorbs floating-point noise, as in 123456789012.35, yet still catches half a
 * paisa: 10.005 is 0.005 away from the nearest whole paise, whichever way it is rounded.
 */
function isWithinLimit(amount: number): boolean {
  const wholePaise = toPaise(amount) / 100;
  return amount <= LARGEST_AMOUNT && Math.abs(amount - wholePaise) < 0.000001;
}

/** The first reason why a financial note can't be saved. */
export function checkNote(
  noteType: string,
  note: NoteRows,
  dates: { date: string; partyNumber: string; partyDate: string },
): FieldProblem | null {
  const received = isReceivedNote(noteType);
  if (!note.party.account)
    return problem(`Choose the party the note is ${received ? 'received from' : 'issued to'}.`, 'note-party');
  if (received && !dates.partyNumber.trim())
    return problem("Enter the party's note number.", 'note-party-number');
  // Compares the dates as text, which works only while both are written as year-month-day. An
  // empty party date sorts first and passes.
  if (received && dates.date && dates.partyDate > dates.date)
    return problem("The party's note cannot be dated after the day it was received.", 'note-party-date');
  if (!note.account.account) return problem('Choose the account the note is posted to.', 'note-account');
  if (note.account.account === note.party.account)
    return problem('The note account must differ from the party.', 'note-account');
  // Written as a negation so that NaN is refused along with zero and negative amounts.
  if (!(note.amount > 0)) return problem('Enter the note amount.', 'note-amount');
  return isWithinLimit(note.amount)
    ? null
    : problem('Enter an amount with at most two decimal places.', 'note-amount');
}
