/*
 * Declares the routes for editing a saved voucher and for entering a new one. The edit route hangs
 * below the voucher's own route and is guarded by its id, while the new one reads what to enter
 * from the search.
 */
import { createRoute } from '@tanstack/react-router';
import { NOTE_TYPES } from '@zarvo/native-contract/books/notes/notes';
import { AppRoute } from '~/runtime/routes/app-route';
import { recordGuard } from '~/runtime/routes/record-guard';
import { screenSearch } from '~/runtime/routes/screen-search';
import { parseDraftSearch } from '~/runtime/search/draft-search';
import { type RawSearch, searchText } from '~/runtime/search/search-readers';
import { AppTransactionsAccountingVouchersVoucherIdRoute } from '../voucher/route';

export const AppTransactionsAccountingVouchersVoucherIdEditRoute = createRoute({
  getParentRoute: () => AppTransactionsAccountingVouchersVoucherIdRoute,
  path: '/edit',
  ...recordGuard('voucherId'),
  ...screenSearch(parseDraftSearch),
});

const ENTRY_KINDS = ['receipt', 'payment', 'journal', 'note'] as const;

export function parseNewVoucherSearch(search: RawSearch) {
  // Matching against the list turns an unknown type into undefined and narrows the result to the
  // listed kinds.
  const type = ENTRY_KINDS.find(kind => kind === search.type);
  // A note code counts only with type `note`; beside `payment` it is dropped.
  return {
    type,
    note: type === 'note' ? NOTE_TYPES.find(code => code === search.note) : undefined,
    /** The id of an account to put on the first row. */
    account: searchText(search.account) || undefined,
    ...parseDraftSearch(search),
  };
}

export const AppTransactionsAccountingNewRoute = createRoute({
  getParentRoute: () => AppRoute,
  path: '/transactions/accounting/new',
  ...screenSearch(parseNewVoucherSearch),
});
