import { createRoute, lazyRouteComponent, type RouteComponent } from '@tanstack/react-router';
import { AppRoute } from '~/runtime/routes/app-route';
import { loadScreen } from './load-screen';

/** Loads a screen's module, when the screen is first opened or a link to it is about to be followed. */
type LoadScreen = () => Promise<{ Screen: RouteComponent }>;

/** Gives a route its screen: `screen(AppStockItemsRoute, () => import('~/stock/items/screen'))`. */
export function screen<Route extends { update: (options: { component: RouteComponent }) => unknown }>(
  route: Route,
  load: LoadScreen,
): Route {
  route.update({ component: lazyRouteComponent(() => loadScreen(load), 'Screen') });
  return route;
}

/** A route for a screen that takes nothing from its address and so needs no `route.ts`. */
export function screenAt<Path extends string>(path: Path, load: LoadScreen) {
  return screen(createRoute({ getParentRoute: () => AppRoute, path }), load);
}
