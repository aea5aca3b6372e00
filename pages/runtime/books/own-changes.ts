import { isRecord } from '@zarvo/values/record';

/**
 * The newest record with the user's own changes laid over it. His own are the fields in which `typed` differs from
 * `seen`, the record that he typed over; all else may have been changed by somebody else since.
 */
export function withOwnChanges<Fields extends object>(newest: Fields, typed: Fields, seen: Fields): Fields {
  const own = ownChanges(newest, typed, seen).map(({ field, value, before, now }) => {
    const isNested = isNamed(value) && isNamed(before) && isNamed(now);
    return [field, isNested ? withOwnChanges(now, value, before) : value];
  });
  return { ...newest, ...Object.fromEntries(own) };
}

/** What the user has made of a record that stands on the screen as the books have it by now. */
export interface OwnRecord<Fields> {
  readonly typed: Fields;
  /** For each field that the user has changed, what stood there before. */
  readonly seen: Fields;
}

/** What the user has made of the record when he types on over `newest`. */
export function typeOn<Fields extends object>(
  { typed, seen }: OwnRecord<Fields>,
  newest: Fields,
  changes: Partial<Fields>,
): OwnRecord<Fields> {
  const now = { ...withOwnChanges(newest, typed, seen), ...changes };
  const [typedFields, nowFields] = [fieldsOf(typed), fieldsOf(now)];
  const own = Object.entries(seen).filter(
    ([field, before]) => !isSame(typedFields.get(field), before) && !isSame(nowFields.get(field), before),
  );
  return { typed: now, seen: { ...newest, ...Object.fromEntries(own) } };
}

export type WithOwnChanges = typeof withOwnChanges;

/** A field that two people have changed, and what the other one has set there. */
export interface OverruledField {
  /** The field's name. In a nested record it stands after that record's own: "licenses.seed". */
  readonly field: string;
  readonly theirs: unknown;
}

/** The fields in which the user's own changes replace somebody else's, made since he saw the record. */
export function overruledFields<Fields extends object>(
  newest: Fields,
  typed: Fields,
  seen: Fields,
): OverruledField[] {
  return ownChanges(newest, typed, seen).flatMap(({ field, value, before, now }): OverruledField[] => {
    if (isNamed(value) && isNamed(before) && isNamed(now)) {
      return overruledFields(now, value, before).map(inner => ({
        ...inner,
        field: `${field}.${inner.field}`,
      }));
    }
    return isSame(now, before) || isSame(now, value) ? [] : [{ field, theirs: now }];
  });
}

function ownChanges(newest: object, typed: object, seen: object) {
  const [seenFields, newestFields] = [fieldsOf(seen), fieldsOf(newest)];
  return [...fieldsOf(typed)]
    .map(([field, value]) => ({
      field,
      value,
      before: seenFields.get(field),
      now: newestFields.get(field),
    }))
    .filter(({ value, before }) => !isSame(value, before));
}

function fieldsOf(record: object): ReadonlyMap<string, unknown> {
  return new Map(Object.entries(record));
}

function isSame(a: unknown, b: unknown): boolean {
  if (!Array.isArray(a) || !Array.isArray(b)) return Object.is(a, b);
  return a.length === b.length && a.every((value, index) => isSame(value, b[index]));
}

/** Whether a value has fields of its own, unlike a list, which is one value. */
function isNamed(value: unknown): value is object {
  return isRecord(value) && !Array.isArray(value);
}
