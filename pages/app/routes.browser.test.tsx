/*
 * Checks the table of routes as a whole: which screen an address leads to, which ids are refused,
 * how search values are read and written, and how a reader gets back to a register. Most tests
 * load a router over a memory history without rendering, so that guards and loaders run and the
 * router's state tells the result. Those about what the user sees open the whole app, and the one
 * about a backup's address uses the browser's own history.
 */
import { createMemoryHistory } from '@tanstack/react-router';
import { afterEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { ApiError } from '~/runtime/books/api-error';
import { rememberRegister, returnToRegister } from '~/runtime/navigation/register-return';
import { AppStockItemsRoute } from '~/stock/items/route';
import { closeApp, openApp } from '~/testing/open-app';
import { createAppRouter } from './router';

/**
 * Fifteen characters, the length that the routes accept: the tests below add one or take one away
 * to have an id refused.
 */
const ID = 'abc123abc123abc';

async function openAt(address: string) {
  const router = createAppRouter(createMemoryHistory({ initialEntries: [address] }));
  await router.load();
  return router;
}

/** The address as a kind of screen, and what became of it. */
function outcome(router: Awaited<ReturnType<typeof openAt>>) {
  // Matches run from the root down, so the outermost failure counts. Without one, the innermost
  // route's pattern is the result, such as /accounts/$accountId/edit.
  const failed = router.state.matches.find(match => match.status !== 'success');
  return failed?.status ?? router.state.matches.at(-1)?.fullPath;
}

afterEach(async () => {
  await closeApp();
  vi.restoreAllMocks();
});

test('every address leads to its screen', async () => {
  // Any request is answered with an id, which the address of a posting needs to find its voucher.
  vi.stubGlobal('fetch', async () => new Response(JSON.stringify({ data: ID })));
  const router = await openAt('/');
  // A route that is some other's parent is only a step on the way, so the routes left are those
  // where an address can end.
  const parents = new Set(Object.values(router.routesById).map(route => route.parentRoute?.id));
  const paths = Object.values(router.routesById)
    .filter(route => !parents.has(route.id))
    .map(route => route.fullPath);
  // More may come; none gets lost.
  expect(paths.length).toBeGreaterThanOrEqual(179);

  // Together, since most of the time goes by while their scripts come.
  const outcomes = await Promise.all(
    paths.map(async path => outcome(await openAt(path.replace(/\$\w+/g, ID)))),
  );
  // This address has no screen of its own: it leads on to the voucher of the posting, so that
  // route is expected in its place.
  const entry = '/transactions/accounting/vouchers/entry/$voucherEntryId';
  const screens = paths.map(path =>
    path === entry ? '/transactions/accounting/vouchers/$voucherId/' : path,
  );
  // Promise.all keeps the order of paths, so each outcome is compared with its own address.
  expect(outcomes).toEqual(screens);
});

// The ids are one character too long, one too short or plainly wrong, and a wrong id in the middle
// counts as much as one at the end. The word new is accepted where a group's id stands.
test.each([
  ['/accounts/abc', 'notFound'],
  [`/accounts/${ID}x/edit`, 'notFound'],
  [`/accounts/${ID}/addresses/1`, 'notFound'],
  [`/accounts/1/addresses/${ID}`, 'notFound'],
  [`/transactions/invoices/${ID.slice(1)}/edit`, 'notFound'],
  ['/transactions/accounting/vouchers/entry/1', 'notFound'],
  ['/accounts', '/accounts/'],
  ['/stock/groups/new', '/stock/groups/$groupId'],
])('%s: %s', async (address, result) => {
  expect(outcome(await openAt(address))).toBe(result);
});

test('a posting whose voucher is gone is not found', async () => {
  vi.stubGlobal('fetch', async () => new Response('{"message":"Gone"}', { status: 404 }));
  expect(outcome(await openAt(`/transactions/accounting/vouchers/entry/${ID}`))).toBe('notFound');
});

// The register is remembered under the posting's id but asked for with the voucher's, so the way
// back has to survive the change of address.
test('a voucher opened from its posting in a ledger leads back there', async () => {
  const voucher = 'abc123abc123abd';
  vi.stubGlobal('fetch', async () => new Response(JSON.stringify({ data: voucher })));
  const router = await openAt('/reports/financial-reports/ledger?at=7');
  rememberRegister(router, ID);
  await router.navigate({ href: `/transactions/accounting/vouchers/entry/${ID}` });
  expect(router.state.location.pathname).toBe(`/transactions/accounting/vouchers/${voucher}`);
  returnToRegister(router, voucher);
  await expect.poll(() => router.history.location.pathname).toBe('/reports/financial-reports/ledger');
});

// Groups is no known view and gives the default. The sort loses its repeated and unknown parts,
// the number 12 becomes text, the list in at becomes empty, and other is dropped.
test('an address with wrong and unknown values opens the screen with its defaults', async () => {
  const router = await openAt('/accounts/?view=Groups&sort=-balance,-balance,x&q=12&at=%5B1%5D&other=1');
  expect(router.state.matches.at(-1)?.search).toEqual({
    view: 'accounts',
    type: '',
    q: '12',
    sort: '-balance',
    at: '',
  });
});

// An empty kind is a choice of its own and doesn't fall back to SIN. A product alone turns the
// godowns to the stock view. A draft or item that doesn't fit is left out altogether, while remove
// and keep become empty texts.
test.each([
  ['/settings/footer-messages', { kind: 'SIN', book: '' }],
  ['/settings/footer-messages?kind=', { kind: '', book: '' }],
  ['/stock/godowns?product=p1', { view: 'stock', product: 'p1', at: '' }],
  ['/stock/godowns?view=x', { view: 'godowns', product: '', at: '' }],
  ['/accounts/transfer?remove=123456789012345', { remove: '', keep: '' }],
  ['/stock/groups/new?item=', {}],
  [`/transactions/invoice-outward/new?draft=${ID}`, { draft: ID }],
  ['/transactions/invoice-outward/new?draft=..', {}],
  ['/transactions/drafts?show=Bills&q=7', { show: 'all', q: '7', at: '' }],
])('%s is read as %o', async (address, search) => {
  expect((await openAt(address)).state.matches.at(-1)?.search).toEqual(search);
});

// The router reads search values as JSON, so the text 12 is written in quotes, %2212%22; bare
// digits would come back as a number.
test.each([
  ['defaults are left out', { view: 'accounts', sort: 'name', q: '' }, '/accounts/'],
  ['what differs stays, and a text of digits stays a text', { q: '12' }, '/accounts/?q=%2212%22'],
] as const)('in a built address %s', async (_, search, href) => {
  const router = await openAt('/');
  expect(router.buildLocation({ to: '/accounts/', search }).href).toBe(href);
});

test('an unknown address says so and leads home', async () => {
  const { router, screen } = await openApp('/no/such/page');
  await expect
    .element(screen.getByRole('alert'))
    .toHaveTextContent(
      'This page does not exist. The link may be mistyped, or the record may have been deleted.',
    );
  await userEvent.click(screen.getByRole('link', { name: 'Back to home' }));
  await expect.poll(() => router.state.location.pathname).toBe('/');
});

test('a screen that fails tells why, and opens on the next try', async () => {
  // React and the router log an error that they catch, which would clutter the test's output.
  vi.spyOn(console, 'error').mockReturnValue();
  vi.spyOn(console, 'warn').mockReturnValue();
  let busy = true;
  AppStockItemsRoute.update({
    component: () => {
      if (busy) throw new ApiError(500, 'The books are busy.');
      return <h1>Items</h1>;
    },
  });
  const { screen } = await openApp('/stock/items');
  await expect.element(screen.getByRole('alert')).toHaveTextContent('The books are busy.');
  // Changed before the click, because trying again renders the component at once.
  busy = false;
  await userEvent.click(screen.getByRole('button', { name: 'Try again' }));
  await expect.element(screen.getByRole('heading', { name: 'Items' })).toBeVisible();
});

test('below a backup’s address every link keeps it, and the way back to a register works', async () => {
  const start = location.href;
  // The router takes its base path from the browser's address when it is created, so the address
  // has to be set first. Here /app/b1 becomes the base: routes match without it, and public
  // addresses carry it.
  history.replaceState(null, '', '/app/b1/accounts/?q=urea');
  const router = createAppRouter();
  await router.load();
  expect(outcome(router)).toBe('/accounts/');
  expect(router.buildLocation({ to: '/stock/items' }).publicHref).toBe('/app/b1/stock/items');
  rememberRegister(router, ID);
  await router.navigate({ to: '/accounts/$accountId', params: { accountId: ID } });
  expect(location.pathname).toBe(`/app/b1/accounts/${ID}`);
  returnToRegister(router, ID);
  await expect.poll(() => location.pathname + location.search).toBe('/app/b1/accounts/?q=urea');
  // The history lets go of the browser first, so that the router doesn't follow the address put
  // back for the tests after this one.
  router.history.destroy();
  history.replaceState(null, '', start);
});
