import type { ReadItem } from './read-page';

/** On fewer lines "12" beside "12" may well be an offer. */
const FEWEST = 3;

/**
 * Nobody gives away as much as he sells on every line: then the heading of the free goods stands over another column,
 * which has the billed quantities once more.
 */
export function withoutRepeated(items: ReadItem[]): ReadItem[] {
  const isEach = items.every(item => repeatsQuantity(item));
  return items.map(item => {
    const { row, texts, figures, roles } = item;
    if (!repeatsQuantity(item)) return item;
    const without = { ...item, row: { ...row, free: row.free - figures.quantity } };
    if (roles.quantity.kind === 'free') return without;
    const marked = { ...texts, unclear: [...texts.unclear, 'free goods'] };
    const isBilled = !row.figures.has(roles.quantity) || (isEach && items.length >= FEWEST);
    if (isBilled) return { ...without, texts: marked };
    return isEach ? { ...item, texts: marked } : item;
  });
}

function repeatsQuantity({ row, figures }: ReadItem): boolean {
  return [...row.figures].some(
    ([{ kind }, { value }]) => kind === 'free' && value > 0 && value === figures.quantity,
  );
}
