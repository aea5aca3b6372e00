import { errorMessage } from '~/runtime/books/api-error';
import type { SavedInPart } from './use-row-edits';

interface SaveEachOptions<Row> {
  rowKey: (row: Row) => string;
  /** What the row is called where it could not be saved. */
  nameOf: (row: Row) => string;
  save: (row: Row) => Promise<unknown>;
  /** The sentence for when all are saved. */
  savedText: string;
}

/** Saves each row by itself, so that one refusal doesn't stop the others. */
export async function saveEach<Row>(
  rows: readonly Row[],
  { rowKey, nameOf, save, savedText }: SaveEachOptions<Row>,
): Promise<string | SavedInPart> {
  const failures = new Map<string, string>();
  for (const row of rows) {
    try {
      await save(row);
    } catch (error) {
      failures.set(rowKey(row), `${nameOf(row)}: ${errorMessage(error)}`);
    }
  }
  if (!failures.size) return savedText;
  return { problem: `Not saved — ${[...failures.values()].join('; ')}`, unsaved: new Set(failures.keys()) };
}
