/*
 * Checks the queue that holds events until a client is attached, the record of the open screen,
 * and the shortening of request addresses. The modules keep their state from test to test, so the
 * second test relies on the client that the first one attached, and both look into one shared
 * array.
 */
import {
  createMemoryHistory,
  createRootRoute,
  createRoute,
  createRouter,
  RouterProvider,
} from '@tanstack/react-router';
import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { attachAnalytics, setAnalyticsProperties, track } from './events';
import { endpointOf } from './request-telemetry';
import {
  installScreenAnalytics,
  markedRowCount,
  noteNavigationVia,
  trackDocumentSaved,
} from './screen-visit';

const sent: { name: string; properties: Record<string, unknown>; at: Date }[] = [];

test('the first 300 events wait for a client with the time and the properties of their own moment', () => {
  vi.useFakeTimers({ now: 1_000 });
  setAnalyticsProperties({ company: 'A', year: '25-26' });
  track('first', { x: 1 });
  vi.setSystemTime(2_000);
  // The undefined year is dropped from the page's properties, while "first" keeps the merged copy
  // that it took at 1,000.
  setAnalyticsProperties({ company: 'B', year: undefined });
  // Together with "first" these make 401 calls; the queue takes 300, so the last 101 are lost.
  for (let count = 0; count < 400; count += 1) track('more');
  attachAnalytics({
    event: (name, properties, at) => sent.push({ name, properties, at }),
    exception: () => undefined,
  });
  vi.useRealTimers();
  expect(sent).toHaveLength(300);
  expect(sent[0]).toEqual({
    name: 'first',
    properties: { company: 'A', year: '25-26', x: 1 },
    at: new Date(1_000),
  });
  expect(sent[1]?.properties).toEqual({ company: 'B' });
});

test('events know how the screen was reached, how many rows are marked and how long the entry took', async () => {
  const rootRoute = createRootRoute();
  const paths = ['/reports/ledger', '/bills/$id'].map(path =>
    createRoute({ getParentRoute: () => rootRoute, path }),
  );
  const history = createMemoryHistory({ initialEntries: ['/reports/ledger?sel=["a","b"]'] });
  const router = createRouter({ routeTree: rootRoute.addChildren(paths), history });
  installScreenAnalytics(router);
  // Emptied in place, because the client pushes into this very array.
  sent.length = 0;
  await render(<RouterProvider router={router} />);
  // The first screen must be resolved before the hint is given: a page's first visit counts as
  // "start" whatever the hint says.
  await expect.poll(markedRowCount).toBe(2);

  vi.useFakeTimers({ now: 10_000, toFake: ['Date'] });
  noteNavigationVia('menu');
  await router.navigate({ href: '/bills/7' });
  await expect.poll(() => sent.length).toBe(2);
  vi.setSystemTime(20_000);
  // This input begins the entry at 20,000, so the save at 62,000 gives 42 seconds; without it the
  // time would run from the opening of the screen.
  window.dispatchEvent(new Event('input'));
  vi.setSystemTime(62_000);
  trackDocumentSaved({ family: 'bill' });
  vi.useRealTimers();
  expect(sent.map(({ name, properties }) => [name, properties.via ?? properties.entry_seconds])).toEqual([
    ['$pageview', 'start'],
    ['$pageview', 'menu'],
    ['document_saved', 42],
  ]);
});

// A segment of 15 letters and digits counts as an id only with a digit in it, so
// "transferaccount", also 15 long, stays.
test.each([
  ['http://127.0.0.1:4100/api/zarvo/accounts/abc123abc123abc?x=1#y', '/api/zarvo/accounts/:id'],
  ['/api/zarvo/accounts/transferaccount', '/api/zarvo/accounts/transferaccount'],
  ['/a/12/0f8fad5b-d9cb-469f-a165-70867728950e/b', '/a/:id/:id/b'],
])('%s is a request to %s', (url, endpoint) => {
  expect(endpointOf(url)).toBe(endpoint);
});
