/** The row that a key of a list goes to; null for any other key and in an empty list. */
export function listIndexByKey(key: string, index: number, count: number, pageRows?: number): number | null {
  const target = indexAfterKey(key, index, count, pageRows);
  return target === null || !count ? null : Math.max(0, Math.min(target, count - 1));
}

/**
 * The row that a key leads to, which may lie beyond the ends of the list. Without `pageRows` the page keys lead
 * nowhere.
 */
export function indexAfterKey(key: string, index: number, count: number, pageRows?: number): number | null {
  switch (key) {
    case 'ArrowDown':
      return index + 1;
    case 'ArrowUp':
      return index - 1;
    case 'PageDown':
      return pageRows === undefined ? null : index + pageRows;
    case 'PageUp':
      return pageRows === undefined ? null : index - pageRows;
    case 'Home':
      return 0;
    case 'End':
      return count - 1;
    default:
      return null;
  }
}
