import { type JsonPart, joinParts } from '../src/figures/written-json';

/** The value that a written answer says. */
export function readWritten<Data>(parts: readonly JsonPart[]): Data {
  return JSON.parse(new TextDecoder().decode(joinParts(parts)));
}
