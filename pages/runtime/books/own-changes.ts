import { isRecord } from '@zarvo/values/record';

/**
 * The newest record with the user's own changes laid over it. These are what tells `typed` from `seen`, the record
 * that the user typed over; all else may have been changed by somebody else since.
 */
export function withOwnChanges<Fields extends object>(newest: Fields, typed: Fields, seen: Fields): Fields {
  const [seenFields, newestFields] = [fieldsOf(seen), fieldsOf(newest)];
  const own = Object.entries(typed).flatMap(([field, value]): [string, unknown][] => {
    const before = seenFields.get(field);
    if (isSame(value, before)) return [];
    const now = newestFields.get(field);
    const isNested = isNamed(value) && isNamed(before) && isNamed(now);
    return [[field, isNested ? withOwnChanges(now, value, before) : value]];
  });
  return { ...newest, ...Object.fromEntries(own) };
}

function fieldsOf(record: object): ReadonlyMap<string, unknown> {
  return new Map(Object.entries(record));
}

function isSame(a: unknown, b: unknown): boolean {
  if (!Array.isArray(a) || !Array.isArray(b)) return Object.is(a, b);
  return a.length === b.length && a.every((value, index) => isSame(value, b[index]));
}

/** Fields of its own, unlike a list, which is one value. */
function isNamed(value: unknown): value is object {
  return isRecord(value) && !Array.isArray(value);
}
