import { AppStatusRoute } from '~/reports/day-status/route';
import { accountScreens } from './account-screens';
import { analyticalReportScreens } from './analytical-report-screens';
import { financialReportScreens } from './financial-report-screens';
import { gstReportScreens } from './gst-report-screens';
import { screen, screenAt } from './screen';
import { settingsScreens } from './settings-screens';
import { specialReportScreens } from './special-report-screens';
import { stockReportScreens } from './stock-report-screens';
import { stockScreens } from './stock-screens';
import { transactionScreens } from './transaction-screens';

/** Every address of the application, once. A route that was given no screen shows the page that says so. */
export const screenRoutes = [
  screenAt('/', () => import('~/frame/home/screen')),
  screen(AppStatusRoute, () => import('~/reports/day-status/screen')),
  screenAt('/shared', () => import('~/photos/shared-files/screen')),
  ...accountScreens,
  ...settingsScreens,
  ...stockScreens,
  ...transactionScreens,
  screenAt('/reports/', () => import('~/reports/report-finder/screen')),
  ...analyticalReportScreens,
  ...financialReportScreens,
  ...gstReportScreens,
  ...specialReportScreens,
  ...stockReportScreens,
] as const;
