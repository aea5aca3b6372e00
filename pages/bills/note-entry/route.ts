import { createRoute } from '@tanstack/react-router';
import { NOTE_DOCUMENT_TYPES } from '@zarvo/native-contract/books/notes/notes';
import { AppRoute } from '~/runtime/routes/app-route';
import { screenSearch } from '~/runtime/routes/screen-search';
import { parseDraftSearch } from '~/runtime/search/draft-search';
import type { RawSearch } from '~/runtime/search/search-readers';

/** `type` tells which of the six documents is typed; without it, a credit note that the shop issues. */
export const AppTransactionsNotesNewRoute = createRoute({
  getParentRoute: () => AppRoute,
  path: '/transactions/notes/new',
  ...screenSearch((search: RawSearch) => ({
    type: NOTE_DOCUMENT_TYPES.find(type => type === search.type),
    ...parseDraftSearch(search),
  })),
});

export const AppTransactionsOtherPurchasesNewRoute = createRoute({
  getParentRoute: () => AppRoute,
  path: '/transactions/other-purchases/new',
  ...screenSearch(parseDraftSearch),
});
