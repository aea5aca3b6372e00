import { AppStockPriceListRoute } from '~/reports/stock/price-list/route';
import { AppStockProductListRoute } from '~/reports/stock/product-list/route';
import { AppStockAdjustmentsRoute } from '~/stock/adjustments/route';
import { AppStockGodownsRoute } from '~/stock/godowns/route';
import { AppStockGoodsMovementsRoute } from '~/stock/goods-movements/route';
import { AppStockGroupsGroupIdRoute } from '~/stock/group/route';
import { AppStockGroupsIndexRoute } from '~/stock/groups/route';
import { AppStockItemsRoute } from '~/stock/items/route';
import { AppStockOpeningStockRoute } from '~/stock/opening-stock/route';
import { screen, screenToCome } from './screen';

export const stockScreens = [
  AppStockAdjustmentsRoute,
  AppStockGodownsRoute,
  AppStockGoodsMovementsRoute,
  screen(AppStockGroupsIndexRoute, () => import('~/stock/groups/screen')),
  screen(AppStockGroupsGroupIdRoute, () => import('~/stock/group/screen')),
  AppStockItemsRoute,
  AppStockOpeningStockRoute,
  AppStockPriceListRoute,
  AppStockProductListRoute,
  screenToCome('/stock/charges'),
  screenToCome('/stock/companies'),
  screenToCome('/stock/packings'),
  screenToCome('/stock/technical-names'),
] as const;
