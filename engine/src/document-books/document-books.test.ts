import type {
  BookSeries,
  DocumentBook,
  DocumentBooks,
} from '@zarvo/native-contract/books/document-books/document-books';
import { type BooksDatabase, run, values } from '@zarvo/service/database';
import { beforeEach, expect, test } from 'vitest';
import { type AnsweringBooks, answeringBooks } from '../../testing/answering-books';
import * as documents from '../documents/routes';
import { openSample } from '../sample/open-sample';
import { saveInvoice } from '../sample/save-invoice';
import { Change } from '../writing/change';
import * as documentBooks from './routes';

let database: BooksDatabase;
let books: AnsweringBooks;
let usedSeries: string;
let sales: string;
let cash: string;

// Everything is made anew for each test, so a test may rename or delete without regard to the
// others.
beforeEach(() => {
  const { masters, random, ...sample } = openSample();
  database = sample.database;
  books = answeringBooks(database, [documentBooks, documents]);
  const [item] = masters.items;
  const [party] = masters.customers;
  if (!item || !party) throw new Error('The sample has no masters.');
  const lines = [{ item, units: 1, batch: random.pick(item.batches) }];
  // The two bills take the numbers 1 and 2 of one series, so its next number is 3. The tests below
  // count on these figures.
  for (const date of ['2025-05-01', '2025-05-02']) {
    saveInvoice(new Change(database), masters, { type: 'SIN', date, payment: 'credit', party, lines });
  }
  const book = masters.book('SIN', item.category);
  usedSeries = book.series;
  sales = book.account;
  cash = masters.cash;
});

async function read(): Promise<DocumentBooks> {
  return (await books.read('document-books')).data;
}

/**
 * Reads again at each call, so an expectation sees what the last write left. It finds the series
 * by its id and the book through it, which still works after either is renamed.
 */
async function used(): Promise<{ book: DocumentBook; series: BookSeries }> {
  const { books: all, series } = await read();
  const own = series.find(one => one.id === usedSeries);
  const book = all.find(one => one.id === own?.book);
  if (!own || !book) throw new Error('The book is gone.');
  return { book, series: own };
}

/**
 * A book that is accepted as it stands. The changes come last and replace single fields, so a
 * refusal can be traced to the one field that a test altered.
 */
const newBook = (changes: object = {}) => ({
  invoice_type: 'SIN',
  description: 'Counter',
  account: sales,
  cash_account: cash,
  item_categories: [],
  trade_channel: 'retail',
  series: 'CTR-',
  start_number: 101,
  ...changes,
});

test('books come by kind, with their accounts and what their numbers are used for', async () => {
  const { books: all, voucher_books, series } = await read();
  const kinds = all.map(book => book.invoice_type);
  // A set keeps the order in which the kinds first appear, so this checks the order of the list as
  // well as its content.
  expect([...new Set(kinds)]).toEqual(['SIN', 'PIN', 'SR', 'PR', 'CNI', 'CNR', 'DNI', 'DNR', 'OPN', 'OSL']);
  expect(voucher_books).toContainEqual(expect.objectContaining({ voucher_types: ['CR', 'BR'] }));
  expect(series.filter(one => one.voucher_book)).toHaveLength(voucher_books.length);
  expect(await used()).toMatchObject({
    book: { account_name: 'Sales', cash_account_name: 'Cash', documents: 2 },
    series: { current_number: 3, last_number: 2, documents: 2 },
  });
});

test('a new book numbers from its start, and goes with its series', async () => {
  const { data: id } = await books.write('POST', 'document-books', newBook());
  const { series } = await read();
  expect(series.filter(one => one.book === id)).toMatchObject([{ series: 'CTR-', current_number: 101 }]);
  // An update takes the fields of the book alone, without series and start number. The empty cash
  // account is stored as null and must come back as an empty string.
  const { series: _, start_number: __, ...fields } = newBook({ description: 'Front desk', cash_account: '' });
  await books.write('PUT', `document-books/${id}`, fields);
  expect((await read()).books).toContainEqual(expect.objectContaining({ id, ...fields }));
  await books.write('DELETE', `document-books/${id}`);
  expect((await read()).series.some(one => one.book === id)).toBe(false);
});

test('no two documents get one number', async () => {
  const { book, series } = await used();
  // Sends the series as it was read at the start, with the changes laid over it. Each call
  // therefore also puts back whatever an earlier one changed.
  const change = (changes: object) =>
    books.write('PUT', `document-series/${series.id}`, { ...series, ...changes });
  // The last number used is 2, so 2 is refused as the next one and 3 would be the lowest allowed.
  await expect(change({ current_number: 2 })).rejects.toThrow('must be after 2, the last number used');
  await change({ current_number: 50, multi_key: 'A' });
  expect((await used()).series).toMatchObject({ current_number: 50, multi_key: 'A' });
  // Texts are compared without regard to case, so lower case makes no new series.
  const twin = newBook({ series: series.series.toLowerCase() });
  await expect(books.write('POST', 'document-books', twin)).rejects.toThrow('already has the series');
  const second = { book: book.id, series: series.series, current_number: 1, multi_key: '' };
  await expect(books.write('POST', 'document-series', second)).rejects.toThrow('already has the series');
  // With a "2" behind the same text, number 1 of the longer series would read like number 21 of
  // the shorter one.
  const longer = newBook({ series: `${series.series}2` });
  await expect(books.write('POST', 'document-books', longer)).rejects.toThrow('could be those of the series');

  // Its documents keep the text that they were numbered by.
  await change({ series: 'NEW-' });
  // The series is now called "NEW-", but its two bills still bear the old text, which keeps that
  // text taken for others.
  await expect(books.write('POST', 'document-series', second)).rejects.toThrow('already has the series');
  // The series itself may go back to its old text: only the texts of other series count against
  // it.
  await change({});
  // The book is inserted before its series is checked, so this proves that a refused request
  // leaves nothing of it behind.
  expect((await read()).books.some(one => one.description === 'Counter')).toBe(false);
});

test('what has documents stays and keeps its kind', async () => {
  const { book, series } = await used();
  const change = books.write('PUT', `document-books/${book.id}`, { ...book, invoice_type: 'OSL' });
  await expect(change).rejects.toThrow('its kind cannot be changed');
  // Deleting the book ends in the same refusal, because it deletes the series first and the series
  // has the documents.
  for (const path of [`document-books/${book.id}`, `document-series/${series.id}`]) {
    await expect(books.write('DELETE', path)).rejects.toThrow('has 2 documents and cannot be deleted');
  }
});

test('a series stays whose deleted bills are cancelled numbers of the GST return', async () => {
  const { book, series } = await used();
  for (const bill of values(database, 'SELECT id FROM invoice_master')) {
    await books.write('DELETE', `invoice/${bill}`);
  }
  // With no documents left the first check lets the series go, so the refusal below comes from the
  // cancelled numbers.
  expect((await used()).series.documents).toBe(0);
  for (const path of [`document-books/${book.id}`, `document-series/${series.id}`]) {
    await expect(books.write('DELETE', path)).rejects.toThrow('stand in the GST return as cancelled numbers');
  }
  // A company without a GSTIN files no return.
  run(database, "UPDATE company_info SET value = '' WHERE key = 'gstin'");
  await books.write('DELETE', `document-books/${book.id}`);
});

// Each case spoils one field of a good book. A plain string need only occur in the message, while
// the anchored pattern must match all of it. The last text has 13 characters where 11 are allowed.
test.each([
  [{ description: ' ' }, /^Enter a description\.$/],
  [{ account: '' }, 'Choose the account that its documents post to.'],
  [{ series: ' ' }, 'Enter the series.'],
  [{ invoice_type: 'PIN' }, 'Choose an account of the type Purchases or Expense'],
  [{ cash_account: 'nobody' }, 'Choose an account of the type Cash or Bank'],
  [{ item_categories: ['none'] }, 'meanwhile'],
  [{ start_number: 0 }, 'from 1'],
  [{ series: 'P&S-' }, 'The GST portal takes only'],
  [{ series: 'PEST/2025-26/' }, 'at most 11'],
])('refuses a book with %o', async (changes, sentence) => {
  await expect(books.write('POST', 'document-books', newBook(changes))).rejects.toThrow(sentence);
});

test('voucher series have no key, and receipts and payments may share a text', async () => {
  // The two books hold different voucher types, which is why both may have the series "V-" below,
  // but neither may have it twice.
  const [receipts, payments] = (await read()).voucher_books;
  const add = (book: string | undefined, multi_key = '') =>
    books.write('POST', 'document-series', {
      voucher_book: book,
      series: 'V-',
      current_number: 1,
      multi_key,
    });
  await expect(add(receipts?.id, 'A')).rejects.toThrow('Only the series of sale books');
  await add(receipts?.id);
  await add(payments?.id);
  await expect(add(receipts?.id)).rejects.toThrow('already has the series');
  await expect(add('')).rejects.toThrow('Choose the book');
});

test('a series that the GST portal refuses stays as it is, and suppliers’ papers are numbered by any text', async () => {
  const { series } = await used();
  const old = { ...series, series: 'PEST & SEED/25-26/' };
  // Written straight to the table, since the route would refuse to change a series to this text.
  run(database, 'UPDATE document_series SET series = ? WHERE id = ?', old.series, series.id);
  const change = (changes: object) =>
    books.write('PUT', `document-series/${series.id}`, { ...old, ...changes });
  // The text is sent unchanged, so only the number is judged. The next line changes the text and
  // is refused for it.
  await change({ current_number: 10 });
  await expect(change({ series: 'PEST & SEED/26-27/' })).rejects.toThrow('The GST portal takes only');
  // An account of an existing purchase book has a type that suits the kind, which leaves the text
  // as the only thing on trial.
  const account = (await read()).books.find(book => book.invoice_type === 'PIN')?.account;
  const purchases = { invoice_type: 'PIN', account, series: 'PURCHASES & MORE ' };
  await books.write('POST', 'document-books', newBook(purchases));
});
