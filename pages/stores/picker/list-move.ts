import type { KeyboardEvent } from 'react';
import { isComposing } from '~/kit/keyboard/key-event';
import { listIndexByKey } from '~/kit/keyboard/list-moves';

const PAGE_ROWS = 10;

/** Where a key leads in a list of `count` rows; null for any other key. */
export function listMove(key: string, index: number, count: number, inText = false): number | null {
  if (inText && (key === 'Home' || key === 'End')) return null;
  return listIndexByKey(key, index, count, PAGE_ROWS);
}

/** Whether the lists may act on a press at all. */
export function isListKey(event: KeyboardEvent): boolean {
  return !isComposing(event) && !event.altKey && !event.ctrlKey && !event.metaKey;
}
