import { createRootRoute, createRoute } from '@tanstack/react-router';
import { companyInfoQuery } from '../company/company-info';
import { askFirst } from './ask-first';

export const rootRoute = createRootRoute();

/** The frame around every screen; it adds nothing to the address. Every screen's route hangs below it. */
export const AppRoute = createRoute({
  getParentRoute: () => rootRoute,
  id: '_app',
  // Reports begin with dates of the company's year.
  loader: askFirst(companyInfoQuery),
});
