import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import { type BooksDatabase, row, tuples, values } from '@zarvo/service/database';
import { openBooks } from '../src/books-file';
import { readLots } from '../src/opening-stock/read-lots';
import { replaceLots } from '../src/opening-stock/save-lots';
import type { Masters } from '../src/sample/masters';
import type { Random } from '../src/sample/random';
import { changeBooks, type DEED_NAMES } from '../src/sample/random-change';
import { Change } from '../src/writing/change';
import { closedAccounts, openedAccounts } from './follow-year';
import { startEngine } from './test-engine';

export const FOLLOW = '/api/zarvo/last-year/follow';
const LONGEST_LIFE_MS = 400;

/** One year of a company, as it lies on the main device, and what somebody has corrected of its openings. */
export class YearInUse {
  readonly file: string;
  readonly #corrected = new Map<string, number>();

  constructor(readonly folder: string) {
    mkdirSync(folder, { recursive: true });
    writeFileSync(join(folder, 'installation.json'), '{}');
    this.file = join(folder, 'data.db');
  }

  write<Result>(work: (books: BooksDatabase) => Result): Result {
    const books = openBooks(this.file);
    try {
      return work(books);
    } finally {
      books.close();
    }
  }

  /** A few documents of any kind are saved, changed and deleted. */
  live(masters: Masters, random: Random, deeds: typeof DEED_NAMES): void {
    this.write(books => {
      for (let count = 0; count < 4; count++) changeBooks(books, masters, random, random.pick(deeds));
    });
  }

  /** A balance by some paise, and a batch by some thousandths of a unit, as no late entry happens to change them. */
  correctOpenings(random: Random): void {
    this.write(books => {
      const change = new Change(books);
      const name = random.pick([...openedAccounts(books).keys()]);
      const amount = random.between(1, 99_999);
      const opening = (openedAccounts(books).get(name) ?? 0) + amount;
      const account = row<{ id: string }>(
        books,
        'SELECT id FROM accounts_master WHERE display_name = ?',
        name,
      );
      change.update('accounts_master', account?.id ?? '', {
        opening_balance: Math.abs(opening),
        opening_balance_type: opening < 0 ? 'credit' : 'debit',
      });
      this.#note(name, amount);

      const item = random.pick(values<string>(books, 'SELECT DISTINCT item FROM inventory_opening_lots'));
      const [lot, ...others] = readLots(books, item).lots;
      if (!lot) return;
      const more = random.between(1, 99_999);
      replaceLots(change, item, [{ ...lot, quantity: (lot.quantity * 1000 + more) / 1000 }, ...others]);
      this.#note(item, more);
    });
  }

  /** Opens the year, which begins to follow the one before, and ends its engine at some moment of that. */
  async killWhileFollowing(): Promise<void> {
    const engine = await startEngine({ folder: this.folder });
    const answer = engine.call('POST', FOLLOW, {}).catch(() => undefined);
    await pause(Math.random() * LONGEST_LIFE_MS);
    await engine.kill();
    await answer;
  }

  /** Each opening without what was corrected by hand, beside what the year before closes with. */
  openingsBeside(before: YearInUse) {
    const figures = (found: Iterable<[string, number]>) => [...found].filter(([, figure]) => figure).sort();
    const stock = (books: BooksDatabase, moves: string) =>
      tuples<[string, number]>(books, `SELECT item, sum(quantity) FROM ${moves} GROUP BY item`);
    const opened = this.write(books => [
      ...openedAccounts(books),
      ...stock(books, "stock_moves WHERE kind = 'opening'"),
    ]);
    return {
      opened: figures(opened.map(([of, figure]) => [of, figure - (this.#corrected.get(of) ?? 0)])),
      closed: before.write(books => figures([...closedAccounts(books), ...stock(books, 'stock_moves')])),
    };
  }

  #note(of: string, figure: number): void {
    this.#corrected.set(of, (this.#corrected.get(of) ?? 0) + figure);
  }
}
