/*
 * Joins the stock routes with their pages and exports the list that `screenRoutes` spreads. Routes
 * that have a `route.ts` are completed by `screen`, and the last four are created here from a bare
 * path by `screenAt`. The code of the pages is left to be fetched later in both cases.
 */
import { AppStockPriceListRoute } from '~/reports/stock/price-list/route';
import { AppStockProductListRoute } from '~/reports/stock/product-list/route';
import { AppStockAdjustmentsRoute } from '~/stock/adjustments/route';
import { AppStockGodownsRoute } from '~/stock/godowns/route';
import { AppStockGoodsMovementsRoute } from '~/stock/goods-movements/route';
import { AppStockGroupsGroupIdRoute } from '~/stock/group/route';
import { AppStockGroupsIndexRoute } from '~/stock/groups/route';
import { AppStockItemsRoute } from '~/stock/items/route';
import { AppStockOpeningStockRoute } from '~/stock/opening-stock/route';
import { screen, screenAt } from './screen';

/**
 * `groups` and `group` are two folders: the index route loads the plural one, the route with a
 * group id the singular one. The address doesn't tell where the code lives either, as the price
 * and product lists come from `~/reports/stock` and the charges page from `~/bills`.
 */
export const stockScreens = [
  screen(AppStockAdjustmentsRoute, () => import('~/stock/adjustments/screen')),
  screen(AppStockGodownsRoute, () => import('~/stock/godowns/screen')),
  screen(AppStockGoodsMovementsRoute, () => import('~/stock/goods-movements/screen')),
  screen(AppStockGroupsIndexRoute, () => import('~/stock/groups/screen')),
  screen(AppStockGroupsGroupIdRoute, () => import('~/stock/group/screen')),
  screen(AppStockItemsRoute, () => import('~/stock/items/screen')),
  screen(AppStockOpeningStockRoute, () => import('~/stock/opening-stock/screen')),
  screen(AppStockPriceListRoute, () => import('~/reports/stock/price-list/screen')),
  screen(AppStockProductListRoute, () => import('~/reports/stock/product-list/screen')),
  screenAt('/stock/charges', () => import('~/bills/charges/screen')),
  screenAt('/stock/companies', () => import('~/stock/companies/screen')),
  screenAt('/stock/packings', () => import('~/stock/packings/screen')),
  screenAt('/stock/technical-names', () => import('~/stock/technical-names/screen')),
] as const;
