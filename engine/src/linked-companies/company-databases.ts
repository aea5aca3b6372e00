/*
 * Keeps the list of other books that are linked to these ones and opens them for reading. A stored
 * link holds only a label, a path and a business; where the books are, their year and whether they
 * can be read is looked up through findBooks on each call. Reports and account lists start from
 * linkedBooks and pass one of its entries to readLinkedBooks, while changes go through
 * databaseRow, which checks the fields.
 */
import { readFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import type {
  CompanyBook,
  CompanyDatabase,
  DatabaseAccount,
} from '@zarvo/native-contract/books/linked-companies/company-databases';
import { type BooksDatabase, row, rows } from '@zarvo/service/database';
import { Refusal, wrongField } from '@zarvo/service/refusal';
import { singleSpaced } from '@zarvo/values/format';
import { yearSpan } from '@zarvo/values/months';
import { isRecord } from '@zarvo/values/record';
import { compareCodeOrder } from '@zarvo/values/text-order';
import { findBooks, mayRead, type OtherBooks, readOtherBooks } from '../other-books/other-books';
import type { Change } from '../writing/change';

type DatabaseFields = Pick<CompanyDatabase, 'label' | 'path' | 'entity'>;
export type StoredDatabase = Pick<CompanyDatabase, 'id'> & DatabaseFields;

/** A linked database with the books that it names, where they are on this computer and may be read. */
export interface LinkedBooks extends StoredDatabase {
  /**
   * Undefined when no books with the stored path are found; error then says why.
   */
  books: OtherBooks | undefined;
  /** Why they can't be read; empty when they can. */
  error: string;
}

export function listCompanyBooks(database: BooksDatabase): CompanyBook[] {
  return findBooks(database).map(books => ({
    path: books.path,
    company_name: books.company,
    start_date: books.year.start,
    end_date: books.year.end,
    here: books.isHere,
    backup: false,
    copy: isCopy(books.file),
    error: books.error,
  }));
}

export function linkedBooks(database: BooksDatabase): LinkedBooks[] {
  const found = new Map(findBooks(database).map(books => [books.path, books]));
  // Sorted here and not in SQL, because the year comes from the books and not from the table.
  return rows<StoredDatabase>(database, 'SELECT id, label, path, entity FROM company_databases')
    .map(stored => {
      const books = found.get(stored.path);
      return { ...stored, books, error: books ? books.error : missingError(database, stored.path) };
    })
    .sort((a, b) => compareLinked(a, b));
}

export function listCompanyDatabases(database: BooksDatabase): CompanyDatabase[] {
  // The dates are empty for a link whose books aren't found, so the list still shows it.
  return linkedBooks(database).map(({ books, ...stored }) => ({
    ...stored,
    start_date: books?.year.start ?? '',
    end_date: books?.year.end ?? '',
  }));
}

/** Its books alone are opened, never a file that somebody names. */
export function readLinkedBooks<Result>(
  { label, path, books, error }: LinkedBooks,
  read: (books: BooksDatabase) => Result,
): Result {
  // The message starts with the label, or with the path where there is none, so that the user sees
  // which of several databases failed.
  if (!books || error) throw new Refusal(409, `${label || path}: ${error}`);
  return readOtherBooks(books.file, read);
}

export function listDatabaseAccounts(database: BooksDatabase, id: string): DatabaseAccount[] {
  const linked = linkedBooks(database).find(one => one.id === id);
  if (!linked) throw gone();
  return readLinkedBooks(linked, books =>
    rows<DatabaseAccount>(
      books,
      `SELECT accounts_master.id, display_name AS name, account_types.name AS type
       FROM accounts_master JOIN account_types ON account_types.id = account_type
       ORDER BY display_name COLLATE NOCASE`,
    ),
  );
}

export function createCompanyDatabase(change: Change, fields: DatabaseFields): string {
  return change.insert('company_databases', databaseRow(change.database, fields));
}

/** Books that have left this computer may keep their link. */
export function updateCompanyDatabase(change: Change, id: string, fields: DatabaseFields): void {
  // The saved path tells databaseRow whether the user chose other books or only changed the label
  // or business.
  const saved = row<{ path: string }>(change.database, 'SELECT path FROM company_databases WHERE id = ?', id);
  if (!saved) throw gone();
  change.update('company_databases', id, databaseRow(change.database, fields, saved.path));
}

export function removeCompanyDatabase(change: Change, id: string): void {
  // The links to accounts in these books go first, as they would name a database that is gone.
  change.deleteWhere('consolidated_account_members', { database_id: id });
  change.delete('company_databases', id);
}

function missingError(database: BooksDatabase, path: string): string {
  // Separates books that are absent from books that this account may not read.
  return mayRead(database, path)
    ? 'These books are not on this computer.'
    : 'Only the account that owns these books may read them.';
}

function databaseRow(database: BooksDatabase, fields: DatabaseFields, savedPath?: string) {
  const [label, entity] = [singleSpaced(fields.label), singleSpaced(fields.entity)];
  if (!entity) throw wrongField('entity', 'Enter the business that these books belong to.');
  const books = findBooks(database).find(({ path }) => path === fields.path);
  // A new link has no saved path, so its path is checked in any case. An unchanged path skips both
  // checks: the second would find the link's own row and refuse every edit.
  if (fields.path !== savedPath) {
    if (!books) throw wrongField('path', 'Choose books that are on this computer.');
    // An account ticked in both would have all its postings twice.
    if (row(database, 'SELECT 1 FROM company_databases WHERE path = ?', fields.path)) {
      throw wrongField('path', 'These books are in the list already.');
    }
  }
  // A typed label wins, then year and company, then the business, which is never empty here.
  return { path: fields.path, entity, label: label || usualLabel(books) || entity };
}

/** The year first: a narrow column cuts the end. */
export function usualLabel(books: OtherBooks | undefined): string {
  if (!books) return '';
  const { start, end } = books.year;
  return `${yearSpan(start, end)} ${books.company}`.trim();
}

export function compareLinked(a: LinkedBooks, b: LinkedBooks): number {
  // Orders by business without regard to case, then by start date. The line break sorts before
  // letters and spaces, so all years of "AB" come before "AB C". Books that aren't found read
  // "undefined" in place of the date and stand after the dated ones.
  const [first, second] = [a, b].map(({ entity, books }) => `${entity.toUpperCase()}\n${books?.year.start}`);
  return compareCodeOrder(first ?? '', second ?? '');
}

/** A device that isn't the main one has copies of backups, which nobody writes in. */
function isCopy(file: string): boolean {
  try {
    const record: unknown = JSON.parse(readFileSync(join(dirname(file), 'installation.json'), 'utf8'));
    // Only an explicit false marks a copy. A record that is missing or isn't valid JSON ends in
    // the catch and counts as no copy.
    return isRecord(record) && record.writable === false;
  } catch {
    return false;
  }
}

function gone(): Refusal {
  // Returned and not thrown, so that "throw gone()" at the caller lets TypeScript see that the
  // value exists afterwards.
  return new Refusal(404, 'This company database was deleted meanwhile. Choose another.');
}
