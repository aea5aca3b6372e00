import { existsSync } from 'node:fs';
import { copyFile, link } from 'node:fs/promises';
import { remove } from '@zarvo/service/held-files';

/**
 * Somebody may still get out of damaged books what no backup has, so they stay under another name, with the journal
 * that holds what was saved last. A second name needs no reading, which a failing disk may refuse.
 */
export async function keepDamaged(books: string, kept: string): Promise<void> {
  for (const companion of ['', '-wal']) {
    await remove(kept + companion);
    if (!existsSync(books + companion)) continue;
    await link(books + companion, kept + companion).catch(() =>
      copyFile(books + companion, kept + companion),
    );
  }
}
