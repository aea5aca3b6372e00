import { createRoute } from '@tanstack/react-router';
import { AppRoute } from '~/runtime/routes/app-route';
import { screenSearch } from '~/runtime/routes/screen-search';
import { optionalString } from '~/runtime/search/search-readers';

export const AppSettingsDevicesRoute = createRoute({
  getParentRoute: () => AppRoute,
  path: '/settings/devices',
  ...screenSearch(search => ({ store: optionalString(search.store), ledger: optionalString(search.ledger) })),
});
