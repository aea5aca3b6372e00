/** The place of a cell by its row and column. */
export interface Cell {
  row: number;
  column: number;
}

/** The nearest cell that may be edited, reading on over the ends of rows; null when there is none that way. */
export function nextEditableCell(
  from: Cell,
  step: 1 | -1,
  rowCount: number,
  columnCount: number,
  isEditable: (cell: Cell) => boolean,
): Cell | null {
  let place = from.row * columnCount + from.column + step;
  for (; place >= 0 && place < rowCount * columnCount; place += step) {
    const cell = { row: Math.floor(place / columnCount), column: place % columnCount };
    if (isEditable(cell)) return cell;
  }
  return null;
}

/** The rows with one moved up (−1) or down; unchanged at either end. */
export function swapRows<Row>(rows: readonly Row[], index: number, step: 1 | -1): Row[] {
  const [moved, neighbour] = [rows[index], rows[index + step]];
  if (moved === undefined || neighbour === undefined) return [...rows];
  return rows.with(index, neighbour).with(index + step, moved);
}
