import { type BooksDatabase, value } from '@zarvo/service/database';
import { AREAS } from '../src/areas';
import type { Masters } from '../src/sample/masters';
import { openSample } from '../src/sample/open-sample';
import type { Random } from '../src/sample/random';
import { type AnsweringBooks, answeringBooks } from './answering-books';
import { BillPage } from './bill-page';

export interface SampleShop {
  database: BooksDatabase;
  masters: Masters;
  random: Random;
  books: AnsweringBooks;
  page: BillPage;
  /** The party's balance in paise, above zero in debit, without its opening. */
  balance(account: string): number;
  /** The units of an item in stock. */
  stock(item: string): number;
}

/** Books with parties and items, but no document yet, and somebody who types into them. */
export function sampleShop(): SampleShop {
  const { database, masters, random } = openSample();
  return shopWith(database, masters, random);
}

/** Somebody who types into these books. */
export function shopWith(database: BooksDatabase, masters: Masters, random: Random): SampleShop {
  const books = answeringBooks(database, AREAS, new Date(2025, 8, 12, 10, 30));
  const number = (sql: string, id: string) => Number(value(database, sql, id));
  return {
    database,
    masters,
    random,
    books,
    page: new BillPage(books, masters, random),
    balance: account => number('SELECT total(debit) - total(credit) FROM ledger WHERE account = ?', account),
    stock: item => number('SELECT total(quantity) / 1000 FROM stock_moves WHERE item = ?', item),
  };
}
