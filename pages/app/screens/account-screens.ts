/*
 * Pairs the account routes with the code of their screens. Each import sits in a function, so a
 * screen's code is fetched only when that function is called, while the route definitions are
 * imported at once.
 */
import { AppAccountsAccountIdIndexRoute, AppAccountsAccountIdRoute } from '~/masters/account/route';
import {
  AppAccountsAccountIdAddressesAddressIdRoute,
  AppAccountsAccountIdAddressesNewRoute,
} from '~/masters/account-address/route';
import { AppAccountsAccountIdEditRoute } from '~/masters/account-entry/route';
import { AppAccountsGroupingRoute } from '~/masters/account-grouping/route';
import { AppAccountsTransferRoute } from '~/masters/account-transfer/route';
import { AppAccountsIndexRoute } from '~/masters/accounts/route';
import { screen, screenAt } from './screen';

/**
 * The routes below one account are children of its route, so a wrong account id stops them too.
 * New and existing addresses share one screen module. The constant tuple keeps each route's exact
 * type for the router's typed links.
 */
export const accountScreens = [
  screen(AppAccountsIndexRoute, () => import('~/masters/accounts/screen')),
  AppAccountsAccountIdRoute.addChildren([
    screen(AppAccountsAccountIdIndexRoute, () => import('~/masters/account/screen')),
    screen(AppAccountsAccountIdEditRoute, () => import('~/masters/account-entry/screen')),
    screen(AppAccountsAccountIdAddressesNewRoute, () => import('~/masters/account-address/screen')),
    screen(AppAccountsAccountIdAddressesAddressIdRoute, () => import('~/masters/account-address/screen')),
  ]),
  screen(AppAccountsGroupingRoute, () => import('~/masters/account-grouping/screen')),
  screen(AppAccountsTransferRoute, () => import('~/masters/account-transfer/screen')),
  screenAt('/accounts/add', () => import('~/masters/new-account/screen')),
  screenAt('/accounts/places', () => import('~/masters/places/screen')),
] as const;
