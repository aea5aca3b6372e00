import { useState } from 'react';

/** The earlier value as long as the new one says the same, so that what depends on it needn't start over. */
export function useUnchanged<Value>(value: Value, same: (a: Value, b: Value) => boolean): Value {
  const [kept, setKept] = useState(value);
  if (kept === value || same(kept, value)) return kept;
  setKept(value);
  return value;
}
