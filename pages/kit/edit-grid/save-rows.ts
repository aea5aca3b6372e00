import { isNewRow } from './new-row';
import { saveEach } from './save-each';
import type { SavedInPart } from './use-row-edits';

interface SaveRowsOptions<Row extends { id: string }> {
  rows: readonly Row[];
  isStruck: (row: Row) => boolean;
  create: (row: Row) => Promise<unknown>;
  update: (row: Row) => Promise<unknown>;
  remove: (row: Row) => Promise<unknown>;
  /** What the row is called where it could not be saved. */
  nameOf: (row: Row) => string;
  /** The sentence for when all are saved. */
  savedText?: string;
}

/** Adds, changes or removes each row. */
export function saveRows<Row extends { id: string }>(
  options: SaveRowsOptions<Row>,
): Promise<string | SavedInPart> {
  const { rows, isStruck, create, update, remove, nameOf, savedText = 'Saved.' } = options;
  return saveEach(rows, {
    rowKey: ({ id }) => id,
    nameOf,
    save: row => (isStruck(row) ? remove : isNewRow(row) ? create : update)(row),
    savedText,
  });
}
