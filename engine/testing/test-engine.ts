import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { BooksDatabase } from '@zarvo/service/database';
import { onTestFinished } from 'vitest';
import { openBooks } from '../src/books-file';
import { makeEmptyBooks } from '../src/new-books';
import { type EngineSetup, launchEngine, type RunningEngine } from './launch-engine';

/** Starts an engine that ends with the test; without a folder it has the empty books of a made-up company. */
export async function startEngine(setup: Partial<EngineSetup> = {}): Promise<RunningEngine> {
  const engine = await launchEngine({ ...setup, folder: setup.folder ?? newYear() });
  onTestFinished(() => {
    engine.process.kill('SIGKILL');
  });
  return engine;
}

export function temporaryFolder(): string {
  const folder = mkdtempSync(join(tmpdir(), 'zarvo-year-'));
  // An engine that was killed, or has lost its parent, writes for another moment.
  onTestFinished(() => rmSync(folder, { recursive: true, force: true, maxRetries: 10 }));
  return folder;
}

/** A folder with the empty books of a made-up company. */
export function newYear(): string {
  const folder = temporaryFolder();
  const books = makeEmptyBooks({
    name: 'Sri Lakshmi Traders',
    legalName: 'K Lakshmi',
    place: 'Guntur',
    gstin: '37ABCDE1234F1Z5',
    fyStart: '2026-04-01',
    fyEnd: '2027-03-31',
  });
  writeFileSync(join(folder, 'data.db'), books);
  return folder;
}

/** Such books, open for writing until the test ends. */
export function openNewYear(): BooksDatabase {
  const database = openBooks(join(newYear(), 'data.db'));
  onTestFinished(() => {
    database.close();
  });
  return database;
}
