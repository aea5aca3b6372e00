import { useLayoutEffect, useMemo, useRef } from 'react';
import type { EditGridProps } from './edit-grid-props';

/** The row under the cursor, as it was last drawn. */
interface DrawnRow<Row> {
  readonly visit: number;
  readonly row: Row | undefined;
  readonly index: number;
  /** The row has changed since the cursor came. */
  readonly isHeld: boolean;
}

interface Cursor {
  /** The place that the cursor was sent to; the row may have moved since. */
  readonly row: number;
  readonly key?: string | undefined;
  /** The number of the cursor's stay in this row: a save may give the row another key. */
  readonly visit: number;
}

/**
 * The rows as the grid shows them. A row that was changed or saved stays where it is while the cursor is in it, though
 * by its new texts it stands elsewhere in the order, or isn't found any more. Otherwise the next key, which is meant
 * for this row, would reach the one that has moved up. `hasKeys` is false while the user is at other fields of the
 * screen, such as Find.
 */
export function useHeldRow<Row>(props: EditGridProps<Row>, cursor: Cursor, hasKeys: boolean): readonly Row[] {
  const { rows, allRows = rows, reorder = false } = props;
  const at = placeOf(props, cursor);
  const isLeftOut = at < 0 && cursor.key !== undefined;
  const row = isLeftOut ? allRows.find(one => props.rowKey(one) === cursor.key) : rows[at];
  // A ref and not a state: with a state, each key would draw the whole grid twice.
  const drawn = useRef<DrawnRow<Row>>({ visit: -1, row: undefined, index: -1, isHeld: false });
  const here = { visit: cursor.visit, row, index: at, isHeld: false };
  const now = hasKeys && !reorder ? drawnAgain(drawn.current, here) : here;
  useLayoutEffect(() => {
    drawn.current = now;
  });

  const { isHeld, index } = now;
  return useMemo(() => {
    if (!isHeld || row === undefined || at === index) return rows;
    return (at < 0 ? rows : rows.toSpliced(at, 1)).toSpliced(index, 0, row);
  }, [rows, row, at, isHeld, index]);
}

function placeOf<Row>({ rows, rowKey }: EditGridProps<Row>, { row, key }: Cursor): number {
  if (key === undefined) return -1;
  const there = rows[row];
  return there !== undefined && rowKey(there) === key ? row : rows.findIndex(one => rowKey(one) === key);
}

function drawnAgain<Row>(before: DrawnRow<Row>, now: DrawnRow<Row>): DrawnRow<Row> {
  if (before.visit !== now.visit || before.index < 0) return now;
  // The row may be gone for a moment while the screen waits for the answer to a save.
  if (now.row === undefined) return before;
  const isHeld = before.isHeld || before.row !== now.row;
  return isHeld ? { ...now, index: before.index, isHeld } : now;
}
