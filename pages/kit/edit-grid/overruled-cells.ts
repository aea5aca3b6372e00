/*
 * Compares newest rows with what the user saw and typed, and tells of a cell that both sides have
 * changed, with the value that the edits replace.
 */
import type { OverruledValue } from '../form/overruled';
import { cellText, type EditGridColumn } from './column';
import { editedRows, overtakenBy, type RowEdits, type RowIdentity } from './row-edits';

interface OverruledCell extends OverruledValue {
  /** The key of the cell's row. */
  readonly row: string;
}

/** The cells where the user's edits replace what somebody else has set since, with what that was. */
export function overruledCells<Row extends object>(
  newest: readonly Row[],
  edits: RowEdits<Row>,
  identity: RowIdentity<Row>,
  columns: readonly EditGridColumn<Row>[],
): OverruledCell[] {
  const { rowKey, titleOf } = identity;
  const edited = new Map(editedRows(newest, edits, identity).map(row => [rowKey(row), row]));
  return newest.flatMap(row => {
    const key = rowKey(row);
    const own = edited.get(key);
    // A struck row is to be deleted whole, so none of its cells is told of.
    if (!own || edits.struck.has(key)) return [];
    const times = overtakenBy(row, edits.changed.get(key));
    return columns
      .filter(({ set, value }) => {
        const isSame = (a: Row, b: Row) => value(a) === value(b);
        // Seen n, typed s and newest w count as overtaken; earlier states are asked too, because
        // typing on makes w the seen value.
        const isOvertaken = times.some(
          ({ typed, seen, newest }) => !isSame(typed, seen) && !isSame(newest, seen),
        );
        // Where both sides have set the same value, nothing is replaced.
        return set && !isSame(own, row) && isOvertaken;
      })
      .map(column => ({
        row: key,
        label: `${column.title} of ${titleOf(row)}`,
        text: cellText(column, row),
      }));
  });
}
