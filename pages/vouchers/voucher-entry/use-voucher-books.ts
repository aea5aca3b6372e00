import { useQuery } from '@tanstack/react-query';
import type { AccountingVoucherBody } from '@zarvo/native-contract/books/vouchers/vouchers';
import { useLayoutEffect, useMemo, useRef } from 'react';
import { sameFields } from '~/kit/keyboard/unchanged';
import { followLatestNote, latestNoteQuery, type TakenFromLatest } from './latest-note';
import { type BooksOfVoucher, obviousChoices, voucherBooks } from './voucher-books';
import { kindOf, noteTypeOf, type VoucherDraftValue } from './voucher-draft-value';
import type { VoucherSheet } from './voucher-sheet';

interface GivenBooks extends BooksOfVoucher {
  /** The voucher of the draft that the entry goes on with. */
  restored: AccountingVoucherBody | undefined;
}

/** The books to choose from, and what follows from the choice. What is obvious is filled in, without making a draft. */
export function useVoucherBooks(sheet: VoucherSheet, value: VoucherDraftValue, given: GivenBooks) {
  const { edit, types, series, accounts, restored } = given;
  const { voucher } = value;
  const { transaction_type, transaction_type_id, payment_mode, document_series, cash_bank_account } = voucher;
  const noteType = noteTypeOf(voucher);
  const isNewNote = !edit && noteType !== null;
  const latest = useQuery({ ...latestNoteQuery(noteType ?? 'CNI'), enabled: isNewNote });
  const taken = useRef<TakenFromLatest>({
    type: (restored && noteTypeOf(restored)) ?? '',
    series: '',
    account: '',
  });

  const books = useMemo(
    () =>
      voucherBooks(
        { edit, types, series, accounts },
        { transaction_type, transaction_type_id, payment_mode, document_series, cash_bank_account },
      ),
    [
      edit,
      types,
      series,
      accounts,
      transaction_type,
      transaction_type_id,
      payment_mode,
      document_series,
      cash_bank_account,
    ],
  );

  const isAwaited = isNewNote && (!latest.isFetchedAfterMount || !series);
  const latestNote = latest.data ?? null;
  // biome-ignore lint/correctness/useExhaustiveDependencies: a choice that was made may leave another one obvious.
  useLayoutEffect(() => {
    if (edit || isAwaited) return;
    if (noteType && series && taken.current.type !== noteType) {
      const followed = followLatestNote(sheet.value(), latestNote, series, taken.current);
      taken.current = followed.taken;
      sheet.fill(() => followed.value);
    }
    sheet.fill(before => {
      const filled = obviousChoices(
        before.voucher,
        kindOf(before.voucher),
        { edit, types, series, accounts },
        restored,
      );
      return sameFields(filled, before.voucher)
        ? before
        : { ...before, voucher: { ...before.voucher, ...filled } };
    });
  }, [sheet, edit, isAwaited, noteType, latestNote, types, series, accounts, restored, books]);
  return { ...books, isAwaited };
}
