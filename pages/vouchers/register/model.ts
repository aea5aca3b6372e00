import type { PageTarget } from '@zarvo/bill-model/document-types';
import { sumPaise } from '@zarvo/bill-model/voucher';
import { ADJUSTMENT_LABELS } from '@zarvo/bill-model/voucher-summary';
import { NOTE_TYPES } from '@zarvo/native-contract/books/notes/notes';
import type { VoucherRegisterRow } from '@zarvo/native-contract/books/vouchers/voucher-register';
import { keepEach, type Steps } from '@zarvo/values/steps';
import { bestMatchInSteps } from '~/kit/choose/best-match';
import { rowMatcher } from '~/kit/choose/fuzzy-search';
import type { VoucherRegisterSearch, VoucherTypeFilter } from './route';

const TITLES: Readonly<Record<VoucherTypeFilter, string>> = {
  '': 'All Vouchers',
  'BR,CR': 'Receipts',
  'BP,CP': 'Payments',
  JV: 'Journal',
  'CNI,CNR,DNI,DNR': 'Financial Notes',
  'CNI,CNR': 'Credit Notes - Non GST',
  'DNI,DNR': 'Debit Notes - Non GST',
};

const TYPE_NAMES: Readonly<Record<string, string>> = {
  CR: 'Cash receipt',
  BR: 'Bank receipt',
  CP: 'Cash payment',
  BP: 'Bank payment',
  JV: 'Journal',
  ...ADJUSTMENT_LABELS,
};

/** The entry that the key for a new record opens, by the kind that is listed. Lists of several kinds open none. */
const NEW_ENTRIES: Readonly<Partial<Record<VoucherTypeFilter, Record<string, string>>>> = {
  'BR,CR': { type: 'receipt' },
  'BP,CP': { type: 'payment' },
  JV: { type: 'journal' },
  'CNI,CNR': { type: 'note', note: 'CNI' },
  'DNI,DNR': { type: 'note', note: 'DNI' },
};

export function voucherRegisterTitle(types: VoucherTypeFilter): string {
  return TITLES[types];
}

export function voucherTypeName(kind: string): string {
  return TYPE_NAMES[kind] ?? kind;
}

export function newVoucherOfFilter(types: VoucherTypeFilter): PageTarget | null {
  const search = NEW_ENTRIES[types];
  return search ? { to: '/transactions/accounting/new', search } : null;
}

export function isFinancialNoteFilter(types: VoucherTypeFilter): boolean {
  return types.split(',').every(type => NOTE_TYPES.some(note => note === type));
}

/** Whether vouchers of this kind are for cash or through the bank; journals, notes and postings are neither. */
export function voucherModeOfCode(kind: string): 'Cash' | 'Bank' | '' {
  if (kind === 'CR' || kind === 'CP') return 'Cash';
  return kind === 'BR' || kind === 'BP' ? 'Bank' : '';
}

const matcher = rowMatcher((row: VoucherRegisterRow) => [
  row.number,
  row.date,
  row.debit_account,
  row.credit_account,
  row.narration,
  row.cheque_number,
  row.external_reference,
  row.note_description,
]);

/** The vouchers that fit the choices, the newest first. */
export function* filterVoucherRegister(
  listed: readonly VoucherRegisterRow[],
  { mode, q }: Pick<VoucherRegisterSearch, 'mode' | 'q'>,
): Steps<{ rows: VoucherRegisterRow[]; meant: number; total: number }> {
  const ofMode = yield* keepEach(listed, row => !mode || voucherModeOfCode(row.kind) === mode);
  const kept = yield* matcher(q).inSteps(ofMode);
  const amounts = kept.map(({ amount }) => ({ debit: amount, credit: 0 }));
  const rows = kept.reverse();
  return {
    rows,
    meant: yield* bestMatchInSteps(rows, q, voucherNames),
    total: sumPaise(amounts, 'debit') / 100,
  };
}

/** The names by which Find means a voucher. */
export function voucherNames({ number }: VoucherRegisterRow): string[] {
  return [number];
}

/** The first account and how many there are beside it: "Ravi, Tenali + 2". */
export function accountsLabel(account: string, lines: number): string {
  return lines > 1 ? `${account} + ${lines - 1}` : account;
}

export function voucherNarration({ note_description, narration }: VoucherRegisterRow): string {
  const lines = note_description.split('\n').map(line => line.trim());
  return lines.filter(Boolean).join(' · ') || narration;
}

/** The number that the party has given the note, or that of another document; empty where it is the voucher's own. */
export function externalReference({ external_reference, number }: VoucherRegisterRow): string {
  return external_reference === number ? '' : external_reference;
}
