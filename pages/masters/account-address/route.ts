/*
 * Puts two pages under that of an account, one for a saved address and one for a new one. The
 * router prefers the fixed path `new` to the parameter `$addressId`, whatever the order here.
 */
import { createRoute } from '@tanstack/react-router';
import { recordGuard } from '~/runtime/routes/record-guard';
import { AppAccountsAccountIdRoute } from '../account/route';

export const AppAccountsAccountIdAddressesAddressIdRoute = createRoute({
  getParentRoute: () => AppAccountsAccountIdRoute,
  path: '/addresses/$addressId',
  ...recordGuard('accountId', 'addressId'),
});

export const AppAccountsAccountIdAddressesNewRoute = createRoute({
  getParentRoute: () => AppAccountsAccountIdRoute,
  path: '/addresses/new',
  ...recordGuard('accountId'),
});
