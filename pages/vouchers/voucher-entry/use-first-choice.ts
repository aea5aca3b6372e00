import { useEffect } from 'react';
import { focusedElement } from '~/kit/keyboard/focus-context';
import { mainContent } from '~/kit/keyboard/page-elements';
import type { VoucherEntryState } from './use-voucher';

/** A new entry begins at the book or series where several are offered: nothing can be saved without one. */
export function useFirstChoice({ header, loading }: Pick<VoucherEntryState, 'header' | 'loading'>): void {
  const { edit, voucher, typeOptions, seriesOptions } = header;
  const isOpen = voucher.transaction_type_id
    ? !voucher.document_series && seriesOptions.length > 1
    : typeOptions.length > 1;
  const isWanted = isOpen && !edit && !loading;
  useEffect(() => {
    if (!isWanted) return;
    const main = mainContent();
    const focused = focusedElement();
    // Whoever has gone anywhere by himself stays there.
    if (focused && focused !== main && !focused.matches('[data-autofocus], [data-page-heading]')) return;
    const selects = [...(main?.querySelectorAll<HTMLSelectElement>('form select:enabled') ?? [])];
    selects.find(({ value }) => value === '')?.focus();
  }, [isWanted]);
}
