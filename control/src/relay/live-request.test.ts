/*
 * Plays both ends of the relay over HTTP: a sender whose request goes to the live address, and the
 * main device that fetches it as a job and posts the result. A request stays open until its result
 * arrives or a wait runs out, so tests hold its promise, let `take` and `answer` do their part,
 * and only then await it. `openCounter` makes "Counter" the main device in epoch 1, which the
 * relay calls of `take` and `answer` name. For saves, the header `x-zarvo-save` tells the sender
 * what is known of their fate.
 */
import { gzipSync } from 'node:zlib';
import type { RelayJob } from '@zarvo/native-contract/relay-job';
import { expect, test } from 'vitest';
import { call, type Headers } from '../../testing/client';
import { openShop, registerDevice, signIn } from '../../testing/shop';
import type { RelayWaits } from './year-relay';

/** Waits that end soon, for requests that the main device doesn't fetch. */
const NO_PATIENCE = { deliveryMs: 50 };

/** A shop with its main device, "Counter", and another one, "Office". */
async function openCounter(relayWaits: Partial<RelayWaits> = {}) {
  // Tests shorten single waits here, so that a request nobody serves ends in milliseconds.
  const shop = await openShop({ relayWaits });
  const counter = await registerDevice(shop, shop.owner, 'Counter');
  const office = await registerDevice(shop, shop.owner, 'Office');
  const { json } = await call('GET', `${shop.storeUrl}/authority`, shop.owner);
  const ack_backups = { [shop.ledger]: json.last_verified_backup_id };
  await call('POST', `${shop.storeUrl}/primary/activate`, counter.headers, {
    device_id: counter.id,
    ack_backups,
  });
  const relayUrl = `${shop.storeUrl}/relay/${shop.ledger}`;
  // `got` carries the id of the job that was fetched before, and is empty at the first fetch.
  const take = async (got = ''): Promise<RelayJob> =>
    (await call('GET', `${relayUrl}?epoch=1&request_log=1&got=${got}`, counter.headers)).json;
  const answer = (job: RelayJob, result: object) =>
    call('POST', `${relayUrl}/${job.id}?epoch=1`, counter.headers, result);
  // The given headers come after the owner's and win, so a test can replace the sign-in by passing
  // `authorization`.
  const send = (path: string, headers: Headers = {}, method = 'GET', body?: object) =>
    call(method, `${shop.storeUrl}/live/${shop.ledger}${path}`, { ...shop.owner, ...headers }, body);
  return { shop, counter, office, relayUrl, take, answer, send };
}

test('carries a request as it is, names its sender, and brings the answer back', async () => {
  const { take, answer, send, office, shop } = await openCounter();
  // Not awaited yet: the response comes only after the answer further down, and waiting here would
  // block the test.
  const sent = send(
    '/api/zarvo/places?q=a%0Ab..',
    {
      'x-zarvo-device-id': office.id,
      'x-zarvo-request-id': 'request-1',
      'x-zarvo-admin-unlock': 'unlock',
      'x-zarvo-actor': 'c29tZWJvZHk=',
      'x-forwarded-for': '192.0.2.7',
      'content-type': 'application/json',
    },
    'POST',
    { place: 'గుంటూరు' },
  );
  // The id is new for each job and the body is encoded, so both are set apart and the rest can be
  // compared as a whole.
  const { id, body, ...job } = await take();
  // The path keeps its escaped line break, and its two dots arrive escaped. The actor is made from
  // the sign-in and the registered device; the `x-zarvo-actor` header that was sent has no part in
  // it.
  expect(job).toEqual({
    epoch: 1,
    ledger_id: shop.ledger,
    method: 'POST',
    path: '/api/zarvo/places?q=a%0Ab%2E%2E',
    content_type: 'application/json',
    accept_encoding: 'gzip',
    request_id: 'request-1',
    wait_ms: 60_000,
    actor: {
      name: 'Asha',
      email: 'asha@shop.example',
      device: 'Office',
      device_id: office.id,
      ip: '192.0.2.7',
      admin_unlock: 'unlock',
    },
  });
  // The body travels as base64 of its bytes, so text beyond ASCII must come out unchanged.
  expect(JSON.parse(Buffer.from(body ?? '', 'base64').toString())).toEqual({ place: 'గుంటూరు' });

  const result = {
    status: 201,
    content_type: 'application/json',
    content_encoding: 'gzip',
    body: gzipSync('{"data":"new"}').toString('base64'),
  };
  expect((await answer({ id, ...job }, result)).status).toBe(204);
  expect(await sent).toMatchObject({ status: 201, json: { data: 'new' } });
  // The result can still be asked for under the request's own id after it was delivered, for a
  // sender whom it didn't reach.
  const state = await call('GET', `${shop.storeUrl}/live-requests/${shop.ledger}/request-1`, shop.owner);
  expect(state.json).toMatchObject({ state: 'done', status: 201 });
  // An id that nobody has used is no error: the status is 200, and the state says that nothing is
  // known.
  const unknown = await call('GET', `${shop.storeUrl}/live-requests/${shop.ledger}/other`, shop.owner);
  expect([unknown.status, unknown.json]).toEqual([200, { state: 'unknown' }]);
});

test('an answer that the sender has already comes as its tag', async () => {
  const { take, answer, send } = await openCounter();
  const sent = send('/api/zarvo/items', { 'if-none-match': '"old"' });
  const job = await take();
  // The sender's `if-none-match` reaches the main device as `known_answer`, which lets it reply
  // with 304 and no body.
  expect(job.known_answer).toBe('"old"');
  await answer(job, { status: 304, content_type: 'application/json', body: '', answer_tag: '"old"' });
  const { status, headers, bytes } = await sent;
  expect([status, headers.get('etag'), bytes.byteLength]).toEqual([304, '"old"', 0]);
});

test('a save without an id of its own gets one', async () => {
  const { take, answer, send } = await openCounter();
  const sent = send('/api/zarvo/places', {}, 'POST', {});
  const job = await take();
  // The job's id stands in, so that the save's answer can be kept under an id, too.
  expect(job.request_id).toBe(job.id);
  await answer(job, { status: 204, content_type: '', body: '' });
  expect((await sent).status).toBe(204);
});

type Counter = Awaited<ReturnType<typeof openCounter>>;
const PLACES = '/api/zarvo/places';

/**
 * Moves the shop's clock 61 seconds on, with no sign of life from the main device in between.
 */
const endLease = ({ shop }: Counter) => {
  shop.clock.now += 61_000;
};
/**
 * The move to "Office" is started and not finished, so the save arrives in the middle of it.
 */
const startMove = async ({ shop, office }: Counter) => {
  await call('POST', `${shop.storeUrl}/handoff/start`, shop.owner, { target_device_id: office.id, epoch: 1 });
};

// A row gives the status and, where there is one, the code. The last path hides an "r" as `%72`:
// the refusal has to hold for the decoded path, "runtime", and comes without a code.
test.each<
  [
    why: string,
    refusal: [status: number, code?: string],
    before: (counter: Counter) => unknown,
    path?: string,
  ]
>([
  ['the lease is over', [503, 'PRIMARY_OFFLINE'], endLease],
  ['nobody fetches it', [503, 'PRIMARY_NOT_DELIVERED'], () => undefined],
  ['the books are moving', [403, 'EDITING_PAUSED'], startMove],
  ['it steers the engine', [403], () => undefined, '/api/zarvo/%72untime/shutdown'],
])('a save is refused when %s', async (_why, [status, code], before, path = PLACES) => {
  const counter = await openCounter(NO_PATIENCE);
  await before(counter);
  const { json, headers, ...refused } = await counter.send(path, {}, 'POST', {});
  expect([refused.status, json.code]).toEqual([status, code]);
  // The sender learns that nothing was booked, which a bare 503 would leave open.
  expect(headers.get('x-zarvo-save')).toBe('not-saved');
  expect(json.message).toMatch(/^[A-Z].*\.$/);
});

test('a save that the main device got is of unknown fate until its books have answered', async () => {
  const { send, take, answer } = await openCounter({ engineMs: 50, answerMs: 0 });
  const save = async (headers?: Headers) =>
    (await send(PLACES, headers, 'POST', {})).headers.get('x-zarvo-save');
  // Fetched but never answered: the books may have booked it or not, so neither outcome may be
  // claimed.
  const lost = save();
  const { id } = await take();
  expect(await lost).toBe('unknown');
  const refused = save();
  // A 400 is a decision of the books as well, so the fate is known and the header says 'answered'.
  await answer(await take(id), { status: 400, content_type: '', body: '' });
  expect(await refused).toBe('answered');
  // Refused for its sign-in before any job is made, so this one is surely not saved.
  expect(await save({ authorization: 'Bearer nobody' })).toBe('not-saved');
});

test('a removed device and a stranger are refused at every request', async () => {
  const { shop, office, send } = await openCounter(NO_PATIENCE);
  const ownSignIn = await signIn(shop.origin);
  const asOffice = { ...office.headers, ...ownSignIn };
  // One call that names the device ties this sign-in to "Office"; later it is refused even without
  // the device's header.
  await call('GET', `${shop.storeUrl}/authority`, asOffice);
  // This sign-in only ever edits through the main device.
  const editing = await signIn(shop.origin);
  // Nobody fetches this save and it fails after 50 ms, but the attempt alone ties the sign-in to
  // the device.
  await send(PLACES, { ...office.headers, ...editing });
  await call('POST', `${shop.storeUrl}/devices/${office.id}/remove`, shop.owner);
  const removed = { status: 403, json: { code: 'DEVICE_REMOVED' } };
  // The owner's own sign-in is good, yet naming the removed device is enough to be refused.
  expect(await send(PLACES, { 'x-zarvo-device-id': office.id })).toMatchObject(removed);
  expect(await send(PLACES, ownSignIn)).toMatchObject(removed);
  expect(await send(PLACES, editing)).toMatchObject(removed);
  expect((await send(PLACES, { authorization: 'Bearer nobody' })).status).toBe(401);
});

test('only the main device gets jobs', async () => {
  const { relayUrl, office, counter, shop } = await openCounter();
  // "Office" is registered but isn't the main device, and "Counter" names an epoch that hasn't
  // begun: both conflict, hence 409. The owner's sign-in without a device isn't accepted here at
  // all, hence 401.
  expect((await call('GET', `${relayUrl}?epoch=1&got=`, office.headers)).status).toBe(409);
  expect((await call('GET', `${relayUrl}?epoch=2&got=`, counter.headers)).status).toBe(409);
  expect((await call('GET', `${relayUrl}?epoch=1&got=`, shop.owner)).status).toBe(401);
});
