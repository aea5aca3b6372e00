import { once } from 'node:events';
import { connect } from 'node:net';
import fc from 'fast-check';
import { expect, onTestFinished, test, vi } from 'vitest';
import { call, type Headers } from '../testing/client';
import { NEW_COMPANY, openShop, registerDevice, type Shop, signIn, signUp } from '../testing/shop';
import { controlRoutes } from './routes';

/** How many odd requests the tests try; `ZARVO_ROUNDS=20000` finds rarer faults. */
const ROUNDS = Number(process.env.ZARVO_ROUNDS ?? 50);

const RELAY_WAITS = {
  pollMs: 100,
  deliveryMs: 100,
  answerMs: 50,
  engineMs: 50,
  photosMs: 50,
  changesMs: 20,
};
/** An answer counts as missing after this time: one that is never sent leaves its caller waiting. */
const PATIENCE_MS = 10_000;
const OURS = 'what only our shop may read';

interface RawRequest {
  method: string;
  path: string;
  headers: Headers;
  body: string | Uint8Array;
}

/** Sends what no client of Node.js would let pass, and answers all that comes back. */
async function sendRaw(origin: string, { method, path, headers, body }: RawRequest): Promise<string> {
  const { hostname, port } = new URL(origin);
  const socket = connect(Number(port), hostname);
  const chunks: Buffer[] = [];
  socket.on('data', chunk => chunks.push(chunk));
  socket.on('error', () => undefined);
  const bytes = Buffer.from(body);
  const lines = Object.entries({
    host: hostname,
    'content-length': bytes.length,
    connection: 'close',
    ...headers,
  });
  const head = [`${method} ${path} HTTP/1.1`, ...lines.map(([name, value]) => `${name}: ${value}`), '', ''];
  socket.write(Buffer.concat([Buffer.from(head.join('\r\n')), bytes]));
  let isLate = false;
  socket.setTimeout(PATIENCE_MS, () => {
    isLate = true;
    socket.destroy();
  });
  await once(socket, 'close');
  expect(isLate, `${method} ${path} got no answer`).toBe(false);
  return Buffer.concat(chunks).toString();
}

async function openMainDevice(shop: Pick<Shop, 'store' | 'storeUrl' | 'ledger' | 'owner'>, label: string) {
  const counter = await registerDevice(shop, shop.owner, label);
  const { json } = await call('GET', `${shop.storeUrl}/authority`, shop.owner);
  const body = { device_id: counter.id, ack_backups: { [shop.ledger]: json.last_verified_backup_id } };
  expect((await call('POST', `${shop.storeUrl}/primary/activate`, counter.headers, body)).status).toBe(200);
  return { ...shop, counter, backup: String(json.last_verified_backup_id) };
}

const anyText = fc.oneof(
  fc.constantFrom(
    '',
    'a\r\nb: c',
    '₹',
    '\0',
    '"',
    'text/html; charset=utf-8',
    'application/json',
    '"tag"',
    '1 bills',
  ),
  fc.string({ maxLength: 30 }),
  fc.string({ unit: 'binary', maxLength: 5 }),
);
const HEADERS = [
  'content-type',
  'accept-encoding',
  'if-none-match',
  'x-zarvo-request-id',
  'x-forwarded-for',
  'x-zarvo-admin-unlock',
  'idempotency-key',
];
/** These headers are rare in the tests, since hardly any request with them gets further than Node.js's own server. */
const ROUGH_HEADERS = ['origin', 'expect', 'transfer-encoding'];
const headersOf = (names: string[]) => fc.dictionary(fc.constantFrom(...names), anyText, { maxKeys: 2 });
/** Only one part of a result is odd at a time: so it gets furthest. */
const anyResult = fc
  .record({
    usual: fc.record({
      status: fc.constantFrom(200, 204, 304, 599),
      content_type: fc.constantFrom('application/json', 'text/html; charset="utf-8"'),
      body: fc.constant(Buffer.from(OURS).toString('base64')),
      content_encoding: fc.constantFrom(undefined, 'gzip'),
    }),
    field: fc.constantFrom('status', 'content_type', 'body', 'repeat_of', 'answer_tag', 'read_from'),
    odd: anyText,
  })
  .map(({ usual, field, odd }) => ({ ...usual, [field]: odd }));

test('whatever a main device, a second computer and a stranger send at once, the service goes on and tells nobody else’s', {
  timeout: 60_000 + ROUNDS * 500,
}, async () => {
  const said = vi.spyOn(console, 'error').mockImplementation(() => undefined);
  onTestFinished(() => said.mockRestore());
  const opened = await openShop({ relayWaits: RELAY_WAITS });
  const { origin } = opened;
  const ours = await openMainDevice(opened, OURS);
  const second = await signIn(origin);
  const theirs = await openMainDevice(
    await signUp(origin, {
      email: 'ravi@other.example',
      store: { ...NEW_COMPANY.store, trade_name: 'Ravi' },
    }),
    'Theirs',
  );
  const { authorization: _, ...theirDevice } = theirs.counter.headers;
  const callers: Headers[] = [
    {},
    theirs.owner,
    theirs.counter.headers,
    theirDevice,
    { ...theirs.owner, 'x-zarvo-device-id': ours.counter.id },
    { ...theirDevice, 'x-zarvo-device-id': ours.counter.id },
  ];
  const names: Record<string, (shop: typeof ours) => string> = {
    store: ({ store }) => store,
    ledger: ({ ledger }) => ledger,
    device: ({ counter }) => counter.id,
    backup: ({ backup }) => backup,
  };
  const anyRequest = fc.record({
    address: fc.constantFrom(...controlRoutes.map(({ endpoint: { method, path } }) => ({ method, path }))),
    caller: fc.constantFrom(...callers),
    isOurs: fc.infiniteStream(fc.boolean()),
    query: fc.constantFrom('', '?epoch=1', `?ledger_id=${ours.ledger}`, '?since=0', '?epoch=1&got=%00'),
    headers: headersOf([...HEADERS, ...ROUGH_HEADERS]),
    body: fc.oneof(
      fc.json(),
      fc.uint8Array(),
      anyResult.map(result => JSON.stringify(result)),
    ),
  });

  let got = '';
  await fc.assert(
    fc.asyncProperty(anyRequest, headersOf(HEADERS), anyResult, async (request, headers, result) => {
      const { address, caller, isOurs, query, body } = request;
      const path = address.path.replace(/[:*](\w+)/g, (__, name: string) => {
        const of = names[name];
        return of ? of(isOurs.next().value ? ours : theirs) : 'api/zarvo/places';
      });
      const stranger = sendRaw(origin, {
        method: address.method,
        path: path + query,
        headers: { ...request.headers, ...caller },
        body,
      });
      const live = {
        method: 'GET',
        path: `/api/control/stores/${ours.store}/live/${ours.ledger}/api/zarvo/places`,
      };
      const answer = sendRaw(origin, { ...live, headers: { ...headers, ...second }, body: '' });
      const relay = `${ours.storeUrl}/relay/${ours.ledger}`;
      const { json: job } = await call('GET', `${relay}?epoch=1&got=${got}`, ours.counter.headers);
      got = job?.id ?? '';
      if (job) await call('POST', `${relay}/${job.id}?epoch=1`, ours.counter.headers, result);
      await answer;
      expect(await stranger).not.toContain(OURS);
      expect((await call('GET', `${ours.storeUrl}/authority`, second)).json.primary_label).toBe(OURS);
      expect(said.mock.calls).toEqual([]);
    }),
    // The first failure ends the test: the search for a smaller one would take as long again for each try.
    { numRuns: ROUNDS, endOnFailure: true },
  );
});

test.each(['0,', '[', '{"":'])('many small values are refused before they are read: %s', async value => {
  const shop = await openShop();
  const { headers } = await registerDevice(shop, shop.owner, 'Counter');
  const answerUrl = `${shop.storeUrl}/relay/${shop.ledger}/job?epoch=1`;
  const { status } = await call('POST', answerUrl, headers, Buffer.from(`[${value.repeat(100_000)}`));
  expect(status).toBe(413);
});

test('a stranger who leaves long requests standing, for whichever of his companies, keeps out nobody’s backup', async () => {
  const shop = await openShop({ mostHeldBytes: 8_000_000 });
  const counter = await registerDevice(shop, shop.owner, 'Counter');
  const theirs = { email: 'ravi@other.example' };
  const companies = [await signUp(shop.origin, theirs), await signUp(shop.origin, theirs, 'second-sign-up')];
  const { port, hostname } = new URL(shop.origin);
  const standing = companies.map(async ({ store, ledger, storeUrl, owner }) => {
    const { headers } = await registerDevice({ storeUrl, ledger }, owner, 'Theirs');
    const socket = connect(Number(port), hostname);
    onTestFinished(() => void socket.destroy());
    const lines = Object.entries({ host: hostname, 'content-length': 4_000_000, ...headers });
    const path = `/api/control/stores/${store}/ledgers/${ledger}/pages/missing`;
    const head = [`POST ${path} HTTP/1.1`, ...lines.map(([name, value]) => `${name}: ${value}`), '', ''];
    socket.write(Buffer.concat([Buffer.from(head.join('\r\n')), Buffer.alloc(2_500_000)]));
    return String((await once(socket, 'data'))[0]).slice(9, 12);
  });
  expect(await Promise.race(standing)).toBe('503');
  const pages = `${shop.storeUrl}/ledgers/${shop.ledger}/pages`;
  expect((await call('PUT', pages, counter.headers, Buffer.alloc(2 * 1024 * 1024))).status).toBe(204);
});
