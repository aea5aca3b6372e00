/*
 * Declares the address of the monthly totals. The search is parsed by the GSTR-3B parser, so both
 * reports share the same choices and a month can open there.
 */
import { createRoute } from '@tanstack/react-router';
import { AppRoute } from '~/runtime/routes/app-route';
import { screenSearch } from '~/runtime/routes/screen-search';
import { parseGstr3bSearch } from '../tax-summary/route';

export const gstSummaryFigureKeys = [
  ...(['inTaxable', 'inGst', 'inIgst'] as const),
  ...(['outTaxable', 'outGst', 'outIgst'] as const),
] as const;

export const AppReportsFinancialReportsGstSalePurchaseSummaryRoute = createRoute({
  getParentRoute: () => AppRoute,
  path: '/reports/financial-reports/gst-sale-purchase-summary',
  ...screenSearch(parseGstr3bSearch),
});
