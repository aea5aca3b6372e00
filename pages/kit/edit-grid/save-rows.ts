/*
 * Picks one of three calls for each row and leaves it to saveEach to run them one after the other
 * and gather the failures.
 */
import { isNewRow } from './new-row';
import type { RowIdentity } from './row-edits';
import { saveEach } from './save-each';
import type { SavedInPart } from './use-row-edits';

interface SaveRowsOptions<Row extends { id: string }> {
  rows: readonly Row[];
  identity: RowIdentity<Row>;
  isStruck: (row: Row) => boolean;
  create: (row: Row) => Promise<unknown>;
  update: (row: Row) => Promise<unknown>;
  remove: (row: Row) => Promise<unknown>;
  /** The sentence once all rows are saved. */
  savedText?: string;
}

/** Adds, changes or removes each row. */
export function saveRows<Row extends { id: string }>(
  options: SaveRowsOptions<Row>,
): Promise<string | SavedInPart> {
  const { rows, identity, isStruck, create, update, remove, savedText = 'Saved.' } = options;
  return saveEach(rows, {
    identity,
    // Struck is asked first, so a struck row goes to `remove` even if its id is that of a new row.
    save: row => (isStruck(row) ? remove : isNewRow(row) ? create : update)(row),
    savedText,
  });
}
