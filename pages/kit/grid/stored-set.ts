/*
 * Keeps a set of strings on the device as a JSON array, on top of useStoredState.
 */
import { useStoredState } from './stored-state';

type ChangeMember = (member: string, included: boolean) => void;

/** A set of keys that the device remembers; the user may empty it for good. */
export function useStoredSet(
  storageKey: string,
  defaults: readonly string[],
): [ReadonlySet<string>, ChangeMember] {
  const [members, setMembers] = useStoredState<ReadonlySet<string>>(storageKey, {
    parse: text => {
      // Nothing stored parses to null, which is no array, so the defaults stand. A stored [] stays
      // an empty set.
      const stored: unknown = JSON.parse(text ?? 'null');
      return new Set(Array.isArray(stored) ? stored.map(String) : defaults);
    },
    format: set => JSON.stringify([...set]),
  });
  const change: ChangeMember = (member, included) => {
    // Taken out first, so a member added again moves to the end.
    const others = [...members].filter(other => other !== member);
    setMembers(new Set(included ? [...others, member] : others));
  };
  return [members, change];
}
