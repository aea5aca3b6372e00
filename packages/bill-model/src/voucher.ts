import type {
  AccountingVoucherBody,
  JournalEntry,
  VoucherCode,
} from '@zarvo/native-contract/books/vouchers/vouchers';
import { toPaise } from '@zarvo/values/rounding';
import { isNoteType } from './document-types';

// Receipts, payments, journals and financial notes under entry. Sums and comparisons are made in whole paise.

export type VoucherKind = 'receipt' | 'payment' | 'journal' | 'note';
export type AmountSide = 'debit' | 'credit';

/** Any other code counts as a receipt. */
export function voucherKindOfCode(code: string, adjustmentType = ''): VoucherKind {
  if (code === 'JV') return isNoteType(adjustmentType) ? 'note' : 'journal';
  return code === 'CP' || code === 'BP' ? 'payment' : 'receipt';
}

/** The cash code; the bank code comes with the chosen book. */
export function voucherCodeOfKind(kind: string): VoucherCode {
  if (kind === 'journal' || kind === 'note') return 'JV';
  return kind === 'payment' ? 'CP' : 'CR';
}

export function isBankVoucher(code: string): boolean {
  return code === 'BR' || code === 'BP';
}

/** Where the one amount of a receipt's or payment's row stands. */
export function amountSideOfKind(kind: string): AmountSide {
  return kind === 'payment' ? 'debit' : 'credit';
}

export function emptyJournalEntry(): JournalEntry {
  return { account: '', name: '', narration: '', debit: 0, credit: 0 };
}

export function emptyVoucher(workingDate: string): AccountingVoucherBody {
  return {
    cash_bank_account: '',
    transaction_type: 'CR',
    transaction_type_id: '',
    document_series: '',
    transaction_date: workingDate,
    payment_mode: 'Cash',
    narration: '',
    journal_entries: [],
  };
}

export function isBlankVoucherRow(row: JournalEntry): boolean {
  const texts = [row.id, row.account, row.narration.trim(), row.cheque_number?.trim(), row.cheque_date];
  return !row.debit && !row.credit && !texts.some(Boolean);
}

/** The cells that Enter visits on a row. An amount that was only proposed decides nothing about its side. */
export function editableVoucherCells(
  row: JournalEntry,
  columns: readonly { key: string }[],
  isProposed = false,
): string[] {
  const isVisited = (key: string) => {
    if (key === 'debit') return isProposed || row.debit !== 0 || row.credit === 0;
    if (key === 'credit') return isProposed || row.debit === 0;
    if (key === 'chequeDate') return Boolean(row.cheque_number?.trim());
    return true;
  };
  return columns.map(({ key }) => key).filter(isVisited);
}

/** What the row left out must carry to balance the others; null when they balance. */
export function balancingAmount(
  rows: readonly JournalEntry[],
  leaveOut: number,
): { side: AmountSide; amount: number } | null {
  const others = rows.filter((_, index) => index !== leaveOut);
  const paise = sumPaise(others, 'debit') - sumPaise(others, 'credit');
  if (paise === 0) return null;
  return { side: paise > 0 ? 'credit' : 'debit', amount: Math.abs(paise) / 100 };
}

/** A new journal row takes what balances the voucher, and the narration above it. */
export function prefillVoucherRow(rows: readonly JournalEntry[], index: number): JournalEntry {
  const row = rows[index] ?? emptyJournalEntry();
  if (row.id || row.debit || row.credit) return row;
  const balance = balancingAmount(rows, index);
  const above = rows.slice(0, index).findLast(({ narration }) => narration.trim());
  return {
    ...row,
    ...(balance && { [balance.side]: balance.amount }),
    narration: row.narration || (above?.narration ?? ''),
  };
}

/** The voucher's own narration, or that of the row it was once taken from, else of the first row with one. */
export function voucherHeaderNarration(
  rows: readonly JournalEntry[],
  savedNarration = '',
  savedEntries: readonly Pick<JournalEntry, 'id' | 'narration'>[] = [],
): string {
  const saved = savedNarration.trim();
  const source = saved && savedEntries.find(({ id, narration }) => id && narration.trim() === saved);
  if (saved && savedEntries.length && !source) return savedNarration;
  const narrated = rows.filter(({ account, narration }) => account && narration.trim());
  const current = source ? narrated.find(({ id }) => id === source.id) : undefined;
  return (current ?? narrated[0])?.narration ?? '';
}

export interface VoucherTotals {
  /** Rows with an account or an amount. */
  rows: number;
  debit: number;
  credit: number;
  /** Positive when the debits exceed. */
  difference: number;
}

export function voucherTotals(rows: readonly JournalEntry[]): VoucherTotals {
  const debit = sumPaise(rows, 'debit');
  const credit = sumPaise(rows, 'credit');
  return {
    rows: rows.filter(row => row.account || row.debit || row.credit).length,
    debit: debit / 100,
    credit: credit / 100,
    difference: (debit - credit) / 100,
  };
}

export function sumPaise(rows: readonly Record<AmountSide, number>[], side: AmountSide): number {
  return rows.reduce((sum, row) => sum + toPaise(row[side]), 0);
}

/** The rows that are sent. */
export function filledJournalEntries(rows: readonly JournalEntry[]): JournalEntry[] {
  return rows.filter(({ account, debit, credit }) => account && (debit > 0 || credit > 0));
}
