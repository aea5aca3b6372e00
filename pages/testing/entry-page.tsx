/*
 * Mounts a small entry screen with the application's own providers, over books described by
 * `window.entryPage`. That object must be set before this script runs, since it is read at once.
 * The session is applied before the first render, and the router gets a function that turns what
 * was typed into a journal voucher.
 */
import { QueryClientProvider } from '@tanstack/react-query';
import { RouterProvider } from '@tanstack/react-router';
import { emptyJournalEntry, emptyVoucher } from '@zarvo/bill-model/voucher';
import { createRoot } from 'react-dom/client';
import { ToastHost } from '~/kit/toast/toast-host';
import { queryClient } from '~/runtime/books/query-cache';
import { applyDesktopContext } from '~/runtime/desktop-tab/tab-context';
import { installTabLinks } from '~/runtime/desktop-tab/tab-links';
import { RuntimeProvider } from '~/runtime/session/runtime-provider';
import type { EntryPageSetup } from './entry-page-setup';
import { smallEntryRouter } from './small-entry';

declare global {
  interface Window {
    readonly entryPage: EntryPageSetup;
  }
}

const { session, voucherBook, series, debit, credit } = window.entryPage;
applyDesktopContext({ tabId: 'tab', session });
installTabLinks();

const router = smallEntryRouter(({ narration, amount }) => {
  // Both lines share the narration and carry the same amount, so the voucher balances: '10.5'
  // becomes a debit of 10.5 on one account and a credit of 10.5 on the other.
  const row = { ...emptyJournalEntry(), narration };
  return {
    ...emptyVoucher('2026-05-01'),
    transaction_type: 'JV',
    payment_mode: 'JV',
    transaction_type_id: voucherBook,
    document_series: series,
    narration,
    journal_entries: [
      { ...row, account: debit, debit: Number(amount) },
      { ...row, account: credit, credit: Number(amount) },
    ],
  };
});
const root = document.createElement('div');
document.body.append(root);
createRoot(root).render(
  <QueryClientProvider client={queryClient}>
    <RuntimeProvider>
      <RouterProvider router={router} />
    </RuntimeProvider>
    <ToastHost name="page" />
  </QueryClientProvider>,
);
