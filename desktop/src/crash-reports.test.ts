/*
 * Runs the crash reports against a small HTTP server on this computer and looks at what arrives.
 * The cases that must stay silent go first, because `startCrashReports` keeps its sender in the
 * module and nothing clears it; after the accepted start, later reports would be sent whatever
 * service was named.
 */
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { json } from 'node:stream/consumers';
import { expect, onTestFinished, test } from 'vitest';
import { reportCrash, startCrashReports } from './crash-reports';

const OWN_SERVICE = 'https://control.zarvo.example';

/** The product's receiver, with what it was told. */
async function openReceiver() {
  const told: unknown[] = [];
  const server = createServer(async (request, response) => {
    told.push(await json(request));
    response.end();
  });
  // Port 0 lets the system choose a free one, which is read back below.
  await new Promise<void>(resolve => server.listen(0, '127.0.0.1', resolve));
  onTestFinished(() => void server.close());
  const { port } = server.address() as AddressInfo;
  return { told, build: { receiver: `http://127.0.0.1:${port}`, version: '1.2.3', commit: 'abc' } };
}

test('a failure is told where it happened, only to the maker of the service, and without a word of the books', async () => {
  // An accepted start adds a listener that ends the process, so those added by this test are taken
  // off again.
  const before = process.listeners('uncaughtException');
  onTestFinished(() => {
    for (const listener of process.listeners('uncaughtException')) {
      if (!before.includes(listener)) process.off('uncaughtException', listener);
    }
  });
  const { told, build } = await openReceiver();
  // The message has a second line shaped like a stack frame. Were it not cut from the stack, its
  // path would be read as a place in the code.
  const failure = Object.assign(
    new Error('Ravi owes 4,500.00\n    at Lakshmi Traders (/home/asha/books.db:1:2)'),
    { code: 'ENOENT' },
  );
  for (const service of [null, 'http://127.0.0.1:8090', 'https://books.shop.example']) {
    startCrashReports(service, build);
    await reportCrash(failure);
  }
  startCrashReports(OWN_SERVICE, { ...build, receiver: '' });
  await reportCrash(failure);
  // Nothing was sent, and no listener was added.
  expect([told, process.listeners('uncaughtException')]).toEqual([[], before]);

  startCrashReports(OWN_SERVICE, build);
  await reportCrash(failure);
  expect(told).toMatchObject([
    [
      {
        event: '$exception',
        user: null,
        properties: {
          environment: 'prod',
          product: 'desktop',
          app_version: '1.2.3',
          name: 'Error',
          code: 'ENOENT',
        },
      },
    ],
  ]);
  const text = JSON.stringify(told);
  expect(text).toMatch(/crash-reports\.test\.ts:\d+:\d+/);
  // JSON doubles a backslash, so one or two separators are matched before the folder's name.
  expect(text).not.toMatch(/Ravi|4,500|Lakshmi|asha|books\.db|[\\/]{1,2}desktop/);
});
