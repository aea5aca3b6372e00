import type { AnyRouter } from '@tanstack/react-router';
import { financialNoteNames } from '@zarvo/bill-model/financial-note';
import type { VoucherKind } from '@zarvo/bill-model/voucher';
import { voucherSummary } from '@zarvo/bill-model/voucher-summary';
import type { NoteType } from '@zarvo/native-contract/books/notes/notes';
import { getAccountingVoucher } from '@zarvo/native-contract/books/vouchers/vouchers';
import { capitalised, formatMoney } from '@zarvo/values/format';
import { showSavedToast } from '~/entry/saved-toast';
import { callBooks } from '~/runtime/books/call-books';

interface SavedVouchers {
  ids: readonly string[];
  kind: VoucherKind;
  noteType: NoteType | null;
  /** The number of rows, for an answer that names no vouchers. */
  count: number;
  amount: number;
  edit: boolean;
}

const WORDS = { receipt: 'Receipt', payment: 'Payment', journal: 'Journal entry', note: 'Note' };
/**
 * Up to so many vouchers are each read for their number. Of more, the first and the last tell all: they follow each
 * other.
 */
const MOST_NAMED = 6;

/** Tells that vouchers are saved. A receipt of several rows is several vouchers, which one sentence names. */
export function showVouchersSavedToast(saved: SavedVouchers, router: AnyRouter): Promise<void> {
  const { ids, kind, noteType, amount, edit } = saved;
  const isMoney = kind === 'receipt' || kind === 'payment';
  const count = ids.length || (isMoney ? Math.max(saved.count, 1) : 1);
  const word = noteType ? capitalised(financialNoteNames[noteType] ?? WORDS.note) : WORDS[kind];
  const words = count > 1 ? `${count} ${WORDS[kind].toLowerCase()}s` : word;

  const read = async () => {
    const isRange = ids.length > MOST_NAMED;
    const named = isRange ? [...ids.slice(0, 1), ...ids.slice(-1)] : ids;
    const found = await Promise.all(
      named.map(id => callBooks(getAccountingVoucher, { parameters: { id } }).catch(() => null)),
    );
    const vouchers = found.filter(voucher => voucher !== null);
    const [first] = vouchers;
    if (!first) return null;
    const [party] = voucherSummary(first).parties;
    return {
      word: words,
      documents: vouchers.map(({ id, voucher_number: number }) => ({
        href: `/transactions/accounting/vouchers/${id}`,
        number,
      })),
      ...(isRange && { between: ' to ' }),
      detail: [count === 1 && party?.name, formatMoney(amount)].filter(Boolean).join(' · '),
    };
  };
  const told = isMoney && !edit ? `${count} ${WORDS[kind].toLowerCase()}${count > 1 ? 's' : ''}` : word;
  return showSavedToast({ told, state: edit ? 'updated' : 'saved', read }, router);
}
