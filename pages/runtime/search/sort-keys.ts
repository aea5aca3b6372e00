export interface SortKey {
  key: string;
  desc: boolean;
}

const MOST_SORT_KEYS = 4;

/** Reads a sort as it stands in the address: "-amount,date" is the largest amount first, then the earliest date. */
export function parseSortSpec(text: unknown, allowed: readonly string[]): SortKey[] {
  const sort: SortKey[] = [];
  for (const part of typeof text === 'string' ? text.split(',') : []) {
    const desc = part.startsWith('-');
    const key = (desc ? part.slice(1) : part).trim();
    if (allowed.includes(key) && !sort.some(taken => taken.key === key)) sort.push({ key, desc });
  }
  return sort.slice(0, MOST_SORT_KEYS);
}

export function formatSortSpec(sort: readonly SortKey[]): string {
  return sort.map(({ key, desc }) => (desc ? `-${key}` : key)).join(',');
}

/**
 * The sort after a click on a column's title. A plain click sorts by that column alone, or turns the first
 * column round; an adding click (Shift) goes through added, reversed and removed.
 */
export function toggleSortKey(
  sort: readonly SortKey[],
  key: string,
  adding: boolean,
  defaultDesc: boolean,
): SortKey[] {
  const held = sort.find(entry => entry.key === key);
  const reversed = () => sort.map(entry => (entry === held ? { key, desc: !entry.desc } : entry));
  if (!adding) return held && held === sort[0] ? reversed() : [{ key, desc: defaultDesc }];
  if (!held) return [...sort.slice(0, MOST_SORT_KEYS - 1), { key, desc: defaultDesc }];
  if (held.desc === defaultDesc || sort.length === 1) return reversed();
  return sort.filter(entry => entry !== held);
}

/** Lines without a value stand last, whichever way a column is sorted. */
export function compareEmptyLast<Value>(
  a: Value,
  b: Value,
  compare: (a: Value, b: Value) => number,
  desc: boolean,
): number {
  if (!a === !b) return desc ? -compare(a, b) : compare(a, b);
  return a ? -1 : 1;
}
