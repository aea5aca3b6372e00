/*
 * Runs the writer on real books with four small routes and checks what stays in them afterwards.
 * Each test opens its own books with `openWriter`, sends requests built by `save`, and compares
 * the answers with the rows of `places` and the outcomes in `request_log`. `save` uses the id
 * `request-1` unless told otherwise, so two saves in one test count as the same request, even
 * where their paths or names differ. The slow route stays open until a test calls `goOn`, which
 * lets requests overlap in a known order.
 */
import { endpoint } from '@zarvo/native-contract/endpoint';
import { values } from '@zarvo/service/database';
import { expect, test } from 'vitest';
import * as z from 'zod/mini';
import { httpRequest } from '../../testing/http-request';
import { openNewYear } from '../../testing/test-engine';
import { errandRoute, writeRoute } from '../writing/write-route';
import { Writer } from './writer';

const body = z.object({ name: z.string() });
const addPlace = endpoint('POST', '/api/zarvo/places', { body }).answers<{ data: string }>();
const addSlowly = endpoint('POST', '/api/zarvo/slow-places', { body }).answers<{ data: string }>();
const addLong = endpoint('POST', '/api/zarvo/long-places', { body }).answers<{ data: string }>();
const addTwice = endpoint('POST', '/api/zarvo/twice', { body }).answers();

/** Books with four made-up writes: a plain one, one that waits, one with a long answer and one that breaks down. */
function openWriter() {
  const database = openNewYear();
  // The promise below runs its function at once, so `goOn` is already the real `resolve` when it
  // is returned.
  let goOn = () => {};
  const waiting = new Promise<void>(resolve => {
    goOn = resolve;
  });
  const writer = new Writer({
    database,
    now: () => new Date('2026-05-01T10:00:00Z'),
    routes: [
      writeRoute('createPlace', addPlace, { asksPin: false }, ({ body, context: { change } }) => ({
        data: change.insert('places', body),
      })),
      errandRoute('createPlace', addSlowly, { asksPin: false }, async ({ body }) => {
        // The writer awaits this part before it opens the transaction, so a waiting errand holds
        // no lock and other requests can commit. Only the function returned below runs inside the
        // transaction.
        await waiting;
        return change => ({ data: change.insert('places', body) });
      }),
      writeRoute('createPlace', addLong, { asksPin: false }, ({ body, context: { change } }) => {
        change.insert('places', body);
        // 70,000 characters are more than the log keeps of an answer, so a repeat can't be given
        // this text again.
        return { data: 'x'.repeat(70_000) };
      }),
      writeRoute('createTwo', addTwice, { asksPin: false }, ({ body, context: { change } }) => {
        // The row goes in before the error is thrown, so that the rollback has something to undo.
        change.insert('places', { name: `${body.name} 1` });
        throw new Error(`no ${body.name}`);
      }),
    ],
  });
  const places = () => values(database, 'SELECT name FROM places ORDER BY id');
  const outcomes = () => values(database, 'SELECT outcome FROM request_log ORDER BY id');
  return { database, writer, goOn, places, outcomes };
}

/**
 * `name` is unknown rather than a string so that a test can send a value which the body's schema
 * refuses.
 */
const save = (path: string, name: unknown, id = 'request-1') =>
  httpRequest('POST', `/api/zarvo/${path}`, { name }, { 'x-zarvo-request-id': id });

const text = (answer: { body: Uint8Array }) => new TextDecoder().decode(answer.body);

test('a repeated save gets the first answer and changes nothing', async () => {
  const { writer, places, outcomes } = openWriter();
  const first = await writer.write(save('places', 'Guntur'));
  // The name differs on purpose: the id alone decides what a repeat is, so Tenali is never saved.
  const second = await writer.write(save('places', 'Tenali'));
  expect(text(second)).toBe(text(first));
  // The header names the log entry of the first request, which is 1 in a new log.
  expect(second.headers).toMatchObject({
    'x-zarvo-repeat-of': '1',
    'content-type': first.headers['content-type'],
  });
  expect(places()).toEqual(['Guntur']);
  expect(outcomes()).toEqual(['done', 'repeat']);
});

test('a repeat of a save with a long answer learns that it was done', async () => {
  const { writer, places } = openWriter();
  await writer.write(save('long-places', 'Guntur'));
  const again = await writer.write(save('long-places', 'Guntur'));
  // The log knows that the request was done but has no answer to give, so the repeat is told so
  // with a 409 instead of being carried out again.
  expect([again.status, JSON.parse(text(again)).code]).toEqual([409, 'REQUEST_ALREADY_DONE']);
  expect(places()).toEqual(['Guntur']);
});

test('a save that is still being made is waited for, while others go on', async () => {
  const { writer, goOn, places } = openWriter();
  const first = writer.write(save('slow-places', 'Guntur'));
  // Neither save is awaited here, because both end only after `goOn`. The second finds the id
  // among the running ones and waits for the first, then reads its answer from the log.
  const second = writer.write(save('slow-places', 'Guntur'));
  // This await would never end if the writer made one request wait for another with a different
  // id.
  await writer.write(save('places', 'Tenali', 'request-2'));
  goOn();
  expect(text(await second)).toBe(text(await first));
  expect((await second).headers['x-zarvo-repeat-of']).toBe('1');
  // The order shows that Tenali was committed while Guntur was still waiting.
  expect(places()).toEqual(['Tenali', 'Guntur']);
});

test('a save that fails leaves nothing behind but its log, and its id runs as new', async () => {
  const { writer, places, outcomes, database } = openWriter();
  await expect(writer.write(save('twice', 'Guntur'))).rejects.toThrow('no Guntur');
  // The three saves up to the one that succeeds share `request-1`. Only a request that was done is
  // repeated, so a failed or refused one leaves its id free.
  await expect(writer.write(save('places', 7))).rejects.toMatchObject({ status: 400 });
  expect(places()).toEqual([]);
  await writer.write(save('places', 'Guntur'));
  // A new id makes this a request of its own, which then meets the name that is already there.
  await expect(writer.write(save('places', 'Guntur', 'request-2'))).rejects.toMatchObject({
    status: 400,
    message: 'This name or number is taken. Type another.',
  });
  expect(places()).toEqual(['Guntur']);
  // An answer with a status below 500 is logged as refused, and the plain error of the `twice`
  // route as failed.
  expect(outcomes()).toEqual(['failed', 'refused', 'done', 'refused']);
  const [created] = values(database, "SELECT changes FROM request_log WHERE outcome = 'done'");
  expect(JSON.parse(String(created))).toEqual([
    { op: 'created', table: 'places', ids: [expect.stringMatching(/^[a-z0-9]{15}$/)], count: 1 },
  ]);
});

test('a full disk is a sentence, and the books go on once there is room', async () => {
  const { writer, places, database } = openWriter();
  const size = Number(database.pragma('page_count', { simple: true }));
  // One further page leaves too little room for the name of 35,000 characters below.
  database.pragma(`max_page_count = ${size + 1}`);
  const long = 'Guntur '.repeat(5000);
  await expect(writer.write(save('places', long))).rejects.toMatchObject({
    status: 507,
    message: expect.stringContaining('The disk with these books is full. Nothing was saved'),
  });
  // Raising the limit stands for freeing space: the same writer and connection go on, and the id
  // of the refused save is used again.
  database.pragma('max_page_count = 1000000');
  await writer.write(save('places', 'Guntur'));
  expect(places()).toEqual(['Guntur']);
  expect(database.pragma('integrity_check', { simple: true })).toBe('ok');
});

test('paused books still answer what they have saved, and write nothing more', async () => {
  const { writer, outcomes } = openWriter();
  const first = await writer.write(save('places', 'Guntur'));
  // The second argument is the reason for the pause. A request that was done is looked up before
  // that reason is thrown, so it still gets its answer.
  expect(text(await writer.write(save('places', 'Guntur'), 'Moved.'))).toBe(text(first));
  await expect(writer.write(save('places', 'Tenali', 'request-2'), 'Moved.')).rejects.toMatchObject({
    status: 403,
    message: 'Moved.',
    code: 'EDITING_PAUSED',
  });
  // Paused requests are answered before a log entry is begun, so neither the repeat nor the
  // refusal adds one.
  expect(outcomes()).toEqual(['done']);
});

test('what was under way when the engine ended counts as stopped and may be sent again', async () => {
  const { writer, database, outcomes } = openWriter();
  // `goOn` is never called, so the log entry stays open as it would if the engine had ended here.
  void writer.write(save('slow-places', 'Guntur'));
  // A new writer on the same books marks open entries as stopped when it is constructed. Its own
  // list of running requests is empty, so `request-1` doesn't wait for the errand of the first
  // writer.
  const restarted = new Writer({
    database,
    now: () => new Date(),
    routes: [
      writeRoute('createPlace', addPlace, { asksPin: false }, ({ body, context }) => ({
        data: context.change.insert('places', body),
      })),
    ],
  });
  expect(outcomes()).toEqual(['stopped']);
  await restarted.write(save('places', 'Guntur'));
  expect(outcomes()).toEqual(['stopped', 'done']);
});

test('an answered save is on the disk, whatever happens to the power', async () => {
  const { writer, database } = openWriter();
  await writer.write(save('places', 'Guntur'));
  // 2 is FULL in SQLite, which with a write-ahead log syncs at each commit. The log entry is begun
  // with an unsynced commit, so this also checks that the setting is back afterwards.
  expect(database.pragma('synchronous', { simple: true })).toBe(2);
  expect(database.pragma('journal_mode', { simple: true })).toBe('wal');
});
