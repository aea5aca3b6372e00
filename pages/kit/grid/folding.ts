/** The rows without those under a folded group, groups within it too; rows above the first group always show. */
export function visibleRows<Row>(
  rows: readonly Row[],
  isGroup: (row: Row) => boolean,
  isFolded: (row: Row) => boolean,
  groupLevel: (group: Row) => number,
): readonly Row[] {
  let foldedLevel = Number.POSITIVE_INFINITY;
  return rows.filter(row => {
    const level = isGroup(row) ? groupLevel(row) : Number.POSITIVE_INFINITY;
    if (level > foldedLevel) return false;
    if (isGroup(row)) foldedLevel = isFolded(row) ? level : Number.POSITIVE_INFINITY;
    return true;
  });
}

/** The group heading that a row stands under; -1 without one. */
export function groupAbove<Row>(rows: readonly Row[], index: number, isGroup: (row: Row) => boolean): number {
  return rows.slice(0, index).findLastIndex(isGroup);
}
