/*
 * Puts jobs through replay against a real HTTP server on the loopback address that takes the
 * engine's place, so headers, bodies and time limits cross an actual connection. Each test hands
 * engineThat a listener and replays a copy of JOB with the fields that matter to it changed.
 */
import { once } from 'node:events';
import { createServer, type RequestListener } from 'node:http';
import type { AddressInfo } from 'node:net';
import type { RelayJob } from '@zarvo/native-contract/relay-job';
import { expect, onTestFinished, test } from 'vitest';
import { replay } from './replay';

const JOB: RelayJob = { id: 'job', epoch: 1, ledger_id: 'year', method: 'GET', path: '/api/zarvo/notes' };

async function engineThat(answers: RequestListener) {
  const server = createServer(answers).listen(0, '127.0.0.1');
  onTestFinished(() => {
    server.close();
    // close() only stops new connections. A listener that never answers leaves its connection
    // open, and this ends it.
    server.closeAllConnections();
  });
  // Port 0 lets the system choose a free port, so the address can be read only once the server
  // listens.
  await once(server, 'listening');
  return { baseUrl: `http://127.0.0.1:${(server.address() as AddressInfo).port}`, secret: 'secret' };
}

test('the engine learns whose request it is, and nothing else of the sender', async () => {
  const engine = await engineThat(async (request, response) => {
    // All x- headers are echoed, so one that replay sent beyond the four expected below would fail
    // the comparison.
    const headers = Object.entries(request.headers).filter(([name]) => name.startsWith('x-'));
    const body = Buffer.concat(await request.toArray()).toString();
    // The 409 has to come back as a result, not as an error. The body isn't really compressed:
    // replay passes the encoding on as a label and leaves the bytes alone.
    response.writeHead(409, { 'x-zarvo-repeat-of': '7', 'x-zarvo-relay-encoding': 'gzip' });
    response.end(JSON.stringify({ headers: Object.fromEntries(headers), body }));
  });
  // Node refuses such letters in a header value, which is why the actor is expected as Base64 of
  // its JSON.
  const actor = { name: 'రవి' };
  const request_id = 'request-1';
  const body = Buffer.from('{"a":1}').toString('base64');
  const job = { ...JOB, method: 'POST', accept_encoding: 'gzip', request_id, actor, body };
  const { body: answer, ...result } = await replay(engine, job);
  expect(result).toEqual({
    status: 409,
    content_type: 'application/json',
    content_encoding: 'gzip',
    repeat_of: '7',
  });
  expect(JSON.parse(Buffer.from(answer, 'base64').toString())).toEqual({
    body: '{"a":1}',
    headers: {
      'x-zarvo-relay-job': 'job',
      'x-zarvo-request-id': 'request-1',
      'x-zarvo-runtime-secret': 'secret',
      'x-zarvo-actor': Buffer.from(JSON.stringify(actor)).toString('base64'),
    },
  });
});

test('what the sender has already is told by its tag alone', async () => {
  const engine = await engineThat(({ headers }, response) => {
    const etag = headers['if-none-match'] ?? '"new"';
    response.writeHead(headers['if-none-match'] ? 304 : 200, { etag }).end();
  });
  expect(await replay(engine, { ...JOB, known_answer: '"old"' })).toMatchObject({
    status: 304,
    answer_tag: '"old"',
    body: '',
  });
  // Without quotes this is no valid entity tag. The 200 shows that it never reached the engine as
  // If-None-Match.
  expect(await replay(engine, { ...JOB, known_answer: 'no tag' })).toMatchObject({
    status: 200,
    answer_tag: '"new"',
  });
});

// One byte over 8 MB is told as 9 MB, since the size is rounded up. The last two cases are refused
// before anything is sent, so their listeners are never called.
test.each<[what: string, answers: RequestListener, sentence: string, more?: Partial<RelayJob>]>([
  ['takes too long', () => undefined, 'it took longer than 0.1 s; choose a shorter period', { wait_ms: 100 }],
  ['redirects', (_, response) => response.writeHead(302, { location: '/' }).end(), 'redirected'],
  [
    'says too much',
    (_, response) => response.end(Buffer.alloc(8 * 1024 * 1024 + 1)),
    'its answer (9 MB) is too large to send to another device',
  ],
  ['is steered', () => undefined, 'Invalid forwarded request', { path: '/api/zarvo/runtime/shutdown' }],
  ['would take it for its own', () => undefined, 'Invalid forwarded request', { id: '../x' }],
])('an engine that %s has a sentence', async (_what, answers, sentence, more) => {
  await expect(replay(await engineThat(answers), { ...JOB, ...more })).rejects.toThrow(sentence);
});
