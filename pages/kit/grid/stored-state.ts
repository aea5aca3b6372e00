import { useState } from 'react';
import { readStoredText, writeStoredText } from '~/runtime/stored-text';

export interface StoredForm<Value> {
  /** Reads what is stored, or what stands when nothing is; may fail for a text that isn't its own. */
  parse: (text: string | null) => Value;
  /** The text to store; null takes the entry away. */
  format: (value: Value) => string | null;
}

type SetStored<Value> = (value: Value, store?: boolean) => void;

/** State that the device remembers under a key. Without storage it lives as long as the screen. */
export function useStoredState<Value>(key: string, form: StoredForm<Value>): [Value, SetStored<Value>] {
  const [held, setHeld] = useState(() => ({ key, value: readEntry(key, form) }));
  let { value } = held;
  if (held.key !== key) {
    value = readEntry(key, form);
    setHeld({ key, value });
  }
  const set: SetStored<Value> = (next, store = true) => {
    setHeld({ key, value: next });
    if (store) writeStoredText(key, form.format(next));
  };
  return [value, set];
}

export function readEntry<Value>(key: string, { parse }: StoredForm<Value>): Value {
  try {
    return parse(readStoredText(key));
  } catch {
    return parse(null);
  }
}
