import { createRoute } from '@tanstack/react-router';
import { AppRoute } from '~/runtime/routes/app-route';
import { screenSearch } from '~/runtime/routes/screen-search';
import { searchText } from '~/runtime/search/search-readers';

/** `$groupId` is "new" for a group that isn't saved yet. */
export const AppStockGroupsGroupIdRoute = createRoute({
  getParentRoute: () => AppRoute,
  path: '/stock/groups/$groupId',
  ...screenSearch(search => ({ item: searchText(search.item) || undefined })),
});
