import type { ListLine } from './report-view';

/**
 * Keeps what `tell` says of the rows. It is asked one row after the other, but only as far down as somebody looks: few
 * of 100,000 rows are ever in view.
 */
export function valuesAsAsked<Row extends ListLine, Value>(
  rows: readonly Row[],
  tell: (row: Row, place: number) => Value,
): (row: ListLine) => Value | undefined {
  const known = new Map<string, Value>();
  let place = 0;
  return ({ id }) => {
    for (let row = rows[place]; row && !known.has(id); row = rows[place]) {
      known.set(row.id, tell(row, place));
      place += 1;
    }
    return known.get(id);
  };
}
