/*
 * Sends three writes a second apart through a Writer and then reads the log back with
 * pageOfRequests, one entry to a page. The test moves the clock by hand, so that the received
 * times and the edge of the day are exact. Ids follow the order of the writes, and the later
 * checks use them as page cursors.
 */
import { expect, test } from 'vitest';
import { httpRequest } from '../../testing/http-request';
import { openNewYear } from '../../testing/test-engine';
import { AREAS } from '../areas';
import { Writer } from '../process/writer';
import { pageOfRequests } from './list-requests';

test('tells who changed what, newest first and page by page', async () => {
  const database = openNewYear();
  const clock = { now: Date.parse('2026-05-01T18:29:59.000Z') };
  const routes = AREAS.flatMap(area => area.writes ?? []);
  const writer = new Writer({ database, routes, now: () => new Date(clock.now) });
  const encode = (actor: object) => Buffer.from(JSON.stringify(actor)).toString('base64');
  const save = async (label: string, headers: Record<string, string>) => {
    const body = { kind: 'narration', label };
    // The second save is refused. Catching here lets the test go on, since the log must hold
    // refused requests too.
    await writer
      .write(httpRequest('POST', '/api/zarvo/reference-options', body, headers))
      .catch(() => undefined);
    clock.now += 1000;
  };
  await save('by cash', { 'x-zarvo-actor': encode({ email: 'asha@shop.example', device: 'Counter' }) });
  await save('', {
    'x-zarvo-relay-job': 'job',
    'x-zarvo-actor': encode({ name: 'రవి', device: 'Phone', ip: '10.0.0.7' }),
  });
  await save('by cheque', { 'x-zarvo-actor': 'not base64 of anything' });

  // The day opens one second after the first write at 18:29:59Z, so only the writes of 18:30:00Z
  // and 18:30:01Z fall in it: the total is 2 although a page holds 1.
  const day = { from: '2026-05-01T18:30:00.000Z', to: '2026-05-02T18:30:00.000Z', per_page: 1 };
  const first = pageOfRequests(database, day);
  expect(first).toMatchObject({
    total: 2,
    items: [
      { id: '3', received: '2026-05-01 18:30:01Z', outcome: 'done', changes: [{ op: 'created', count: 1 }] },
    ],
  });
  // The cursor moves the page but not the total, which stays 2.
  const second = pageOfRequests(database, { ...day, before: 3 });
  expect(second).toMatchObject({
    total: 2,
    items: [
      {
        outcome: 'refused',
        status: 400,
        user_name: 'రవి',
        device_label: 'Phone',
        via: 'relay',
        ip: '10.0.0.7',
      },
    ],
  });
  const earlier = pageOfRequests(database, { ...day, from: '2026-05-01T00:00:00.000Z', before: 2 });
  expect(earlier.items).toMatchObject([
    {
      route: 'POST /api/zarvo/reference-options',
      action: 'createReferenceOption',
      user_email: 'asha@shop.example',
      via: 'local',
      changes: [{ table: 'reference_options' }],
    },
  ]);
});
