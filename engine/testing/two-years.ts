import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import Database from 'better-sqlite3';
import { onTestFinished } from 'vitest';
import { AREAS } from '../src/areas';
import { makeNextYear } from '../src/next-year';
import { makeSampleBooks } from '../src/sample/sample-books';
import { answeringBooks } from './answering-books';

/** Two years of one company, as they lie on its computer. */
export function twoYears() {
  const root = mkdtempSync(join(tmpdir(), 'zarvo-years-'));
  onTestFinished(() => rmSync(root, { recursive: true }));
  const place = (path: string) => {
    mkdirSync(join(root, path), { recursive: true });
    writeFileSync(join(root, path, 'installation.json'), '{}');
    return join(root, path, 'data.db');
  };
  const [lastFile, own] = [place('shop/last'), place('shop/own')];
  const { masters } = makeSampleBooks(lastFile);
  makeNextYear(lastFile, own);
  const database = new Database(own);
  onTestFinished(() => void database.close());
  return { root, place, lastFile, database, masters, books: answeringBooks(database, AREAS) };
}
