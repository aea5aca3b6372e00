// Column by column, tens of thousands of records are written, sent and read several times as fast as one by one.

/** A list for each field of the records, all in the same order. */
export type Columns<Row> = { readonly [Name in keyof Row]: readonly Row[Name][] };

/**
 * The records of such lists. Each reads a field from its list when it is asked for: of a year's records few are ever in
 * view, and copying all of them takes longer than anything else. They have no fields of their own that `{ ...record }`
 * would find.
 */
export function listedRecords<Row extends object>(columns: Columns<Row>): Row[] {
  class ListedRecord {
    constructor(readonly place: number) {}
  }
  const lists = Object.entries<readonly unknown[]>(columns);
  for (const [name, list] of lists) {
    Object.defineProperty(ListedRecord.prototype, name, {
      get(this: ListedRecord) {
        return list[this.place];
      },
    });
  }
  const records = Array.from(lists[0]?.[1] ?? [], (_, place) => new ListedRecord(place));
  return records as object[] as Row[];
}
