import type { PrintedPage, ReadItem, ReadPage } from './read-page';
import type { PrintedSum } from './sums';

/** Fewer could as well be the same goods billed twice. */
const FEWEST_SAME = 2;

/** The lines of all photos in order, once each where photos overlap. */
export function joinItems(pages: ReadPage[]): ReadItem[] {
  const all: ReadItem[] = [];
  for (const { items } of pages) all.push(...items.slice(countShared(all, items)));
  return all;
}

/** The same for what stands under the lines. */
export function joinSums(pages: PrintedPage[]): PrintedSum[] {
  const all: PrintedSum[] = [];
  for (const { sums } of pages) {
    const before = [...all];
    const isNew = ({ kind, amount }: PrintedSum) =>
      !before.some(sum => sum.kind === kind && sum.amount === amount);
    all.push(...sums.filter(isNew));
  }
  return all;
}

function countShared(before: ReadItem[], items: ReadItem[]): number {
  for (let count = Math.min(before.length, items.length); count >= FEWEST_SAME; count--) {
    const end = before.slice(-count);
    if (end.every((item, index) => isSame(item, items[index]))) return count;
  }
  return 0;
}

function isSame(a: ReadItem, b: ReadItem | undefined): boolean {
  return (
    b !== undefined && a.figures.amount === b.figures.amount && a.figures.quantity === b.figures.quantity
  );
}
