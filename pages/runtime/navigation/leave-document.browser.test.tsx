import {
  createMemoryHistory,
  createRootRoute,
  createRoute,
  createRouter,
  RouterProvider,
} from '@tanstack/react-router';
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { leaveDeleted, showChanged } from './leave-document';
import { rememberRegister } from './register-return';

/** On a bill that was opened from a page. */
async function openBillFrom(page: string) {
  const rootRoute = createRootRoute();
  const paths = ['/home', '/ledger', '/bills', '/bill', '/bill/edit'].map(path =>
    createRoute({ getParentRoute: () => rootRoute, path }),
  );
  const history = createMemoryHistory({ initialEntries: ['/home'] });
  const router = createRouter({ routeTree: rootRoute.addChildren(paths), history });
  await render(<RouterProvider router={router} />);
  await router.navigate({ href: page });
  rememberRegister(router, 'bill1');
  return {
    router,
    stands: (href: string) => expect.poll(() => router.state.resolvedLocation?.href).toBe(href),
  };
}

test.each([
  ['out of the bill', true],
  ['out of the ledger', false],
])('a bill that was changed %s leads back to the ledger at once', async (_, isOverDocument) => {
  const { router, stands } = await openBillFrom('/ledger?at=bill1');
  if (isOverDocument) await router.navigate({ href: '/bill' });
  await router.navigate({ href: '/bill/edit', state: isOverDocument ? { isOverDocument } : {} });
  await showChanged(router, '/bill');
  await stands('/bill');
  router.history.back();
  await stands('/ledger?at=bill1');
  router.history.back();
  await stands('/home');
});

test.each([
  ['/bills?q=ram', '/bills?q=ram', '/home'],
  ['/ledger?at=bill1', '/bills', '/ledger?at=bill1'],
])('a bill deleted out of %s leaves %s, and before that %s', async (opener, register, before) => {
  const { router, stands } = await openBillFrom(opener);
  await router.navigate({ href: '/bill' });
  await leaveDeleted(router, 'bill1', '/bills', () => router.navigate({ href: '/bills', replace: true }));
  await stands(register);
  router.history.back();
  await stands(before);
});
