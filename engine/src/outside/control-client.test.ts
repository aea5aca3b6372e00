/*
 * A local server that takes connections but never replies shows how both kinds of call on the
 * client end.
 */
import { once } from 'node:events';
import { type AddressInfo, createServer } from 'node:net';
import { expect, onTestFinished, test } from 'vitest';
import { ControlClient } from './control-client';

test('a line from which nothing comes back is given up soon, for the small question as for the pages', async () => {
  const silent = createServer(socket => socket.resume().on('error', () => undefined)).listen(0, '127.0.0.1');
  await once(silent, 'listening');
  onTestFinished(() => void silent.close());
  const { port } = silent.address() as AddressInfo;
  const access = { storeId: 'shop', ledgerId: 'year', deviceId: 'counter', deviceSecret: 'secret' };
  // With 60 s overall, only the 100 ms limits can end the calls this soon: `latestBackup` takes
  // `questionMs` as its whole timeout, `sendPages` gives up after `quietMs`.
  const client = new ControlClient(
    { ...access, controlUrl: `http://127.0.0.1:${port}` },
    { timeoutMs: 60_000, quietMs: 100, questionMs: 100 },
  );
  const refusal = "Zarvo's service on this computer doesn't answer.";
  await expect(client.latestBackup()).rejects.toThrow(refusal);
  await expect(client.sendPages(new Uint8Array(4096))).rejects.toThrow(refusal);
});
