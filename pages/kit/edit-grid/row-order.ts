import { type EditGridColumn, isRefusal } from './column';
import { parseWholeNumber } from './whole-number';

/** A row of a list whose order the user keeps. */
interface PlacedRow {
  id: string;
  /** The row's place in the list, from 1. */
  position: number;
}

/** The order after the grid has swapped two rows, or after a row was given another position. */
export function orderAfter(rows: readonly PlacedRow[], after: readonly PlacedRow[]): string[] {
  const order = after.map(({ id }) => id);
  const from = after.findIndex((row, index) => row.id === rows[index]?.id && row.position !== index + 1);
  const moved = after[from];
  if (!moved) return order;
  const others = order.toSpliced(from, 1);
  return others.toSpliced(Math.min(moved.position, order.length) - 1, 0, moved.id);
}

/** The column in which a row's place can be typed. */
export function positionColumn<Row extends PlacedRow>(): EditGridColumn<Row> {
  return {
    key: 'position',
    title: 'Order',
    width: '4.5rem',
    numeric: true,
    edit: 'number',
    value: ({ position }) => String(position),
    set: (row, text) => {
      const position = parseWholeNumber(text, { min: 1, label: 'order' });
      return isRefusal(position) ? position : { ...row, position };
    },
  };
}
