/*
 * Turns a saved voucher into what a page shows of it, and works out where its links to a new
 * voucher and to the register lead. Each choice of kind goes through voucherKindOfCode, so an
 * unknown code counts as a receipt here, too. The functions share no state and may be called in
 * any order.
 */
import type { AccountingVoucher, SavedJournalEntry } from '@zarvo/native-contract/books/vouchers/vouchers';
import type { PageTarget } from './document-types';
import { type AmountSide, sumPaise, voucherKindOfCode } from './voucher';

export type VoucherPurpose = 'receipt' | 'payment' | 'journal';

export const VOUCHER_TITLES: Readonly<Record<VoucherPurpose, string>> = {
  receipt: 'Receipt',
  payment: 'Payment',
  journal: 'Journal',
};

/** What a journal is for, by its adjustment type. */
export const ADJUSTMENT_LABELS: Readonly<Record<string, string>> = {
  CNI: 'Credit note issued',
  CNR: 'Credit note received',
  DNI: 'Debit note issued',
  DNR: 'Debit note received',
  SIN: 'Sales posting',
  PIN: 'Purchase posting',
  SR: 'Sales return posting',
  PR: 'Purchase return posting',
};

export interface VoucherSummary {
  purpose: VoucherPurpose;
  debit: number;
  credit: number;
  difference: number;
  amount: number;
  /** Who paid or was paid, and the cash or bank accounts; both empty for a journal. */
  parties: NamedAccount[];
  cashSide: NamedAccount[];
}

export interface NamedAccount {
  id: string;
  name: string;
}

/**
 * No adjustment type is passed on, so a JV is judged by its code alone; a note and a journal both
 * end as a journal.
 */
export function voucherPurpose(type: string): VoucherPurpose {
  const kind = voucherKindOfCode(type);
  return kind === 'note' ? 'journal' : kind;
}

export function voucherSummary({ voucher_type, entries }: AccountingVoucher): VoucherSummary {
  const purpose = voucherPurpose(voucher_type);
  // Both stay in whole paise until the return, so that debits of 0.1 and 0.2 against a credit of
  // 0.3 differ by exactly 0.
  const [debit, credit] = [sumPaise(entries, 'debit'), sumPaise(entries, 'credit')];
  const debited = purpose === 'journal' ? [] : accountsOn(entries, 'debit');
  const credited = purpose === 'journal' ? [] : accountsOn(entries, 'credit');
  // A payment debits the parties and credits the cash or bank account; a receipt does the reverse.
  // A receipt with the bank debited 100 and two parties credited 60 and 40 has the amount 100, its
  // credit total. A journal takes the credit total as well.
  const isPayment = purpose === 'payment';
  return {
    purpose,
    debit: debit / 100,
    credit: credit / 100,
    difference: (debit - credit) / 100,
    amount: (isPayment ? debit : credit) / 100,
    parties: isPayment ? debited : credited,
    cashSide: isPayment ? credited : debited,
  };
}

/** Each account once, in the order first met. */
function accountsOn(entries: readonly SavedJournalEntry[], side: AmountSide): NamedAccount[] {
  const accounts = new Map<string, NamedAccount>();
  // An entry with zero on this side is skipped, and a repeated account keeps the name it was first
  // met with.
  for (const { account, account_name, ...amounts } of entries)
    if (amounts[side] !== 0 && !accounts.has(account))
      accounts.set(account, { id: account, name: account_name || account });
  return [...accounts.values()];
}

/** Where New leads from a saved voucher. */
export function newVoucherTarget(type: string, adjustmentType = ''): PageTarget {
  const search: Record<string, string> =
    voucherKindOfCode(type, adjustmentType) === 'note'
      ? { type: 'note', note: adjustmentType }
      : { type: voucherPurpose(type) };
  return { to: '/transactions/accounting/new', search };
}

type ListedTypes = 'BR,CR' | 'BP,CP' | 'JV' | 'CNI,CNR' | 'DNI,DNR';

const LISTED_TYPES: Readonly<Record<VoucherPurpose, ListedTypes>> = {
  receipt: 'BR,CR',
  payment: 'BP,CP',
  journal: 'JV',
};

/** The types that the register lists when it is opened from a saved voucher. */
export function voucherListTypes(type: string, adjustmentType = ''): ListedTypes {
  if (voucherKindOfCode(type, adjustmentType) !== 'note') return LISTED_TYPES[voucherPurpose(type)];
  // Only notes get this far, so the first letter is enough: CNR lists with CNI, and DNR with DNI.
  return adjustmentType.startsWith('C') ? 'CNI,CNR' : 'DNI,DNR';
}
