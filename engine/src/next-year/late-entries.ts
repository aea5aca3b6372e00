import { Worker } from 'node:worker_threads';
import type { OpeningDifference } from '@zarvo/native-contract/books/next-year/last-year';
import { type BooksDatabase, openReadOnly, tuples } from '@zarvo/service/database';
import { formatDate, formatMoney } from '@zarvo/values/format';
import { compareCodeOrder } from '@zarvo/values/text-order';
import Database from 'better-sqlite3';
import { rupees, units } from '../figures/amounts';
import { goodsNumberInSql } from '../figures/goods-number';
import { itemsByName } from '../figures/items-by-name';
import { findLastYear } from '../other-books/last-year';
import { findOwnYears, type OtherBooks, readOtherBooks } from '../other-books/other-books';
import { workerScript } from '../threads/worker-script';
import { Change } from '../writing/change';
import { type ClosedKinds, carryOver, closedKinds, closeYear, closingChoice, hasAll } from './carry-over';
import { followedYear } from './followed-year';

/** What last year closes with, where these books don't have all of it yet. */
export interface LateEntries {
  closed: ClosedKinds;
  /** Which openings would change, and how, where the user is asked first: in books that don't know what they got. */
  differences: OpeningDifference[];
}

export interface LastYearLook {
  /** The file of last year's books; empty where they aren't on this computer. */
  file: string;
  /** The books of the years before that one, the newest first. */
  earlier: string[];
  late: LateEntries | null;
}

export interface LookTask {
  /** The books of the new year. */
  books: string;
  /** Whether the user has just answered what these books ask once: then they follow without a question. */
  isAnswer: boolean;
}

/** Looks for late entries in a thread of its own. */
export function lookInThread(task: LookTask): Promise<LastYearLook> {
  return new Promise((resolve, reject) => {
    const worker = new Worker(workerScript('last-year-worker'), { workerData: task });
    worker.once('message', resolve);
    worker.once('error', reject);
    worker.once('exit', () => reject(new Error('The look at last year ended before it was done.')));
  });
}

export function lookAtLastYear({ books: file, isAnswer }: LookTask): LastYearLook {
  const books = openReadOnly(file);
  try {
    const last = findLastYear(books);
    const found = { file: last?.file ?? '', earlier: last ? yearsBefore(books, last) : [] };
    const isAsking = followedYear(books).question !== 'none';
    if (!last || last.error || (isAsking && !isAnswer)) return { ...found, late: null };
    return { ...found, late: readOtherBooks(last.file, old => lateEntries(books, old, !isAnswer)) };
  } finally {
    books.close();
  }
}

function yearsBefore(books: BooksDatabase, last: OtherBooks): string[] {
  return findOwnYears(books)
    .filter(({ year, error }) => !error && year.start < last.year.start)
    .sort((a, b) => compareCodeOrder(b.year.start, a.year.start))
    .map(({ file }) => file);
}

function lateEntries(books: BooksDatabase, old: BooksDatabase, mayAsk: boolean): LateEntries | null {
  // The old year is read as it was at one moment, whatever is saved there meanwhile.
  return old.transaction(() => {
    const closed = closedKinds(closeYear(old, closingChoice(books, old)));
    if (hasAll(books, closed)) return null;
    const asks = mayAsk && followedYear(books).kinds.length === 0;
    return { closed, differences: asks ? differencesFrom(books, old, closed) : [] };
  })();
}

/** Finds the openings that would change, by carrying over into a copy that nobody keeps. */
function differencesFrom(books: BooksDatabase, old: BooksDatabase, closed: ClosedKinds): OpeningDifference[] {
  const copy = new Database(inMemory(books));
  try {
    const before = openings(copy);
    copy.transaction(() => carryOver(new Change(copy), old, closed))();
    const after = openings(copy);
    return [...new Set([...before.keys(), ...after.keys()])].flatMap(name => {
      const [opening = '—', closing = '—'] = [before.get(name), after.get(name)];
      return opening === closing ? [] : [{ name, opening, closing }];
    });
  } finally {
    copy.close();
  }
}

const JOURNAL_MODE = [18, 19];

/** Copies the books into memory, where a database can't have the write-ahead log that the file's header speaks of. */
function inMemory(books: BooksDatabase): Buffer {
  const bytes = books.serialize();
  for (const place of JOURNAL_MODE) bytes[place] = 1;
  return bytes;
}

const BALANCES = `SELECT display_name, opening_balance, opening_balance_type FROM accounts_master
  WHERE opening_balance <> 0 ORDER BY display_name COLLATE NOCASE`;
const STOCK =
  'SELECT item, sum(quantity) FROM inventory_opening_lots GROUP BY item HAVING sum(quantity) <> 0';
const GOODS = `SELECT movement_date, ${goodsNumberInSql('goods')}, sum(quantity_change) FROM inventory_movements goods
  WHERE movement_date < (SELECT value FROM company_info WHERE key = 'fy_start_date') GROUP BY 1, 2`;
const CHEQUES = "SELECT cheque_number FROM issued_cheques WHERE cleared_date = '' AND cancelled_date = ''";

/** The figure of each opening, by what the user knows it by. */
function openings(database: BooksDatabase): Map<string, string> {
  const items = new Map(itemsByName(database).map(({ id, name }) => [id, name]));
  return new Map([
    ...tuples<[string, number, string]>(database, BALANCES).map(
      ([name, balance, side]) =>
        [name, `${formatMoney(rupees(balance))} ${side === 'credit' ? 'Cr' : 'Dr'}`] as const,
    ),
    ...tuples<[string, number]>(database, STOCK).map(
      ([item, quantity]) => [items.get(item) ?? '', `${units(quantity)} units`] as const,
    ),
    ...tuples<[string, string, number]>(database, GOODS).map(
      ([date, reference, quantity]) =>
        [
          `Goods of ${formatDate(date)} ${reference}`.trim(),
          `${units(quantity)} wait for their bill`,
        ] as const,
    ),
    ...tuples<[string]>(database, CHEQUES).map(
      ([number]) => [`Cheque ${number}`, 'waits for the bank'] as const,
    ),
  ]);
}
