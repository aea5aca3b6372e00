import type { ReadLine } from '@zarvo/native-contract/books/bill-reads/bill-reads';
import { type BooksDatabase, values } from '@zarvo/service/database';

/** A batch that the item has already is meant, whichever way it was read; else the line says what is unclear. */
export function withKnownBatch(database: BooksDatabase, line: ReadLine): ReadLine {
  const { item_id: item, batch, other_batch: other, note } = line;
  if (!batch) return line;
  const signs = [batch, other || batch].map(signsOf);
  const [known, another] = values<string>(database, NUMBERS, item).filter(number =>
    signs.includes(signsOf(number)),
  );
  if (known && !another) return { ...line, batch: known, other_batch: '' };
  return other
    ? { ...line, note: `${note} Unclear on the photo: batch, ${batch} or ${other}.`.trim() }
    : line;
}

const NUMBERS = 'SELECT DISTINCT upper(trim(number)) FROM stock_batches WHERE item = ?';

/** Fewer look alike than in names: 2410B may be the second lot of 2410, and no 24108. */
function signsOf(batch: string): string {
  return batch.toUpperCase().replaceAll('O', '0').replace(/[IL]/g, '1');
}
