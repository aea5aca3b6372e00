/*
 * Registers the opening stock page and reads the item and the group from its search, with an empty
 * product meaning none is chosen.
 */
import { createRoute } from '@tanstack/react-router';
import { AppRoute } from '~/runtime/routes/app-route';
import { screenSearch } from '~/runtime/routes/screen-search';
import { optionalString } from '~/runtime/search/search-readers';

export const AppStockOpeningStockRoute = createRoute({
  getParentRoute: () => AppRoute,
  path: '/stock/opening-stock',
  ...screenSearch(search => ({
    product: optionalString(search.product) ?? '',
    group: optionalString(search.group) || undefined,
  })),
});
