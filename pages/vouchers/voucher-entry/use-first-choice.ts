import { useEffect } from 'react';
import { focusedElement } from '~/kit/keyboard/focus-context';
import { mainContent } from '~/kit/keyboard/page-elements';
import { findAutofocusTarget } from '~/kit/keyboard/screen-start';
import type { VoucherEntryState, VoucherHeaderState } from './use-voucher';

/**
 * The book, series, or cash or bank account that a new entry still lacks, where several are offered: nothing can be
 * saved without one.
 */
export function missingChoice(header: VoucherHeaderState): 'book' | 'series' | 'account' | null {
  const { edit, voucher, typeOptions, seriesOptions, moneyAccounts } = header;
  if (edit) return null;
  if (!voucher.transaction_type_id) return typeOptions.length > 1 ? 'book' : null;
  if (!voucher.document_series && seriesOptions.length > 1) return 'series';
  const lacksAccount = voucher.transaction_type !== 'JV' && !voucher.cash_bank_account;
  return lacksAccount && moneyAccounts.length > 1 ? 'account' : null;
}

/** Begins a new entry at such a choice, even when its lists have come after the screen. */
export function useFirstChoice({ header, loading }: Pick<VoucherEntryState, 'header' | 'loading'>): void {
  const isWanted = missingChoice(header) !== null && !loading;
  useEffect(() => {
    if (!isWanted) return;
    const main = mainContent();
    const focused = focusedElement();
    // Whoever has gone anywhere by himself stays there.
    if (focused && focused !== main && !focused.matches('[data-autofocus], [data-page-heading]')) return;
    if (main) findAutofocusTarget(main)?.focus();
  }, [isWanted]);
}
