/*
 * Runs the control client against a mocked `fetch`, which turns each call into a `Request` and
 * hands it to `service`; the tests set its answer and read back what was sent. The last tests
 * cover the account kept in local storage and the end that a token tells.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { loadControlAccount, saveControlAccount, tokenExpiry } from './control-account';
import { fetchStores, listBackups, signInWithPassword, startHandoff } from './control-client';

const ORIGIN = 'https://control.test/';
const service = vi.fn<(request: Request) => Promise<Response> | Response>();
const json = (status: number, body: unknown) => new Response(JSON.stringify(body), { status });

// The reset drops earlier answers and calls, so that `calls[0]` is the test's own first request.
beforeEach(() => {
  service.mockReset();
  vi.stubGlobal('fetch', async (url: string, init: RequestInit) => service(new Request(url, init)));
});

afterEach(() => {
  vi.unstubAllGlobals();
  vi.useRealTimers();
  localStorage.clear();
});

// For 400 the client puts its own sentence in place of the service's. The other rows take the
// nested `error` ahead of `message`, the first field's message, and, where the body has none, a
// sentence with the status.
test.each([
  [400, { message: 'Failed to authenticate.' }, 'The email or password is wrong.'],
  [403, { error: { message: 'Blocked.' }, message: 'No.' }, 'Blocked.'],
  [422, { data: { identity: { message: 'Too long.' }, x: { message: 'y' } } }, 'Too long.'],
  [500, 'no record', 'Request failed (500).'],
])('a refused sign-in (%d) gives its sentence', async (status, body, message) => {
  service.mockReturnValue(json(status, body));
  await expect(signInWithPassword(ORIGIN, 'a@b.in', 'x')).rejects.toMatchObject({ status, message });
});

test('without an address or an answer the sentence says so', async () => {
  await expect(fetchStores('', 't')).rejects.toThrow('The Zarvo account service address is not known yet.');
  service.mockRejectedValue(new TypeError('Failed to fetch'));
  await expect(fetchStores(ORIGIN, 't')).rejects.toMatchObject({
    status: 0,
    message: 'Unable to reach the Zarvo account service.',
  });
});

test('a move told in the older form reads like any other', async () => {
  const authority = { epoch: 3, handoff_id: 'h1', target_device_id: 'd2' };
  service.mockReturnValue(json(200, { items: [{ store_id: 's1', authority }] }));
  const [store] = await fetchStores(ORIGIN, 'token');
  expect(store?.authority.handoff).toMatchObject({ handoff_id: 'h1', target_device_id: 'd2' });
  expect(service.mock.calls[0]?.[0].url).toBe('https://control.test/api/control/stores');
  expect(service.mock.calls[0]?.[0].headers.get('Authorization')).toBe('Bearer token');
});

test.each(['2020-01-01T00:00:00.000Z', '2999-01-01T00:00:00.000Z'])(
  'a lease ends when the service says, also where the clock makes %s of it',
  async lease_expires_at => {
    // Only `Date` is faked: it stands still, so that client and test reckon from the same moment,
    // while promises go on as usual.
    vi.useFakeTimers({ toFake: ['Date'] });
    const told = [
      { lease_valid: true, lease_left_ms: 45_000 },
      { lease_valid: false, lease_left_ms: -300_000 },
      { lease_valid: true },
      { lease_valid: false },
    ];
    const items = told.map(lease => ({ authority: { lease_expires_at, ...lease } }));
    service.mockReturnValue(json(200, { items }));
    const [held, over, oldHeld, oldOver] = (await fetchStores(ORIGIN, 'token')).map(
      ({ authority }) => (Date.parse(authority.lease_expires_at) - Date.now()) / 1000,
    );
    expect(held).toBeCloseTo(45, 0);
    expect(over).toBeCloseTo(-300, 0);
    expect(oldHeld).toBeGreaterThan(0);
    // Without a time left, an end in 2020 stays in the past and one in 2999 is cut to now, which
    // gives 0.
    expect(oldOver).toBeLessThanOrEqual(0);
  },
);

test('ids are safe in addresses', async () => {
  service.mockReturnValue(json(200, {}));
  // Unescaped, the two dots would step out of `stores` when the address is resolved.
  await startHandoff(ORIGIN, 't', '../x', 'd2', 4);
  const request = service.mock.calls[0]?.[0];
  expect(request?.url).toBe('https://control.test/api/control/stores/..%2Fx/handoff/start');
  expect(await request?.json()).toEqual({ target_device_id: 'd2', epoch: 4 });
});

test('backups are read page by page until one passes, the pages end or there are thousands', async () => {
  const page = (request: Request) => {
    const before = Number(new URL(request.url).searchParams.get('before') ?? 0);
    const items = Array.from({ length: 200 }, (_, index) => ({ id: `b${before + index}` }));
    return json(200, { items, next_cursor: String(before + 200) });
  };
  // An implementation makes a new `Response` for each page, since a body can be read only once.
  service.mockImplementation(page);
  const read = (isLast?: (backup: { id: string }) => boolean) => listBackups(ORIGIN, 't', 's', 'y', isLast);
  // b250 lies on the second page, b200 to b399, so two whole pages come back.
  expect(await read(({ id }) => id === 'b250')).toHaveLength(400);
  // Each page names a next one, so reading ends at the cap, after 25 pages of 200.
  expect(await read()).toHaveLength(5_000);
  service.mockReturnValue(json(200, { items: [{ id: 'b1' }], next_cursor: '' }));
  expect(await read()).toHaveLength(1);
});

test('the remembered account counts only when it is whole', () => {
  const account = { token: 't', userId: 'u', email: 'a@b.in' };
  saveControlAccount(account);
  expect(loadControlAccount()).toEqual(account);
  localStorage.setItem('zarvo.account', JSON.stringify({ token: 't', userId: 'u' }));
  expect(loadControlAccount()).toBeNull();
  saveControlAccount(null);
  expect(localStorage.length).toBe(0);
});

// The signs in `n` give both `+` and `/` in base64, so the first row is read only if both
// replacements are undone. The others lack a numeric `exp` or a body, and give 0.
test.each([
  [
    `x.${btoa('{"exp":1760000000,"n":"??>>"}').replaceAll('+', '-').replaceAll('/', '_')}.y`,
    1_760_000_000_000,
  ],
  [`x.${btoa('{"exp":"soon"}')}.y`, 0],
  ['no token', 0],
])('a token tells its end', (token, expiry) => {
  expect(tokenExpiry(token)).toBe(expiry);
});
