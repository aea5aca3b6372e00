import {
  AppReportsGstReportsGstr1IndexRoute,
  AppReportsGstReportsGstr2Route,
} from '~/reports/gst/returns/route';
import { AppReportsGstReportsGstr3bDetailsRoute } from '~/reports/gst/tax-bills/route';
import { AppReportsGstReportsGstr3bIndexRoute } from '~/reports/gst/tax-summary/route';
import { screen, screenToCome } from './screen';

export const gstReportScreens = [
  screen(AppReportsGstReportsGstr1IndexRoute, () => import('~/reports/gst/returns/gstr-1')),
  screen(AppReportsGstReportsGstr2Route, () => import('~/reports/gst/returns/gstr-2')),
  screen(AppReportsGstReportsGstr3bIndexRoute, () => import('~/reports/gst/tax-summary/screen')),
  screen(AppReportsGstReportsGstr3bDetailsRoute, () => import('~/reports/gst/tax-bills/screen')),
  screenToCome('/reports/gst-reports/hsn-stock'),
  screenToCome('/reports/gst-reports/sales-purchase-details'),
  screenToCome('/reports/gst-reports/tds-tcs'),
] as const;
