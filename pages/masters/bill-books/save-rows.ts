import { isNewRow } from '~/kit/edit-grid/new-row';
import type { SavedInPart } from '~/kit/edit-grid/use-row-edits';
import { errorMessage } from '~/runtime/books/api-error';

interface SaveRowsOptions<Row extends { id: string }> {
  rows: readonly Row[];
  unsaved: ReadonlySet<string>;
  isStruck: (row: Row) => boolean;
  create: (row: Row) => Promise<unknown>;
  update: (row: Row) => Promise<unknown>;
  remove: (row: Row) => Promise<unknown>;
  /** What the row is called where it could not be saved. */
  nameOf: (row: Row) => string;
}

/** Saves each row by itself, so that one refusal doesn't stop the others. */
export async function saveRows<Row extends { id: string }>(
  options: SaveRowsOptions<Row>,
): Promise<string | SavedInPart> {
  const { rows, unsaved, isStruck, create, update, remove, nameOf } = options;
  const failures = new Map<string, string>();
  for (const row of rows) {
    if (!unsaved.has(row.id)) continue;
    const write = isStruck(row) ? remove : isNewRow(row) ? create : update;
    try {
      await write(row);
    } catch (error) {
      failures.set(row.id, `${nameOf(row)}: ${errorMessage(error)}`);
    }
  }
  if (!failures.size) return 'Saved.';
  return { problem: `Not saved — ${[...failures.values()].join('; ')}`, unsaved: new Set(failures.keys()) };
}
