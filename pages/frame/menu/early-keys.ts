import { useLayoutEffect, useRef } from 'react';
import { heldPress } from '~/kit/keyboard/held-key';
import { keysAhead } from '~/kit/keyboard/keys-ahead';
import type { HeldPress } from '~/runtime/keyboard/key-press';

/**
 * Keeps the letter of an entry that is still to come, and all keys behind it, until the menu is whole: they would open
 * other entries. The function that is answered tells whether it has kept a key.
 */
export function useEarlyKeys(
  isLoading: boolean,
): (event: KeyboardEvent, entryKeys: readonly string[]) => boolean {
  const early = useRef<HeldPress[]>([]);
  useLayoutEffect(() => {
    if (!isLoading) void keysAhead.write(early.current.splice(0));
  }, [isLoading]);

  return (event, entryKeys) => {
    const { key, altKey, ctrlKey, metaKey } = event;
    if (key === 'Escape' || altKey || ctrlKey || metaKey) {
      // These lead to another menu or out of this one.
      early.current = [];
      return false;
    }
    const isMissing = /^[a-z]$/i.test(key) && !entryKeys.includes(key.toUpperCase());
    if (!isLoading || !(isMissing || early.current.length)) return false;
    event.preventDefault();
    event.stopPropagation();
    early.current.push(heldPress(event));
    return true;
  };
}
