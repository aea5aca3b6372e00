/*
 * Turns the direction of a sort key into an arrow and into words.
 */
import type { SortKey } from '~/runtime/search/sort-keys';

export function sortMark({ desc }: SortKey): string {
  return desc ? '▼' : '▲';
}

export function directionText({ desc }: SortKey): string {
  return desc ? 'largest or Z first' : 'smallest or A first';
}
