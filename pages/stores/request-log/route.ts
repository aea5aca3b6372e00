import { createRoute } from '@tanstack/react-router';
import { AppRoute } from '~/runtime/routes/app-route';
import { screenSearch } from '~/runtime/routes/screen-search';
import { parsePeriodSearch } from '~/runtime/search/period-search';
import { searchText } from '~/runtime/search/search-readers';

export const AppSettingsRequestLogRoute = createRoute({
  getParentRoute: () => AppRoute,
  path: '/settings/request-log',
  ...screenSearch(search => ({
    ...parsePeriodSearch(search),
    q: searchText(search.q),
    at: searchText(search.at),
  })),
});
