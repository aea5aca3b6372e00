import { once } from 'node:events';
import { Agent, type IncomingMessage, type OutgoingHttpHeaders, request } from 'node:http';
import { createConnection } from 'node:net';
import { text } from 'node:stream/consumers';
import { expect, onTestFinished, test, vi } from 'vitest';
import { BodyRoom } from './body-room';
import { bytesAnswer, type HttpRequest } from './http-message';
import { startHttpServer } from './http-server';
import { Refusal } from './refusal';

const MAX_BYTES = 1000;

/** Sends the headers and then the pieces, without ever ending: an answer comes before the whole body, or not at all. */
async function sendUnfinished(headers: OutgoingHttpHeaders, ...pieces: string[]) {
  const server = await startHttpServer({
    host: '127.0.0.1',
    port: 0,
    origins: [],
    bodyPatienceMs: 50,
    admit: incoming => {
      if (incoming.headers.authorization !== 'friend') throw new Refusal(401, 'Who are you?');
      return { maxBodyBytes: MAX_BYTES, answer: async () => bytesAnswer(incoming.body) };
    },
    failed: () => undefined,
  });
  onTestFinished(() => server.close());
  return new Promise<[status: number | undefined, sentence: string]>((resolve, reject) => {
    const outgoing = request({ port: server.port, method: 'POST', headers });
    outgoing.on('response', async answer =>
      resolve([answer.statusCode, JSON.parse(await text(answer)).message]),
    );
    outgoing.on('error', reject);
    outgoing.flushHeaders();
    for (const piece of pieces) outgoing.write(piece);
  });
}

test('an answer that cannot be sent is a refusal for its caller alone', async () => {
  const failed = vi.fn();
  const options = {
    host: '127.0.0.1',
    port: 0,
    origins: [],
    admit: ({ url }: HttpRequest) => ({
      maxBodyBytes: 0,
      answer: async () => bytesAnswer(new Uint8Array(), url === '/bad' ? 'a\r\nb: ₹' : 'text/plain'),
    }),
    failed,
  };
  const server = await startHttpServer(options);
  onTestFinished(() => server.close());
  const status = async (path: string) => (await fetch(`http://127.0.0.1:${server.port}${path}`)).status;
  expect([await status('/bad'), await status('/good')]).toEqual([500, 200]);
  expect(failed).toHaveBeenCalledExactlyOnceWith(expect.any(Error), { method: 'GET', url: '/bad' });
  await expect(startHttpServer({ ...options, port: server.port })).rejects.toThrow(
    `Another program uses port ${server.port} of 127.0.0.1 already.`,
  );
});

test('a stranger, and whoever has too much to send, is told before the body comes', async () => {
  expect(await sendUnfinished({ 'content-length': MAX_BYTES })).toEqual([401, 'Who are you?']);
  expect(await sendUnfinished({ authorization: 'friend', 'content-length': MAX_BYTES + 1 })).toEqual([
    413,
    'This is too much for one request.',
  ]);
});

test('a body of untold length is read up to the limit, and one that never ends only for a while', async () => {
  const [status] = await sendUnfinished({ authorization: 'friend' }, 'x'.repeat(MAX_BYTES + 1));
  expect(status).toBe(413);
  await expect(sendUnfinished({ authorization: 'friend', 'content-length': 10 }, 'x')).rejects.toThrow();
});

/** Begins requests on a server that holds little, each on the account of its sender. */
async function openSmallServer({ mostHeldBytes = 5_000_000, answerBytes = 0 } = {}) {
  const server = await startHttpServer({
    host: '127.0.0.1',
    port: 0,
    origins: [],
    room: new BodyRoom(mostHeldBytes),
    admit: ({ headers, url }) => ({
      maxBodyBytes: 4_000_000,
      holder: headers.authorization ?? null,
      answer: async ({ hungUp }) => {
        if (url === '/waiting') await once(hungUp, 'abort');
        return bytesAnswer(new Uint8Array(answerBytes));
      },
    }),
    failed: () => undefined,
  });
  onTestFinished(() => server.close());
  /** Sends what makes no whole request, or too many, and settles once the line has ended. */
  const connect = (text: string) =>
    new Promise(resolve => {
      const line = createConnection(server.port, '127.0.0.1', () => line.write(text));
      onTestFinished(() => void line.destroy());
      line.on('error', () => undefined);
      line.on('close', resolve);
    });
  const send = (authorization: string, bytes: number, agent?: Agent) => {
    const outgoing = request({
      ...{ port: server.port, method: 'POST', headers: { authorization } },
      ...(agent && { agent }),
    });
    const answer = new Promise<IncomingMessage>((resolve, reject) => {
      outgoing.on('response', resolve);
      outgoing.on('error', reject);
    });
    outgoing.write('x'.repeat(bytes));
    const outcome = answer.then(({ statusCode, headers }) => [statusCode, headers['x-zarvo-save']]);
    return { answer, outcome, end: () => outgoing.end() };
  };
  return { send, connect };
}

test('whoever sends most at once is refused, and not the one that comes last', async () => {
  const { send } = await openSmallServer();
  const refused = [503, 'not-saved'];
  const both = [send('stranger', 2_000_000), send('stranger', 2_000_000)];
  expect(await Promise.race(both.map(({ outcome }) => outcome))).toEqual(refused);
  const shop = send('shop', 1_200_000);
  expect(await Promise.all(both.map(({ outcome }) => outcome))).toEqual([refused, refused]);
  shop.end();
  expect(await shop.outcome).toEqual([200, undefined]);
});

test('long heads count as well, also while they come', async () => {
  const { send, connect } = await openSmallServer();
  const stranger = 'x'.repeat(900_000);
  const both = [send(stranger, 1), send(stranger, 1)];
  expect(await Promise.race(both.map(({ outcome }) => outcome))).toEqual([503, 'not-saved']);
  await Promise.race([1, 2, 3].map(() => connect(`GET /${stranger}`)));
}, 20_000);

test('whoever asks again before he has his answer is cut off', async () => {
  const { connect } = await openSmallServer();
  await connect('GET /waiting HTTP/1.1\r\nHost: shop\r\n\r\n'.repeat(2));
}, 20_000);

test('after a refused body, the next request on its line is answered', async () => {
  const { send } = await openSmallServer();
  const line = new Agent({ keepAlive: true, maxSockets: 1 });
  onTestFinished(() => line.destroy());
  const refused = send('shop', 3_900_000, line);
  refused.end();
  expect(await refused.outcome).toEqual([503, 'not-saved']);
  (await refused.answer).resume();
  const next = send('shop', 10, line);
  next.end();
  expect(await next.outcome).toEqual([200, undefined]);
});

test('answers that nobody reads make room for others', async () => {
  const { send } = await openSmallServer({ mostHeldBytes: 70_000_000, answerBytes: 32_000_000 });
  const unread = async () => {
    const { answer, end } = send('stranger', 1);
    end();
    return answer;
  };
  const first = await unread();
  const second = await unread();
  const cut = once(first, 'error');
  first.resume();
  expect(await cut).toMatchObject([{ code: 'ECONNRESET' }]);
  expect(await text(second)).toHaveLength(32_000_000);
});
