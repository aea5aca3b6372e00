import { createRoute } from '@tanstack/react-router';
import { AppRoute } from '~/runtime/routes/app-route';
import { screenSearch } from '~/runtime/routes/screen-search';
import { type RawSearch, searchString } from '~/runtime/search/search-readers';

/** The ids of the account that is merged away and of the one that is kept. */
export const accountsTransferSearchDefaults = { remove: '', keep: '' };

export function parseTransferSearch({ remove, keep }: RawSearch): typeof accountsTransferSearchDefaults {
  return { remove: searchString(remove), keep: searchString(keep) };
}

export const AppAccountsTransferRoute = createRoute({
  getParentRoute: () => AppRoute,
  path: '/accounts/transfer',
  ...screenSearch(parseTransferSearch),
});
