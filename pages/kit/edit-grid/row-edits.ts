import { withOwnChanges } from '~/runtime/books/own-changes';

/** What the user has done to loaded rows and not saved yet. */
export interface RowEdits<Row> {
  /** The changed rows by key. */
  readonly changed: ReadonlyMap<string, RowChange<Row>>;
  readonly added: readonly Row[];
  /** Keys of the rows to be deleted. */
  readonly struck: ReadonlySet<string>;
  /** Keys in their new order; null as long as no row has moved. */
  readonly order: readonly string[] | null;
}

/** A row as the user made it, and the loaded one that he saw: his own values are those in which the two differ. */
interface TypedRow<Row> {
  readonly typed: Row;
  readonly seen: Row;
}

interface RowChange<Row> extends TypedRow<Row> {
  /** The row as it stood each time that the user typed on after somebody else had changed it. */
  readonly earlier: readonly OvertakenRow<Row>[];
}

/** A row that somebody else has changed since the user saw it. */
interface OvertakenRow<Row> extends TypedRow<Row> {
  readonly newest: Row;
}

/** How a list tells its rows from each other. */
export interface RowIdentity<Row> {
  readonly rowKey: (row: Row) => string;
  /** Whether a row still says what was loaded. */
  readonly isSame: (row: Row, loaded: Row) => boolean;
  /** What sentences call a row. */
  readonly titleOf: (row: Row) => string;
  /** What finds a row again after a save that may give it another key. */
  readonly refoundBy?: (row: Row) => string;
  /**
   * What is left of a changed row that somebody else has deleted meanwhile, null for nothing. Without this function the
   * user's changes go with the row.
   */
  readonly whenGone?: (row: Row) => Row | null;
}

export function noEdits<Row>(): RowEdits<Row> {
  return { changed: new Map(), added: [], struck: new Set(), order: null };
}

/** The rows as the user sees them, struck ones too; added ones come last. */
export function editedRows<Row extends object>(
  loaded: readonly Row[],
  { changed, added, struck, order }: RowEdits<Row>,
  { rowKey, whenGone = () => null }: RowIdentity<Row>,
): Row[] {
  const left = new Map(changed);
  const rows = loaded.map(row => {
    const change = left.get(rowKey(row));
    if (!change) return row;
    left.delete(rowKey(row));
    return withOwnChanges(row, change.typed, change.seen);
  });
  for (const [key, { typed }] of left) {
    const row = struck.has(key) ? null : whenGone(typed);
    if (row) rows.push(row);
  }
  rows.push(...added);
  if (!order) return rows;
  const byKey = new Map(rows.map(row => [rowKey(row), row]));
  return [...new Set([...order, ...byKey.keys()])].flatMap(key => byKey.get(key) ?? []);
}

/** The edits as a grid has left its rows, all of them or those that are shown. */
export function changeRows<Row>(
  loaded: readonly Row[],
  edits: RowEdits<Row>,
  rows: readonly Row[],
  { rowKey, isSame }: RowIdentity<Row>,
): RowEdits<Row> {
  const untouched = new Set(loaded);
  const typed = new Map(rows.filter(row => !untouched.has(row)).map(row => [rowKey(row), row]));
  const added = edits.added.map(row => {
    const key = rowKey(row);
    const now = typed.get(key) ?? row;
    typed.delete(key);
    return now;
  });
  const changed = new Map(edits.changed);
  for (const seen of loaded) {
    const key = rowKey(seen);
    const row = typed.get(key);
    if (row === undefined) continue;
    typed.delete(key);
    if (isSame(row, seen)) changed.delete(key);
    else changed.set(key, { typed: row, seen, earlier: overtakenBy(seen, changed.get(key)) });
  }
  // The rows that are left here have been deleted by somebody else.
  for (const [key, row] of typed) {
    const before = changed.get(key);
    if (before) changed.set(key, { ...before, typed: row });
  }
  return { ...edits, changed, added };
}

/** All states of a row that the user has typed over, now that the books have `newest`. */
export function overtakenBy<Row>(newest: Row, change: RowChange<Row> | undefined): OvertakenRow<Row>[] {
  if (!change) return [];
  const { typed, seen, earlier } = change;
  return seen === newest ? [...earlier] : [...earlier, { typed, seen, newest }];
}

/** Marks a loaded row to be deleted, or keeps it after all; a row that isn't in the books yet goes at once. */
export function toggleStruck<Row>(
  loaded: readonly Row[],
  edits: RowEdits<Row>,
  key: string,
  { rowKey }: RowIdentity<Row>,
): RowEdits<Row> {
  if (loaded.some(row => rowKey(row) === key)) {
    const struck = new Set(edits.struck);
    if (!struck.delete(key)) struck.add(key);
    return { ...edits, struck };
  }
  const changed = new Map(edits.changed);
  changed.delete(key);
  return { ...edits, changed, added: edits.added.filter(row => rowKey(row) !== key) };
}

/** The keys of the rows that a save has something to do for. */
export function unsavedKeys<Row extends object>(
  loaded: readonly Row[],
  edits: RowEdits<Row>,
  identity: RowIdentity<Row>,
): ReadonlySet<string> {
  const { changed, added, struck } = edits;
  const { rowKey, isSame } = identity;
  const keys = new Set(added.map(rowKey));
  if (!changed.size && !struck.size) return keys;
  const saved = new Map(loaded.map(row => [rowKey(row), row]));
  for (const row of editedRows(loaded, edits, identity)) {
    const key = rowKey(row);
    const before = saved.get(key);
    if (struck.has(key) || before === undefined || !isSame(row, before)) keys.add(key);
  }
  return keys;
}

export function isReordered<Row extends object>(
  loaded: readonly Row[],
  edits: RowEdits<Row>,
  identity: RowIdentity<Row>,
): boolean {
  if (!edits.order) return false;
  return editedRows(loaded, edits, identity).some((row, index) => {
    const before = loaded[index];
    return before === undefined || identity.rowKey(row) !== identity.rowKey(before);
  });
}

/** The key that a save has given to the row. */
export function keyAfterSave<Row>(
  loaded: readonly Row[],
  saved: Row,
  { rowKey, refoundBy }: RowIdentity<Row>,
): string | undefined {
  if (!refoundBy) return undefined;
  const same = loaded.find(row => rowKey(row) === rowKey(saved));
  const found = same ?? loaded.find(row => refoundBy(row) === refoundBy(saved));
  return found && rowKey(found);
}

/**
 * Drops added rows that the books have got by a save that seemed to fail: only its answer was lost. `before` are the
 * keys that the books had before that save.
 */
export function dropTaken<Row>(
  newest: readonly Row[],
  edits: RowEdits<Row>,
  before: ReadonlySet<string>,
  { rowKey, isSame }: RowIdentity<Row>,
): RowEdits<Row> {
  const come = newest.filter(row => !before.has(rowKey(row)));
  return { ...edits, added: edits.added.filter(row => !come.some(other => isSame(row, other))) };
}

/** Drops all edits but those of the rows that could not be saved. */
export function keepEdits<Row>(
  { changed, added, struck }: RowEdits<Row>,
  unsaved: ReadonlySet<string>,
  { rowKey }: RowIdentity<Row>,
): RowEdits<Row> {
  return {
    changed: new Map([...changed].filter(([key]) => unsaved.has(key))),
    added: added.filter(row => unsaved.has(rowKey(row))),
    struck: new Set([...struck].filter(key => unsaved.has(key))),
    order: null,
  };
}
