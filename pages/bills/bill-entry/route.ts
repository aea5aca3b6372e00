/*
 * Declares the addresses at which bills are entered: new outward, outward by multi key, new
 * inward, and the edit of a saved bill. Each reads its search part through parseDraftSearch, so a
 * draft is addressed alike on all of them.
 */
import { createRoute } from '@tanstack/react-router';
import { AppRoute } from '~/runtime/routes/app-route';
import { recordGuard } from '~/runtime/routes/record-guard';
import { screenSearch } from '~/runtime/routes/screen-search';
import { parseDraftSearch } from '~/runtime/search/draft-search';
import { AppTransactionsInvoicesInvoiceIdRoute } from '../bill/route';

export const AppTransactionsInvoiceOutwardNewRoute = createRoute({
  getParentRoute: () => AppRoute,
  path: '/transactions/invoice-outward/new',
  ...screenSearch(parseDraftSearch),
});

/** One sale over several bill books: `$multiKey` names the group of their series. */
export const AppTransactionsInvoiceOutwardNewMultiMultiKeyRoute = createRoute({
  getParentRoute: () => AppRoute,
  path: '/transactions/invoice-outward/new-multi/$multiKey',
  ...screenSearch(parseDraftSearch),
});

export const AppTransactionsInvoiceInwardNewRoute = createRoute({
  getParentRoute: () => AppRoute,
  path: '/transactions/invoice-inward/new',
  ...screenSearch(parseDraftSearch),
});

/**
 * Hangs below the route of the saved bill, so its path is added to that one's, and the invoiceId
 * that the guard names comes from there.
 */
export const AppTransactionsInvoicesInvoiceIdEditRoute = createRoute({
  getParentRoute: () => AppTransactionsInvoicesInvoiceIdRoute,
  path: '/edit',
  ...recordGuard('invoiceId'),
  ...screenSearch(parseDraftSearch),
});
