import { createServer, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { expect, onTestFinished, test } from 'vitest';
import { requestBytes, requestJson } from './http-client';

async function service(answer: (outgoing: ServerResponse, body: string) => void): Promise<string> {
  const server = createServer(async (incoming, outgoing) => {
    const chunks: Buffer[] = [];
    for await (const chunk of incoming) chunks.push(chunk);
    answer(outgoing, Buffer.concat(chunks).toString());
  });
  await new Promise<void>(resolve => server.listen(0, '127.0.0.1', resolve));
  onTestFinished(() => {
    server.close();
    server.closeAllConnections();
  });
  return `http://127.0.0.1:${(server.address() as AddressInfo).port}/`;
}

test('sends and reads JSON and bytes', async () => {
  const url = await service((outgoing, body) => outgoing.end(body));
  const request = { method: 'POST', timeoutMs: 5000 };
  expect(await requestJson(url, { ...request, body: { name: 'Śrī' } })).toEqual({ name: 'Śrī' });
  expect(await requestJson(url, request)).toBeNull();
  expect([...(await requestBytes(url, { ...request, body: Uint8Array.of(1, 2) }))]).toEqual([1, 2]);
});

test.each<[name: string, answer: (outgoing: ServerResponse) => void, failure: object]>([
  [
    'a refusal',
    outgoing => outgoing.writeHead(409).end('{"message":"Already there.","code":"taken"}'),
    { status: 409, message: 'Already there.', reason: 'taken' },
  ],
  [
    'a refusal without words',
    outgoing => outgoing.writeHead(502).end('<html>'),
    { status: 502, passing: true },
  ],
  [
    'a redirect',
    outgoing => outgoing.writeHead(302, { location: '/elsewhere' }).end(),
    { status: 0, passing: true },
  ],
  [
    'an answer cut off in its middle',
    outgoing => outgoing.writeHead(200, { 'content-length': 9 }).write('{"a"', () => outgoing.destroy()),
    { status: 0, passing: true },
  ],
])('%s is a failure', async (_, answer, failure) => {
  const url = await service(answer);
  await expect(requestJson(url, { timeoutMs: 60_000 })).rejects.toMatchObject(failure);
  await expect(requestBytes(url, { timeoutMs: 60_000 })).rejects.toMatchObject(failure);
});

test('a failure tells whether the other side may know of the request', async () => {
  const lost = await service((outgoing, body) => (body ? outgoing.destroy() : outgoing.end('{}')));
  const ask = (url: string, body?: object) => requestJson(url, { method: 'POST', body, timeoutMs: 60_000 });
  await expect(ask(lost, {})).rejects.toMatchObject({ status: 0, isSent: true });
  // The second request takes the connection of the first.
  await ask(lost);
  await expect(ask(lost, {})).rejects.toMatchObject({ status: 0, isSent: true });
  const nobody = createServer();
  await new Promise<void>(resolve => nobody.listen(0, '127.0.0.1', resolve));
  const { port } = nobody.address() as AddressInfo;
  await new Promise(resolve => nobody.close(resolve));
  for (const scheme of ['http', 'https']) {
    await expect(ask(`${scheme}://127.0.0.1:${port}/`, {})).rejects.toMatchObject({ isSent: false });
  }
});

test.each<[name: string, answer: (outgoing: ServerResponse) => void]>([
  ['an answer that stops', outgoing => outgoing.writeHead(200).write('{')],
  ['no answer', () => undefined],
])('%s is given up', async (_, answer) => {
  const url = await service(answer);
  const failure = { status: 0, passing: true };
  await expect(requestJson(url, { timeoutMs: 200 })).rejects.toMatchObject(failure);
  await expect(requestBytes(url, { timeoutMs: 200 })).rejects.toMatchObject(failure);
  await expect(requestJson(url, { timeoutMs: 60_000, quietMs: 200 })).rejects.toMatchObject(failure);
});
