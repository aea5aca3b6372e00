/*
 * Makes up sample vouchers and writes drafts into the books. A draft holds just the type, date,
 * narration and account rows. draftVoucher fills one with random accounts and an amount;
 * saveVoucher completes a draft with its book, series and cash or bank account, then creates a
 * voucher or writes over a saved one.
 */
import { emptyJournalEntry, emptyVoucher, isBankVoucher } from '@zarvo/bill-model/voucher';
import { modeOfType } from '@zarvo/bill-model/voucher-entry';
import type { AccountingVoucherBody, VoucherCode } from '@zarvo/native-contract/books/vouchers/vouchers';
import { createVouchers, updateVoucher } from '../vouchers/save-voucher';
import type { Change } from '../writing/change';
import type { Masters } from './masters';
import type { Random } from './random';

export interface VoucherDraft {
  type: VoucherCode;
  date: string;
  narration?: string;
  /** In rupees; a receipt's rows are credited, a payment's debited. */
  rows: {
    account: string;
    debit?: number;
    credit?: number;
    category_id?: string;
    cheque_number?: string;
  }[];
}

/** Money from a customer, money to a supplier, or an expense that is owed or paid. */
export function draftVoucher(random: Random, masters: Masters, date: string): VoucherDraft {
  const mode = random.pick(['C', 'B'] as const);
  const amount = random.between(500, 40_000);
  // One draw settles the kind: below 0.6 a receipt, from 0.6 to below 0.9 a payment, else a
  // journal voucher, so 0.75 pays. A journal voucher makes no use of the mode drawn above.
  const choice = random.fraction();
  if (choice < 0.6) {
    const { account } = random.pickFavourite(masters.customers);
    return { type: `${mode}R`, date, narration: 'Received on account', rows: [{ account, credit: amount }] };
  }
  if (choice < 0.9) {
    const account = random.chance(0.7)
      ? random.pickFavourite(masters.suppliers).account
      : random.pick(masters.expenses);
    return { type: `${mode}P`, date, narration: 'Paid', rows: [{ account, debit: amount }] };
  }
  // The supplier gets what is left after the rounded tenth, so rounding can't unbalance the
  // voucher: 1,234 is debited, 123 and 1,111 are credited.
  const kept = Math.round(amount / 10);
  return {
    type: 'JV',
    date,
    narration: 'Charges of the month',
    rows: [
      { account: random.pick(masters.expenses), debit: amount },
      { account: random.pick(masters.suppliers).account, credit: amount - kept },
      { account: masters.charges.hamali.posting_account, credit: kept },
    ],
  };
}

export function saveVoucher(change: Change, masters: Masters, draft: VoucherDraft, saved?: string): string {
  const body = typedVoucher(masters, draft);
  // An empty `saved` counts as a new voucher too, and the result is empty when nothing was
  // created.
  if (!saved) return createVouchers(change, body)[0] ?? '';
  updateVoucher(change, saved, body);
  return saved;
}

function typedVoucher(
  masters: Masters,
  { type, date, narration = '', rows }: VoucherDraft,
): AccountingVoucherBody {
  const book = masters.voucherBook(type);
  const money = isBankVoucher(type) ? masters.bank : masters.cash;
  // Later fields win: a row's own values replace those of the blank entry, and what a row leaves
  // out keeps its blank value. A journal voucher names no cash or bank account, whatever `money`
  // came to.
  return {
    ...emptyVoucher(date),
    transaction_type: type,
    transaction_type_id: book.id,
    document_series: book.series,
    cash_bank_account: type === 'JV' ? '' : money,
    payment_mode: modeOfType(type),
    narration,
    journal_entries: rows.map(row => ({ ...emptyJournalEntry(), ...row })),
  };
}
