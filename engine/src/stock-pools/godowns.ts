import type { Godown } from '@zarvo/native-contract/books/stock-pools/stock-pools';
import { type BooksDatabase, rows, value } from '@zarvo/service/database';
import { Refusal } from '@zarvo/service/refusal';
import { singleSpaced } from '@zarvo/values/format';
import type { Change } from '../writing/change';

export function listGodowns(database: BooksDatabase): Godown[] {
  return rows<Godown>(database, 'SELECT id, code, name FROM godowns ORDER BY name COLLATE NOCASE, id');
}

/** Makes a godown, or changes the one with the id; documents only hold the id, so a new name is theirs at once. */
export function saveGodown(change: Change, typed: Omit<Godown, 'id'>, id?: string): Godown {
  const godown = { code: typed.code.trim(), name: singleSpaced(typed.name) };
  const listed = listGodowns(change.database).map(({ id, name }) => ({ id, name: singleSpaced(name) }));
  const same = listed.find(
    other => other.id !== id && other.name.toUpperCase() === godown.name.toUpperCase(),
  );
  // Old books may have two of one name: each can still get another code.
  const isRenamed = listed.find(other => other.id === id)?.name !== godown.name;
  if (same && isRenamed) throw new Refusal(400, `${same.name} is already listed.`);
  if (id) change.update('godowns', id, godown);
  return { id: id ?? change.insert('godowns', godown), ...godown };
}

const IS_USED = `
  SELECT EXISTS (SELECT 1 FROM inventory_stock_allocations WHERE location = @id)
    OR EXISTS (SELECT 1 FROM inventory_stock_transfers WHERE from_location = @id OR to_location = @id)`;

export function removeGodown(change: Change, id: string): void {
  if (value(change.database, IS_USED, { id })) {
    throw new Refusal(
      400,
      'Stock entries or transfers name this godown. It can be renamed, but not deleted.',
    );
  }
  change.delete('godowns', id);
}
