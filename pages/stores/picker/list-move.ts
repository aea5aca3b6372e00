import type { KeyboardEvent } from 'react';
import { isComposing } from '~/kit/keyboard/key-event';

const PAGE_ROWS = 10;

/** Where a key leads in a list of `count` rows; null for any other key. */
export function listMove(key: string, index: number, count: number, inText = false): number | null {
  const last = count - 1;
  const targets: Record<string, number> = {
    ArrowDown: index + 1,
    ArrowUp: index - 1,
    PageDown: index + PAGE_ROWS,
    PageUp: index - PAGE_ROWS,
    ...(!inText && { Home: 0, End: last }),
  };
  const target = targets[key];
  return target === undefined ? null : Math.max(0, Math.min(last, target));
}

/** Whether the lists may act on a press at all. */
export function isListKey(event: KeyboardEvent): boolean {
  return !isComposing(event) && !event.altKey && !event.ctrlKey && !event.metaKey;
}
