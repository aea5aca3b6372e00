import { createBrowserHistory, createRootRoute, createRoute, createRouter } from '@tanstack/react-router';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { type EntryReturn, entryPathWithDraft, returnToEntry } from './entry-return';

const start = location.href;

function openRouter() {
  const rootRoute = createRootRoute();
  const paths = ['/home', '/bill', '/account'].map(path =>
    createRoute({ getParentRoute: () => rootRoute, path }),
  );
  const history = createBrowserHistory();
  return createRouter({ routeTree: rootRoute.addChildren(paths), history });
}

let router: ReturnType<typeof openRouter>;
const place = () => router.history.location;
const go = (to: string, state = {}) => router.navigate({ href: to, state });
const settled = (href: string) => expect.poll(() => place().href).toBe(href);

beforeEach(async () => {
  history.replaceState(null, '', '/home');
  router = openRouter();
  await router.load();
});

afterEach(() => {
  router.history.destroy();
  history.replaceState(null, '', start);
});

const wayBack = (index?: number): EntryReturn => ({
  href: '/bill?draft=abc',
  target: { field: 'party' },
  name: 'Ramesh',
  ...(index !== undefined && { index }),
});

test('a new account comes back to the bill, which stands in the history once', async () => {
  await go('/bill');
  const entryReturn = wayBack(place().state.__TSR_index);
  await go('/account', { entryReturn });
  const length = router.history.length;
  returnToEntry(router, entryReturn, { account: 'a1' });
  await settled('/bill?draft=abc');
  expect(place().state.entryAdded).toMatchObject({ account: 'a1', target: { field: 'party' } });
  expect(router.history.length).toBe(length);
  router.history.back();
  await settled('/home');
});

test('leaving without a new account brings the bill back as it stood', async () => {
  await go('/bill?draft=abc');
  const entryReturn = wayBack(place().state.__TSR_index);
  await go('/account', { entryReturn });
  returnToEntry(router, entryReturn);
  await settled('/bill?draft=abc');
  expect(place().state.entryAdded).toBeUndefined();
});

test('where the bill is no longer the step before, it takes the place of the other screen', async () => {
  await go('/account');
  returnToEntry(router, wayBack(), { account: 'a1' });
  await settled('/bill?draft=abc');
  expect(place().state.entryAdded).toMatchObject({ account: 'a1' });
  router.history.back();
  await settled('/home');
});

test.each([
  [{ path: '/bill', search: '' }, null, '/bill'],
  [{ path: '/bill', search: '?type=PR&draft=old' }, 'new', '/bill?type=PR&draft=new'],
  [{ path: '/bill', search: { type: 'PR' } }, 'new', '/bill?type=PR&draft=new'],
])('%o with the draft %s is %s', (opener, draft, path) => {
  expect(entryPathWithDraft(opener, draft)).toBe(path);
});
