import { useState } from 'react';

/** The earlier value as long as the new one says the same, so that what depends on it needn't start over. */
export function useUnchanged<Value>(value: Value, same: (a: Value, b: Value) => boolean): Value {
  const [kept, setKept] = useState(value);
  if (kept === value || same(kept, value)) return kept;
  setKept(value);
  return value;
}

/** Whether two records hold the very same values. */
export function sameFields<Fields extends object>(a: Fields, b: Fields): boolean {
  const before = new Map<string, unknown>(Object.entries(a));
  const now = Object.entries(b);
  return now.length === before.size && now.every(([key, value]) => Object.is(before.get(key), value));
}
