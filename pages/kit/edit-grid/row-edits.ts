/** What the user has done to loaded rows and not saved yet. Rows that change elsewhere meanwhile follow along. */
export interface RowEdits<Row> {
  /** By key, as they are now. */
  readonly changed: ReadonlyMap<string, Row>;
  readonly added: readonly Row[];
  /** Keys of the rows to be deleted. */
  readonly struck: ReadonlySet<string>;
  /** Keys in their new order; null as long as no row has moved. */
  readonly order: readonly string[] | null;
}

/** What a list's rows are told by. */
export interface RowIdentity<Row> {
  readonly rowKey: (row: Row) => string;
  /** Whether a row still says what was loaded. */
  readonly isSame: (row: Row, loaded: Row) => boolean;
  /** Puts what was edited in a row over the newest one, where others may change the rest of it meanwhile. */
  readonly follow?: (row: Row, loaded: Row) => Row;
}

export function noEdits<Row>(): RowEdits<Row> {
  return { changed: new Map(), added: [], struck: new Set(), order: null };
}

/** The rows as the user sees them, struck ones too; added ones come last. */
export function editedRows<Row>(
  loaded: readonly Row[],
  { changed, added, order }: RowEdits<Row>,
  { rowKey, follow = edited => edited }: RowIdentity<Row>,
): Row[] {
  const rows = [...loaded, ...added].map(row => {
    const edited = changed.get(rowKey(row));
    return edited ? follow(edited, row) : row;
  });
  if (!order) return rows;
  const byKey = new Map(rows.map(row => [rowKey(row), row]));
  return [...new Set([...order, ...byKey.keys()])].flatMap(key => byKey.get(key) ?? []);
}

/** The keys of the rows that a save has something to do for. */
export function unsavedKeys<Row>(
  loaded: readonly Row[],
  { changed, added, struck }: RowEdits<Row>,
  { rowKey, isSame }: RowIdentity<Row>,
): ReadonlySet<string> {
  const keys = new Set(added.map(rowKey));
  if (!changed.size && !struck.size) return keys;
  for (const row of loaded) {
    const key = rowKey(row);
    const now = changed.get(key);
    if (struck.has(key) || (now !== undefined && !isSame(now, row))) keys.add(key);
  }
  return keys;
}

export function isReordered<Row>(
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
