/** The rows without those under a folded group; rows above the first group always show. */
export function visibleRows<Row>(
  rows: readonly Row[],
  isGroup: (row: Row) => boolean,
  isFolded: (row: Row) => boolean,
): readonly Row[] {
  let hidden = false;
  return rows.filter(row => {
    if (!isGroup(row)) return !hidden;
    hidden = isFolded(row);
    return true;
  });
}

/** The group heading that a row stands under; -1 without one. */
export function groupAbove<Row>(rows: readonly Row[], index: number, isGroup: (row: Row) => boolean): number {
  return rows.slice(0, index).findLastIndex(isGroup);
}
