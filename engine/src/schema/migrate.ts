import { closeSync, fsyncSync, openSync } from 'node:fs';
import { readdir } from 'node:fs/promises';
import { join } from 'node:path';
import { NEWER_BOOKS } from '@zarvo/native-contract/older-books';
import { type BooksDatabase, run } from '@zarvo/service/database';
import { discard, discardSync, moveSync, removeSync } from '@zarvo/service/held-files';
import { Refusal } from '@zarvo/service/refusal';
import { SCHEMA_STEPS, SCHEMA_VERSION, type SchemaStep } from './steps';

export type TellSteps = (done: number, total: number) => void;

interface Lifting {
  /** Of a mere copy no other one is needed. */
  keepsOlder?: boolean;
  tell?: TellSteps;
}

/**
 * Lifts writable books to the present schema, all steps or none, after a copy of them was put beside the file.
 * Books of a newer Zarvo are refused and left untouched.
 */
export function migrateBooks(
  database: BooksDatabase,
  steps: readonly SchemaStep[] = SCHEMA_STEPS,
  { keepsOlder = true, tell = () => undefined }: Lifting = {},
): void {
  const version = Number(database.pragma('user_version', { simple: true }));
  const newest = steps.length + 1;
  if (version === newest) return;
  requireKnownSchema(version, newest);

  const wanted = steps.slice(version - 1);
  // The copy and the check are two more.
  const total = wanted.length + 2;
  tell(0, total);
  if (keepsOlder) copyBeside(database, version);
  // A step may make a table anew, which other tables point at; the check below makes up for the pause.
  database.pragma('foreign_keys = OFF');
  try {
    database
      .transaction(() => {
        for (const [index, step] of wanted.entries()) {
          tell(index + 1, total);
          step(database);
        }
        tell(total - 1, total);
        const astray = database.pragma('foreign_key_check') as unknown[];
        if (astray.length)
          throw new Error(`The new schema left ${astray.length} records that point nowhere.`);
        database.pragma(`user_version = ${newest}`);
      })
      .exclusive();
  } finally {
    database.pragma('foreign_keys = ON');
  }
}

export function requireKnownSchema(version: number, newest = SCHEMA_VERSION): void {
  if (version === 0) throw new Refusal(409, 'This file does not hold books of Zarvo.');
  if (version > newest) {
    throw new Refusal(409, `${NEWER_BOOKS} Update Zarvo to open them.`);
  }
}

const OLDER = '.schema-';

/** Once lifted books are backed up, nobody needs them as the older version knew them. */
export async function dropOlderBooks(folder: string): Promise<void> {
  const older = (await readdir(folder)).filter(name => name.startsWith(`data.db${OLDER}`));
  await Promise.all(older.map(name => discard(join(folder, name))));
}

/** `data.db.schema-1` holds the books as the older version knew them. */
function copyBeside(database: BooksDatabase, version: number): void {
  const copy = `${database.name}${OLDER}${version}`;
  const unfinished = `${copy}.tmp`;
  removeSync(unfinished);
  try {
    run(database, 'VACUUM INTO ?', unfinished);
    const file = openSync(unfinished, 'r+');
    fsyncSync(file);
    closeSync(file);
    moveSync(unfinished, copy);
  } catch (error) {
    discardSync(unfinished);
    throw error;
  }
}
