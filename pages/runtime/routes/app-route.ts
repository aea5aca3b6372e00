import { createRootRoute, createRoute } from '@tanstack/react-router';
import { prefetchSession } from '../company/prefetch-session';

export const rootRoute = createRootRoute();

/** The frame around every screen; it adds nothing to the address. Every screen's route hangs below it. */
export const AppRoute = createRoute({
  getParentRoute: () => rootRoute,
  id: '_app',
  loader: () => prefetchSession(),
});
