import { createHash } from 'node:crypto';
import { existsSync, readdirSync, readFileSync } from 'node:fs';
import { join, resolve } from 'node:path';
import { ENGINE_WAITS } from '@zarvo/native-runtime/engine-process';
import { EngineProgram } from '@zarvo/native-runtime/engine-program';
import { launchEngine } from '@zarvo/native-runtime/launch-engine';
import Database from 'better-sqlite3';
import { expect, test } from 'vitest';
import { temporaryFolder } from '../testing/test-engine';
import { SCHEMA_VERSION } from './schema/steps';

/** Each step since the schema that `olderYear` has, a copy before them and a check after them. */
const PARTS = SCHEMA_VERSION - 2 + 2;

/** A year as an older version has left it. */
function olderYear(): string {
  const folder = temporaryFolder();
  const database = new Database(join(folder, 'data.db'));
  database.exec(readFileSync(new URL('schema/fixtures/schema-2.sql', import.meta.url), 'utf8'));
  database.close();
  return folder;
}

/** Opens it as the desktop process does, and answers how far it heard the books lifted. */
async function openAndClose(folder: string, writable: boolean): Promise<number[]> {
  const heard: number[] = [];
  const engine = await launchEngine({
    program: new EngineProgram(resolve('dist'), process.env),
    waits: ENGINE_WAITS,
    root: folder,
    access: {
      control_url: 'http://127.0.0.1:9',
      store_id: 'store',
      ledger_id: 'year',
      device_id: 'device',
      device_secret: 'a secret',
      data_dir: folder,
    },
    epoch: 1,
    writable,
    lifting: (done, total) => heard.push(done / total),
  });
  await engine.stop();
  // On a busy computer a step lasts so long that it is told again.
  return [...new Set(heard)];
}

test('older books are lifted before the engine starts, and kept as they were until they are backed up', async () => {
  const folder = olderYear();
  expect(await openAndClose(folder, true)).toEqual(Array.from({ length: PARTS }, (_, part) => part / PARTS));
  expect(existsSync(join(folder, 'data.db.schema-2'))).toBe(true);
  expect(await openAndClose(folder, true)).toEqual([]);
});

test('a read-only copy is lifted once, in one copy beside it', async () => {
  const folder = olderYear();
  const digest = () =>
    createHash('sha256')
      .update(readFileSync(join(folder, 'data.db')))
      .digest('hex');
  const before = digest();
  expect(await openAndClose(folder, false)).toHaveLength(PARTS);
  expect(await openAndClose(folder, false)).toEqual([]);
  expect(digest()).toBe(before);
  expect(readdirSync(folder).filter(name => name.endsWith('.db') || name.includes('schema'))).toHaveLength(2);
});
