import { createRoute } from '@tanstack/react-router';
import { recordGuard } from '~/runtime/routes/record-guard';
import { AppAccountsAccountIdRoute } from '../account/route';

export const AppAccountsAccountIdEditRoute = createRoute({
  getParentRoute: () => AppAccountsAccountIdRoute,
  path: '/edit',
  ...recordGuard('accountId'),
});
