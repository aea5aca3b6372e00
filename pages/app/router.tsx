import { createRouter, Outlet, type RouterHistory } from '@tanstack/react-router';
import { installScreenAnalytics } from '~/runtime/analytics/screen-visit';
import { onlineBasePath } from '~/runtime/books/api-base';
import { AppRoute, rootRoute } from '~/runtime/routes/app-route';
import { markStartup } from '~/runtime/startup-marks';
import { AppFrame, OpenScreen } from './app-frame';
import { NotFoundPage } from './pages/not-found-page';
import { RouteErrorPage } from './pages/route-error-page';
import { screenRoutes } from './screens/screen-routes';

const appRouteTree = rootRoute.addChildren([AppRoute.addChildren(screenRoutes)]);

rootRoute.update({ component: Outlet });
AppRoute.update({ component: OpenScreen });

/** The browser's own history, unless a test brings another. */
export function createAppRouter(history?: RouterHistory) {
  markStartup('router');
  if (openedByPhoneHost()) window.history.replaceState(null, '', '/');
  const router = createRouter({
    routeTree: appRouteTree,
    ...(history && { history }),
    basepath: onlineBasePath(location.pathname) || '/',
    trailingSlash: 'preserve',
    scrollRestoration: true,
    defaultPreload: 'intent',
    defaultPreloadStaleTime: 0,
    // The frame stands around the routes and is none of them, so that it shows before the first screen is loaded.
    InnerWrap: AppFrame,
    defaultErrorComponent: RouteErrorPage,
    defaultNotFoundComponent: NotFoundPage,
  });
  installScreenAnalytics(router);
  return router;
}

/** Whether a phone's own page server has opened the page: it starts the application at the file's name. */
function openedByPhoneHost(): boolean {
  const { protocol, hostname, port, pathname } = location;
  const phoneOrigin =
    protocol === 'capacitor:' || (protocol === 'https:' && hostname === 'localhost' && port === '');
  return phoneOrigin && pathname === '/index.html';
}

declare module '@tanstack/react-router' {
  interface Register {
    router: ReturnType<typeof createAppRouter>;
  }
}
