import { type OutgoingHttpHeaders, request } from 'node:http';
import { text } from 'node:stream/consumers';
import { expect, onTestFinished, test, vi } from 'vitest';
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

test('long bodies that are all coming at once have one limit, which no short one meets', async () => {
  const server = await startHttpServer({
    host: '127.0.0.1',
    port: 0,
    origins: [],
    mostComingBytes: 3_000_000,
    admit: ({ body }) => ({ maxBodyBytes: 4_000_000, answer: async () => bytesAnswer(body) }),
    failed: () => undefined,
  });
  onTestFinished(() => server.close());
  const send = (bytes: number) => {
    const outgoing = request({ port: server.port, method: 'POST' });
    const answer = new Promise<number | undefined>((resolve, reject) => {
      outgoing.on('response', ({ statusCode }) => resolve(statusCode));
      outgoing.on('error', reject);
    });
    outgoing.write('x'.repeat(bytes));
    return { answer, end: () => outgoing.end() };
  };
  const both = [send(2_000_000), send(2_000_000)];
  expect(await Promise.race(both.map(({ answer }) => answer))).toBe(503);
  const short = send(1000);
  short.end();
  expect(await short.answer).toBe(200);
  for (const { end } of both) end();
  expect((await Promise.all(both.map(({ answer }) => answer))).toSorted()).toEqual([200, 503]);
});
