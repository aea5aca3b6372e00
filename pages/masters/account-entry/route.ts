/*
 * Defines the edit screen's route under the account's own route, with a search that may carry a
 * proposed opening balance.
 */
import { createRoute } from '@tanstack/react-router';
import { recordGuard } from '~/runtime/routes/record-guard';
import { screenSearch } from '~/runtime/routes/screen-search';
import { optionalNumber, type RawSearch } from '~/runtime/search/search-readers';
import { AppAccountsAccountIdRoute } from '../account/route';

interface EditAccountSearch {
  /** The amount that the screen which leads here proposes; below zero in credit. */
  opening_balance: number | undefined;
}

/**
 * Undefined means that nothing is proposed. The form takes 0 as a proposal and puts it over the
 * loaded balance.
 */
const readSearch = ({ opening_balance }: RawSearch): EditAccountSearch => ({
  opening_balance: optionalNumber(opening_balance),
});

export const AppAccountsAccountIdEditRoute = createRoute({
  getParentRoute: () => AppAccountsAccountIdRoute,
  path: '/edit',
  ...recordGuard('accountId'),
  ...screenSearch(readSearch),
});
