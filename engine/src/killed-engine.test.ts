/*
 * Starts an engine, lets several loops save at once, kills it at a random moment and repeats this
 * on the same folder. Each save keeps its request id, so sending it again must give the first
 * answer and no second record. At the end all saves are sent once more and the database file is
 * compared with the answers.
 */
import { join } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import { openReadOnly, rows, value } from '@zarvo/service/database';
import { expect, test } from 'vitest';
import type { RunningEngine } from '../testing/launch-engine';
import { newYear, startEngine } from '../testing/test-engine';

/** More of them find rarer moments: `ZARVO_ROUNDS=500`. */
const ROUNDS = Number(process.env.ZARVO_ROUNDS ?? 8);
const PAGES = 4;
/**
 * The kill comes between 0 and this many milliseconds after the loops have started.
 */
const LONGEST_LIFE_MS = 150;

interface Save {
  id: string;
  label: string;
  /** Of the answer, once there was one. */
  answer: string | null;
}

async function send(engine: RunningEngine, save: Save): Promise<void> {
  const body = { kind: 'narration', label: save.label };
  const headers = { 'x-zarvo-request-id': save.id };
  const { status, body: answer } = await engine.call('POST', '/api/zarvo/reference-options', body, headers);
  expect(status).toBe(200);
  // A save that was answered once is answered the same for ever.
  expect(answer.data).toBe(save.answer ?? answer.data);
  // Kept on the shared object, so that a later round compares its answer with this one.
  save.answer = answer.data;
}

test('killed in the middle of saves again and again, the books hold each of them once', async () => {
  const folder = newYear();
  const saves: Save[] = [];
  for (let round = 0; round < ROUNDS; round += 1) {
    const engine = await startEngine({ folder });
    // The last eight saves, two for each page, are repeated first; some of them may have lost
    // their answer in the kill.
    const earlier = saves.slice(-2 * PAGES);
    const pages = Array.from({ length: PAGES }, async (_, page) => {
      for (const save of earlier.filter((_, index) => index % PAGES === page)) await send(engine, save);
      for (let count = 0; ; count += 1) {
        const save = {
          id: `request-${round}-${page}-${count}`,
          label: `${round} ${page} ${count}`,
          answer: null,
        };
        // Listed before it is sent, so that a save cut off by the kill is sent again too.
        saves.push(save);
        await send(engine, save);
      }
    });
    // The loops end only by failing. Collecting them before the kill leaves no rejection
    // unhandled, and a failed expectation shows below as a message other than "fetch failed".
    const ended = Promise.allSettled(pages);
    await pause(Math.random() * LONGEST_LIFE_MS);
    await engine.kill();
    for (const { reason } of (await ended) as PromiseRejectedResult[])
      expect(reason.message).toBe('fetch failed');
  }

  const engine = await startEngine({ folder });
  for (const save of saves) await send(engine, save);
  await engine.stop();
  const database = openReadOnly(join(folder, 'data.db'));
  const kept = rows(database, 'SELECT id, label FROM reference_options');
  const stuck = value(database, "SELECT count(*) FROM request_log WHERE outcome = 'started'");
  expect(database.pragma('integrity_check', { simple: true })).toBe('ok');
  database.close();
  const byLabel = (a: { label: string }, b: { label: string }) => a.label.localeCompare(b.label);
  // A save that is missing, doubled or stored under another id than its answer makes the lists
  // differ.
  expect((kept as Save[]).sort(byLabel)).toEqual(
    saves.map(({ answer, label }) => ({ id: answer, label })).sort(byLabel),
  );
  expect(stuck).toBe(0);
}, 600_000);
