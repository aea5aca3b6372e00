/*
 * Collects the settings pages into one list for `screenRoutes`. Five of them have a route object
 * of their own and get their page through `screen`; the others are made on the spot by `screenAt`
 * from a plain path, as children of `AppRoute`. In both cases the page's code waits behind an
 * `import()`.
 */
import { AppSettingsFooterMessagesRoute } from '~/bills/footer-messages/route';
import { AppSettingsBillBooksRoute } from '~/masters/bill-books/route';
import { AppSettingsSaleBatchesRoute } from '~/reports/analytics/sale-batches/route';
import { AppSettingsDevicesRoute } from '~/stores/devices/route';
import { AppSettingsRequestLogRoute } from '~/stores/request-log/route';
import { screen, screenAt } from './screen';

/**
 * The path and the folder needn't agree: `/settings/theme` loads `colours/screen`, and the devices
 * page is `~/stores/devices-screen`, beside its route's folder and not in it. The `../settings`
 * imports are relative to this folder and so reach `pages/app/settings`. A page here that starts
 * to read something from its address needs a `route.ts` and a move from `screenAt` to `screen`.
 */
export const settingsScreens = [
  screen(AppSettingsBillBooksRoute, () => import('~/masters/bill-books/screen')),
  screen(AppSettingsDevicesRoute, () => import('~/stores/devices-screen')),
  screen(AppSettingsFooterMessagesRoute, () => import('~/bills/footer-messages/screen')),
  screen(AppSettingsRequestLogRoute, () => import('~/stores/request-log/screen')),
  screen(AppSettingsSaleBatchesRoute, () => import('~/reports/analytics/sale-batches/screen')),
  screenAt('/settings/keyboard', () => import('../settings/keyboard/screen')),
  screenAt('/settings/text-size', () => import('../settings/text-size/screen')),
  screenAt('/settings/theme', () => import('../settings/colours/screen')),
  screenAt('/settings/', () => import('~/frame/utilities/screen')),
  screenAt('/settings/account', () => import('~/stores/account/screen')),
  screenAt('/settings/account-order', () => import('~/masters/account-order/screen')),
  screenAt('/settings/admin-lock', () => import('~/frame/admin-lock/screen')),
  screenAt('/settings/company', () => import('~/masters/company/screen')),
  screenAt('/settings/print', () => import('../settings/print/screen')),
  screenAt('/settings/suggestions', () => import('~/masters/saved-suggestions/screen')),
  screenAt('/settings/wallet-usage', () => import('~/stores/wallet-usage/screen')),
] as const;
