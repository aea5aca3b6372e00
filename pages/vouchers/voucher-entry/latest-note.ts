import { queryOptions } from '@tanstack/react-query';
import { splitNoteLines } from '@zarvo/bill-model/financial-note';
import type { NoteType } from '@zarvo/native-contract/books/notes/notes';
import {
  type AccountingVoucher,
  type DocumentSeries,
  getAccountingVoucher,
} from '@zarvo/native-contract/books/vouchers/vouchers';
import { callBooks } from '~/runtime/books/call-books';
import { listRecords } from '~/runtime/books/list-records';
import { entriesOf, noteTypeOf, type VoucherDraftValue } from './voucher-draft-value';
import { withNoteRows } from './voucher-sheet';

/** The last financial note of a type; null when there is none yet. */
export function latestNoteQuery(type: NoteType) {
  return queryOptions({
    queryKey: ['last-financial-note', type],
    // The answer is never kept: the note before this one may have been saved a second ago.
    staleTime: 0,
    queryFn: async asking => {
      const [note] = await listRecords('journal_master', asking, {
        filter: `adjustment_type='${type}'`,
        sort: '-date,-series_number',
        perPage: 1,
        fields: 'id',
      });
      return note ? callBooks(getAccountingVoucher, { parameters: { id: note.id }, asking }) : null;
    },
  });
}

/**
 * What a new note has taken from the one before it. As long as that stands, what another type's last note had takes its
 * place.
 */
export interface TakenFromLatest {
  type: NoteType | '';
  series: string;
  account: string;
}

/** Fills a new note from the one before it: most have the same series, and the same account to post to. */
export function followLatestNote(
  value: VoucherDraftValue,
  latest: AccountingVoucher | null,
  series: readonly DocumentSeries[],
  taken: TakenFromLatest,
): { value: VoucherDraftValue; taken: TakenFromLatest } {
  const type = noteTypeOf(value.voucher);
  if (!type) return { value, taken };
  const followed = { value, taken: { ...taken, type } };
  if (!latest) return followed;
  const { document_series } = value.voucher;
  const book = series.find(({ id }) => id === latest.document_series);
  if (book && (!document_series || document_series === taken.series)) {
    const ofBook = { document_series: book.id, transaction_type_id: book.accounting_transaction_type };
    followed.value = { ...value, voucher: { ...value.voucher, ...ofBook } };
    followed.taken.series = book.id;
  }
  const { account } = splitNoteLines(type, entriesOf(value));
  if (!account.account || account.account === taken.account) {
    const entries = latest.entries.map(({ account_name, ...entry }) => ({ ...entry, name: account_name }));
    const posted = splitNoteLines(type, entries).account;
    followed.value = withNoteRows(followed.value, {
      account: { ...account, account: posted.account, name: posted.name },
    });
    followed.taken.account = posted.account;
  }
  return followed;
}
