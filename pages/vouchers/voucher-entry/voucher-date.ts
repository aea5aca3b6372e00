import { useRef } from 'react';
import { useWorkingDateChange, workingDate } from '~/runtime/working-date';
import { isTypedVoucher } from './voucher-draft-value';
import type { VoucherSheet } from './voucher-sheet';

interface VoucherDateGiven {
  /** The date that somebody has typed for the entry before this one. */
  carried: string | undefined;
  /** The entry was neither saved before nor opened from Drafts. */
  isNew: boolean;
}

/** Keeps a voucher's date on the working date, and tells whether somebody has typed another one. */
export function useVoucherDate(sheet: VoucherSheet, { carried, isNew }: VoucherDateGiven): () => boolean {
  /** The date that was left standing when the working date changed: nobody means it for the next entry. */
  const outlived = useRef('');
  const moveTo = (day: string) =>
    sheet.fill(old => ({ ...old, voucher: { ...old.voucher, transaction_date: day } }));
  const isOnlyCarried = () => {
    const value = sheet.value();
    return isNew && value.voucher.transaction_date === carried && !isTypedVoucher(value);
  };

  useWorkingDateChange((before, now) => {
    if (sheet.value().voucher.transaction_date === before || isOnlyCarried()) moveTo(now);
    outlived.current = sheet.value().voucher.transaction_date;
  }, !sheet.edit);

  return () => {
    const { transaction_date: date } = sheet.value().voucher;
    return isNew && date !== workingDate() && date !== outlived.current;
  };
}
