import type { PlacedWord } from '../page/level';
import { type ColumnKind, kindOf } from './headings';

export interface Column {
  left: number;
  right: number;
  heading: string;
  kind: ColumnKind | '';
}

/** In the order in which they are read: two lines of a heading stand above each other. */
export function headed(words: PlacedWord[]): Pick<Column, 'heading' | 'kind'> {
  const heading = inReadingOrder(words)
    .map(({ text }) => text)
    .join(' ');
  return { heading, kind: kindOf(heading) };
}

export function inReadingOrder(words: PlacedWord[]): PlacedWord[] {
  return words.toSorted((a, b) => (Math.abs(a.y - b.y) > a.height / 2 ? a.y - b.y : a.left - b.left));
}

/** Whether one stands over the other. */
export function overlaps(
  a: Pick<PlacedWord, 'left' | 'right'>,
  b: Pick<PlacedWord, 'left' | 'right'>,
): boolean {
  return a.left < b.right && a.right > b.left;
}

/** The column that a word lies in, or else nearest to. */
export function columnAt(
  columns: Column[],
  { left, right }: Pick<PlacedWord, 'left' | 'right'>,
): Column | undefined {
  let nearest: { column: Column; distance: number } | undefined;
  for (const column of columns) {
    const overlap = Math.min(right, column.right) - Math.max(left, column.left);
    const distance = overlap > 0 ? -overlap : Math.max(column.left - right, left - column.right);
    if (!nearest || distance < nearest.distance) nearest = { column, distance };
  }
  return nearest?.column;
}
