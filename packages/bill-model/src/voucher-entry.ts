/*
 * Turns books, header changes and saved vouchers into the state of the voucher entry form. The
 * type is the centre of it: a book and a mode give the type, the type gives the payment mode, and
 * a change of type decides whether the rows are kept, swapped or the change refused. A saved
 * voucher goes the other way, from its posted entries to a header account and the remaining rows.
 * Inputs are not modified; changes come back as new objects.
 */
import type {
  AccountingTransactionType,
  AccountingVoucher,
  AccountingVoucherBody,
  DocumentSeries,
  JournalEntry,
  VoucherCode,
  VoucherMode,
} from '@zarvo/native-contract/books/vouchers/vouchers';
import { isNoteType } from './document-types';
import { buildNoteLines, splitNoteLines } from './financial-note';
import { amountSideOfKind, isBankVoucher, voucherKindOfCode } from './voucher';

/**
 * The rows being edited are in entries; a change of type checks and swaps those, not the
 * journal_entries inside the voucher.
 */
export interface VoucherState {
  voucher: AccountingVoucherBody;
  entries: JournalEntry[];
  /** Why the last change was refused; empty when it wasn't. */
  transitionError: string;
}

/** The type and mode that a voucher takes from its book; a book without a bank type keeps its cash type. */
export function typeFromBook(
  book: AccountingTransactionType,
  mode: VoucherMode,
): Pick<AccountingVoucherBody, 'transaction_type_id' | 'transaction_type' | 'payment_mode'> {
  // A journal type in the book wins over the mode asked for. Otherwise the first code with the
  // mode's letter is taken, then the book's first code, and 'CR' for a book without any.
  const prefix = book.voucher_types.includes('JV') ? 'JV' : mode === 'Bank' ? 'B' : 'C';
  const type = book.voucher_types.find(code => code.startsWith(prefix)) ?? book.voucher_types[0] ?? 'CR';
  // The mode follows the type that was found, not the one asked for: a book with only 'CR' gives
  // Cash even when Bank was asked.
  return { transaction_type_id: book.id, transaction_type: type, payment_mode: modeOfType(type) };
}

export function modeOfType(type: VoucherCode): VoucherMode {
  if (type === 'JV') return 'JV';
  return isBankVoucher(type) ? 'Bank' : 'Cash';
}

/** Changes the header; a change of type that would lose something typed is refused with the reason. */
export function applyVoucherChange(
  state: VoucherState,
  changes: Partial<AccountingVoucherBody>,
): VoucherState {
  const { voucher, entries } = state;
  const changed = { ...voucher, ...changes };
  const [from, to] = [voucher.transaction_type, changed.transaction_type];
  if (from === to) return { voucher: changed, entries, transitionError: '' };

  const transitionError = typeChangeError(voucher, entries, to);
  // A refusal drops the whole change, including other fields sent along with the type.
  if (transitionError) return { ...state, transitionError };
  // Receipts and payments keep their amounts in opposite columns, so a receipt row with credit 500
  // becomes debit 500 on a payment. To or from a journal, the amounts stay where they were typed.
  const swaps = from !== 'JV' && to !== 'JV' && voucherKindOfCode(from) !== voucherKindOfCode(to);
  return {
    voucher: changed,
    entries: swaps ? entries.map(row => ({ ...row, debit: row.credit, credit: row.debit })) : entries,
    transitionError: '',
  };
}

function typeChangeError(voucher: AccountingVoucherBody, entries: JournalEntry[], to: VoucherCode): string {
  // Checked whatever the old type was, since only bank vouchers carry cheque details.
  if (!isBankVoucher(to) && entries.some(row => row.cheque_number || row.cheque_date))
    return 'Remove the cheque details before changing to a cash or journal entry.';
  if (voucher.transaction_type !== 'JV') return '';

  const kind = voucherKindOfCode(to);
  // The column that the new kind doesn't use. A receipt takes credits, so a journal with debit 500
  // and credit 500 is refused until its debit row is gone.
  const side = amountSideOfKind(kind) === 'debit' ? 'credit' : 'debit';
  if (entries.some(row => row[side] !== 0))
    return `This journal has ${side} entries. Remove those entries before changing to a ${kind}.`;
  return voucher.adjustment_type || voucher.external_reference
    ? 'Clear the journal purpose and other document number before changing to a receipt or payment.'
    : '';
}

/** The entry form of a saved voucher, with the cash or bank side taken out of the rows. */
export function voucherToForm(
  saved: AccountingVoucher,
  series: readonly DocumentSeries[],
  accountNames: ReadonlyMap<string, string>,
): { voucher: AccountingVoucherBody; hoaAccount: { id: string; name: string } | null } {
  // The voucher holds one cheque for all entries, while the form has it on each row, so it is
  // copied to every one. Dates are cut to their first ten characters.
  const named = saved.entries.map(({ account_name, ...entry }) => ({
    ...entry,
    name: accountNames.get(entry.account) || account_name || 'Saved account',
    cheque_number: saved.cheque_number,
    cheque_date: saved.cheque_date.slice(0, 10),
  }));
  const kind = voucherKindOfCode(saved.voucher_type, saved.adjustment_type);
  // Money leaves on the credit side of a payment and arrives on the debit side of a receipt.
  // Journals and notes have no such side, so all their rows stay.
  const moneySide = kind === 'payment' ? 'credit' : kind === 'receipt' ? 'debit' : undefined;
  const isMoney = (row: JournalEntry) => moneySide !== undefined && row[moneySide] !== 0;
  const money = named.findLast(isMoney);
  // Takes out every row on the money side, though only the last of them names the header account.
  // Debit cash 500 and credit party 500 on a receipt leave just the party's row.
  const rows = named.filter(row => !isMoney(row));
  const isNote = isNoteType(saved.adjustment_type);

  // A note is rebuilt from its two rows; with any other number, they are shown as saved. The entry
  // type is empty when the series isn't in the list.
  return {
    hoaAccount: money ? { id: money.account, name: money.name } : null,
    voucher: {
      cash_bank_account: money?.account ?? '',
      transaction_type: saved.voucher_type,
      transaction_type_id:
        series.find(({ id }) => id === saved.document_series)?.accounting_transaction_type ?? '',
      document_series: saved.document_series,
      transaction_date: saved.voucher_date.slice(0, 10),
      payment_mode: saved.mode,
      narration: saved.narration,
      adjustment_type: saved.adjustment_type,
      external_reference: saved.external_reference,
      ...(isNote && {
        external_reference_date: saved.external_reference_date.slice(0, 10),
        note_description: saved.note_description,
      }),
      journal_entries:
        kind === 'note' && rows.length === 2
          ? buildNoteLines(saved.adjustment_type, splitNoteLines(saved.adjustment_type, rows))
          : rows,
    },
  };
}

/** Keeps a saved choice among the options when it is no longer offered. */
export function withSavedOption<Option extends { value: string; label: string }>(
  options: readonly Option[],
  value: string,
  label = 'Saved selection',
): readonly (Option | { value: string; label: string })[] {
  // Returns the same array when there is nothing to add, and so for an empty value.
  if (!value || options.some(option => option.value === value)) return options;
  return [{ value, label }, ...options];
}

/** Puts an account that the entry was opened for on its first row; null when it is unknown. */
export function presetFirstAccount(
  entries: readonly JournalEntry[],
  accountId: string,
  accounts: readonly { id: string; display_name: string; trade_name: string }[],
): readonly JournalEntry[] | null {
  const account = accounts.find(({ id }) => id === accountId);
  if (!account) return null;
  const [first, ...others] = entries;
  // A first row that already has an account is left alone, as is an empty list; null is kept for
  // the unknown account.
  if (!first || first.account) return entries;
  const name = account.display_name || account.trade_name || 'Selected account';
  // Only the account and its name are replaced, so an amount already on the row survives.
  return [{ ...first, account: accountId, name }, ...others];
}
