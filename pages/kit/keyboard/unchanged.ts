import { useCallback, useLayoutEffect, useRef } from 'react';

/** The earlier value as long as the new one says the same, so that what depends on it needn't start over. */
export function useUnchanged<Value>(value: Value, same: (a: Value, b: Value) => boolean): Value {
  // A ref and not a state: with a state, each new value would draw the whole component twice.
  const kept = useRef(value);
  if (kept.current !== value && !same(kept.current, value)) kept.current = value;
  return kept.current;
}

/** The same function for as long as the component lives, which runs the newest one. */
export function useSteady<Given extends unknown[], Result>(
  run: (...given: Given) => Result,
): (...given: Given) => Result {
  const newest = useRef(run);
  useLayoutEffect(() => {
    newest.current = run;
  });
  return useCallback((...given) => newest.current(...given), []);
}

/** Whether two records hold the very same values. */
export function sameFields<Fields extends object>(a: Fields, b: Fields): boolean {
  const before = new Map<string, unknown>(Object.entries(a));
  const now = Object.entries(b);
  return now.length === before.size && now.every(([key, value]) => Object.is(before.get(key), value));
}
