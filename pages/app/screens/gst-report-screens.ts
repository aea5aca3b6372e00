/*
 * Ties the GST report routes to page modules that are fetched on demand, and hands the result to
 * `screenRoutes` as one list. Evaluating the list is what changes the routes: `screen` puts a lazy
 * component on each and returns the same object.
 */
import { AppReportsGstReportsHsnStockRoute } from '~/reports/gst/hsn-stock/route';
import {
  AppReportsGstReportsGstr1IndexRoute,
  AppReportsGstReportsGstr2Route,
} from '~/reports/gst/returns/route';
import { AppReportsGstReportsGstr3bDetailsRoute } from '~/reports/gst/tax-bills/route';
import { AppReportsGstReportsGstr3bIndexRoute } from '~/reports/gst/tax-summary/route';
import { AppReportsGstReportsTdsTcsRoute } from '~/reports/gst/tds-tcs/route';
import { AppReportsGstReportsSalesPurchaseDetailsRoute } from '~/reports/gst/transaction-details/route';
import { screen } from './screen';

/**
 * The first two routes share `returns/route` but load `gstr-1` and `gstr-2` apart. The two 3B
 * routes come from different folders, the index from `tax-summary` and the details from
 * `tax-bills`, so a change to one page's folder leaves the other alone.
 */
export const gstReportScreens = [
  screen(AppReportsGstReportsGstr1IndexRoute, () => import('~/reports/gst/returns/gstr-1')),
  screen(AppReportsGstReportsGstr2Route, () => import('~/reports/gst/returns/gstr-2')),
  screen(AppReportsGstReportsGstr3bIndexRoute, () => import('~/reports/gst/tax-summary/screen')),
  screen(AppReportsGstReportsGstr3bDetailsRoute, () => import('~/reports/gst/tax-bills/screen')),
  screen(AppReportsGstReportsHsnStockRoute, () => import('~/reports/gst/hsn-stock/screen')),
  screen(
    AppReportsGstReportsSalesPurchaseDetailsRoute,
    () => import('~/reports/gst/transaction-details/screen'),
  ),
  screen(AppReportsGstReportsTdsTcsRoute, () => import('~/reports/gst/tds-tcs/screen')),
] as const;
