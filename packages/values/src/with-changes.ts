// Long lists hold records that work out each field when it is asked for, since few of 100,000 are ever in view.
// `{ ...record }` finds none of these fields, and the compiler mostly believes that it does.

/**
 * Such a record. To the compiler it is a symbol as well, since that is the one kind of value whose fields can be read
 * but not spread.
 */
export type AskedRecord<Fields> = Fields & symbol;

/** A copy that has all fields of the record by itself, but for the changed ones as they were. */
export function withChanges<Fields extends object>(record: Fields, changes: Partial<Fields>): Fields {
  // A list of 40,000 bills may have plain records, which are copied many times as fast.
  if (isPlain(record)) return { ...record, ...changes };
  // What changes isn't worked out first: the sums of a large group take their time.
  const copy = new Map<string, unknown>(Object.entries(changes));
  for (const owner of lineage(record)) {
    for (const name of Object.getOwnPropertyNames(owner)) {
      if (name !== 'constructor' && !copy.has(name)) copy.set(name, Reflect.get(record, name));
    }
  }
  return Object.fromEntries(copy) as Fields;
}

function isPlain(record: object): boolean {
  return Object.getPrototypeOf(record) === Object.prototype;
}

/** The record itself and all that it inherits its fields from. */
function lineage(record: object): object[] {
  const above: object | null = Object.getPrototypeOf(record);
  return above === null || above === Object.prototype ? [record] : [record, ...lineage(above)];
}

const COPIED = Symbol('copied');
let isWatching = false;

/** From now on `{ ...record }` fails where the compiler can't tell: in tests, and while somebody develops. */
export function failOnCopies(): void {
  isWatching = true;
}

/** Says which records aren't to be copied; plain ones among them are left alone. */
export function guardCopies(records: readonly object[]): void {
  if (!isWatching) return;
  for (const record of records) {
    if (isPlain(record) || Object.hasOwn(record, COPIED)) continue;
    Object.defineProperty(record, COPIED, { enumerable: true, get: refuseCopy });
  }
}

function refuseCopy(): never {
  throw new Error('{ ...record } has none of the fields that this record works out: use withChanges.');
}
