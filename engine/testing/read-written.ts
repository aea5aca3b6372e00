import type { TrialBalanceEntry } from '@zarvo/native-contract/books/reports/financial/trial-balance';
import type { BooksDatabase } from '@zarvo/service/database';
import { type JsonPart, joinParts } from '../src/figures/written-json';
import type { Period } from '../src/figures/year-bounds';
import { trialBalance } from '../src/reports/financial/trial-balance';

/** The value that a written answer says. */
export function readWritten<Data>(parts: readonly JsonPart[]): Data {
  return JSON.parse(new TextDecoder().decode(joinParts(parts)));
}

export function readTrialBalance(database: BooksDatabase, period: Period): TrialBalanceEntry[] {
  return readWritten([trialBalance(database, period)]);
}
