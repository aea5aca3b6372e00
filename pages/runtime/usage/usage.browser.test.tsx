/*
 * Follows events from the calls that tell them to a client that collects them, then checks how
 * screens, filters, saves and shown errors are worded. The first test attaches that client, and it
 * goes on filling `sent` for the tests after it, so the order of the tests matters and later ones
 * empty the list before they count. Faked clocks stand in for waiting wherever a time or a delay
 * is part of what is expected. The last tests check that one kind of start sends no beacon, and
 * how request addresses are shortened.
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
import { attachAnalytics, setAnalyticsProperties, track } from '../analytics/events';
import { endpointOf } from '../analytics/request-telemetry';
import {
  installScreenAnalytics,
  markedRowCount,
  noteNavigationVia,
  trackDocumentSaved,
} from '../analytics/screen-visit';
import { queryClient } from '../books/query-cache';
import { reportScreens, watchShownErrors } from './screen-reports';
import { startAnalytics } from './start-analytics';

const sent: { name: string; properties: Record<string, unknown>; at: Date }[] = [];

test('the first 300 events wait for a client with the time and the properties of their own moment', () => {
  vi.useFakeTimers({ now: 1_000 });
  setAnalyticsProperties({ company: 'A', year: '25-26' });
  track('first', { x: 1 });
  vi.setSystemTime(2_000);
  setAnalyticsProperties({ company: 'B', year: undefined });
  // With 'first' that makes 401 events, of which 300 are kept: 'first' and the earliest 299 of
  // these. The last 101 are dropped.
  for (let count = 0; count < 400; count += 1) track('more');
  attachAnalytics({
    event: (name, properties, at) => sent.push({ name, properties, at }),
    exception: () => undefined,
    identify: () => undefined,
    setGroups: () => undefined,
  });
  vi.useRealTimers();
  expect(sent).toHaveLength(300);
  // The clock stood at 2,000 and the company was B when the client was attached, so 1,000 and A
  // can only come from the moment of `track`.
  expect(sent[0]).toEqual({
    name: 'first',
    properties: { company: 'A', year: '25-26', x: 1 },
    at: new Date(1_000),
  });
  // `toEqual` takes a key that is undefined as absent, so this holds whether the year was removed
  // or only emptied.
  expect(sent[1]?.properties).toEqual({ company: 'B' });
});

const ACCOUNT = 'abc123abc123abc';

async function openRouter(start: string) {
  const rootRoute = createRootRoute();
  const paths = ['/reports/financial-reports/ledger', '/transactions/accounting/new'].map(path =>
    createRoute({ getParentRoute: () => rootRoute, path }),
  );
  const history = createMemoryHistory({ initialEntries: [start] });
  const router = createRouter({ routeTree: rootRoute.addChildren(paths), history });
  installScreenAnalytics(router);
  // Emptied before the render, so that the first screen's own events count and those of earlier
  // tests don't.
  sent.length = 0;
  await render(<RouterProvider router={router} />);
  return router;
}

const events = (name: string) =>
  sent.filter(event => event.name === name).map(({ properties }) => properties);

test('screens, filters and entries are told in the words of the menu and of the books', async () => {
  // The address holds only the id; the name expected below has to come from this cached list.
  queryClient.setQueryData(['accounts'], [{ id: ACCOUNT, display_name: 'Ravi Kumar' }]);
  const router = await openRouter(`/reports/financial-reports/ledger?account=${ACCOUNT}&sel=["a","b"]`);
  reportScreens();
  // The two marked rows are the two entries of `sel` in the address. Polled, since the screen
  // settles after the render.
  await expect.poll(markedRowCount).toBe(2);
  await expect.poll(() => events('$pageview')).toHaveLength(1);
  expect(events('$pageview')[0]).toMatchObject({
    screen: expect.stringMatching(/^4\w Ledger/),
    menu_pad: '4',
    via: 'start',
    filters: { account: 'Ravi Kumar' },
    filter_ids: { account: ACCOUNT },
  });

  // What the screen changes by itself isn't told; of two changes by the user, one is.
  const filter = (start_date: string) =>
    router.navigate({ to: '/reports/financial-reports/ledger', search: { start_date } } as never);
  // No input event came before this change, so it must not be told; it only becomes the `previous`
  // of the next one.
  await filter('2025-04-01');
  window.dispatchEvent(new Event('input'));
  // Only these three are faked, so other ways of waiting still run. The clock stands still from
  // here, and both changes fall into one moment.
  vi.useFakeTimers({ now: Date.now(), toFake: ['Date', 'setTimeout', 'clearTimeout'] });
  await filter('2025-05-01');
  await filter('2025-06-01');
  noteNavigationVia('menu');
  await router.navigate({ href: '/transactions/accounting/new?type=receipt' });
  // No timer has run yet, so leaving the screen is what brings the event out. It spans both
  // changes, from April to June, without the May between them.
  expect(events('filter_changed')).toMatchObject([
    { filter: 'start_date', value: '2025-06-01', previous: '2025-04-01' },
  ]);
  vi.advanceTimersByTime(400);
  expect(events('$pageview')).toMatchObject([
    { via: 'start' },
    { via: 'menu', previous_screen: expect.stringMatching(/Ledger/) },
  ]);

  window.dispatchEvent(new Event('input'));
  // Moves the clock without running timers: 42,000 ms after the input event, the save must report
  // 42 seconds.
  vi.setSystemTime(Date.now() + 42_000);
  trackDocumentSaved({ family: 'voucher' });
  vi.useRealTimers();
  expect(events('document_saved')).toMatchObject([{ family: 'voucher', entry_seconds: 42 }]);
});

test('an error that is shown is told once a screen', async () => {
  sent.length = 0;
  const alert = document.body.appendChild(document.createElement('p'));
  alert.role = 'alert';
  // Differs from the text set below only by a double space, so the two are expected to count as
  // one message.
  alert.textContent = 'The books  are closed.';
  watchShownErrors();
  alert.textContent = 'The books are closed.';
  await expect
    .poll(() => events('error_shown'))
    .toMatchObject([{ message: 'The books are closed.', shown_as: 'alert' }]);
  alert.remove();
});

test('a shop on its own control service tells nobody anything, and no queue grows', async () => {
  const beacons = vi.spyOn(navigator, 'sendBeacon');
  await startAnalytics('https://usage.example');
  track('anything');
  // `usageClient` sends at once on this event instead of after its five seconds, so an event
  // waiting there would show up now.
  window.dispatchEvent(new Event('pagehide'));
  expect(beacons).not.toHaveBeenCalled();
});

// Origin, query and hash fall away, and numbers, UUIDs and record ids become `:id`.
// 'transferaccount' has fifteen characters like the id above it but no digit, and must stay as a
// word.
test.each([
  ['http://127.0.0.1:4100/api/zarvo/accounts/abc123abc123abc?x=1#y', '/api/zarvo/accounts/:id'],
  ['/api/zarvo/accounts/transferaccount', '/api/zarvo/accounts/transferaccount'],
  ['/a/12/0f8fad5b-d9cb-469f-a165-70867728950e/b', '/a/:id/:id/b'],
])('%s is a request to %s', (url, endpoint) => {
  expect(endpointOf(url)).toBe(endpoint);
});
