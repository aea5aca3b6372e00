import { onceEach } from '@zarvo/values/once-each';
import { type AskedRecord, guardCopies } from '@zarvo/values/with-changes';

// Column by column, tens of thousands of records are written, sent and read several times as fast as one by one.

/** A list for each field of the records, all in the same order. */
export type Columns<Row> = { readonly [Name in keyof Row]: readonly Row[Name][] };

/**
 * The records of such lists. Each reads a field from its list when it is asked for: of a year's records few are ever in
 * view, and copying all of them takes longer than anything else.
 */
export function listedRecords<Row>(columns: Columns<Row>): AskedRecord<Row>[] {
  const lists = Object.values<readonly unknown[]>(columns);
  const ListedRecord = recordWith(Object.keys(columns));
  const records = Array.from(lists[0] ?? [], (_, place) => new ListedRecord(lists, place));
  guardCopies(records);
  return records as object[] as AskedRecord<Row>[];
}

/** Such lists day by day: after a save only the days travel again that it has touched. */
export type ColumnsByDay<Row> = readonly Columns<Row>[];

const recordsOfDay = onceEach((day: Columns<object>) => listedRecords(day));

/** The records of all days; those of a day that hasn't changed stay the objects that they were. */
export function recordsOfDays<Row>(days: ColumnsByDay<Row>): AskedRecord<Row>[] {
  return joined(days.map(day => recordsOfDay(day) as AskedRecord<Row>[]));
}

/** Several times as fast as `flatMap`, which adds one record after the other. */
export function joined<Row>(lists: readonly (readonly Row[])[]): Row[] {
  const none: Row[] = [];
  return none.concat(...lists);
}

type RecordClass = new (lists: readonly (readonly unknown[])[], place: number) => object;

const classes = new Map<string, RecordClass>();

/** One class for all records with these fields: reading them is several times as fast as from a class for each answer. */
function recordWith(fields: readonly string[]): RecordClass {
  const key = fields.join();
  const known = classes.get(key);
  if (known) return known;
  class ListedRecord {
    // Out of the way of a field of the same name, such as a party's place.
    readonly #lists: readonly (readonly unknown[])[];
    readonly #place: number;

    constructor(lists: readonly (readonly unknown[])[], place: number) {
      this.#lists = lists;
      this.#place = place;
    }

    static {
      for (const [index, field] of fields.entries()) {
        Object.defineProperty(ListedRecord.prototype, field, {
          get(this: ListedRecord) {
            return this.#lists[index]?.[this.#place];
          },
        });
      }
    }
  }
  classes.set(key, ListedRecord);
  return ListedRecord;
}
