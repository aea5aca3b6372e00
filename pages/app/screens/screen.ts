import { createRoute, lazyRouteComponent, type RouteComponent } from '@tanstack/react-router';
import { AppRoute } from '~/runtime/routes/app-route';
import type { RawSearch } from '~/runtime/search/search-readers';

/** A screen's module; loaded when the screen is first opened, or when a link to it is about to be followed. */
type LoadScreen = () => Promise<{ Screen: RouteComponent }>;

/** Gives a route its screen: `screen(AppStockItemsRoute, () => import('~/stock/items/screen'))`. */
export function screen<Route extends { update: (options: { component: RouteComponent }) => unknown }>(
  route: Route,
  load: LoadScreen,
): Route {
  route.update({ component: lazyRouteComponent(load, 'Screen') });
  return route;
}

/** For a screen that takes nothing from its address and so needs no `route.ts`. */
export function screenAt<Path extends string>(path: Path, load: LoadScreen) {
  return screen(createRoute({ getParentRoute: () => AppRoute, path }), load);
}

/**
 * For a screen that is yet to be built: its address shows the page that says so. Links may already give it any
 * choices, which stay in the address as they are.
 */
export function screenToCome<Path extends string>(path: Path) {
  return createRoute({
    getParentRoute: () => AppRoute,
    path,
    validateSearch: (search: RawSearch) => search,
  });
}
