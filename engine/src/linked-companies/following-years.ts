import type { ConsolidatedAccount } from '@zarvo/native-contract/books/linked-companies/consolidated-accounts';
import type { BooksDatabase } from '@zarvo/service/database';
import { addDays } from '@zarvo/values/calendar-date';
import { findBooks, type OtherBooks, readOtherBooks } from '../other-books/other-books';
import { presentRecord } from '../present-record';
import { compareLinked, type LinkedBooks, linkedBooks, usualLabel } from './company-databases';
import { listConsolidatedAccounts } from './consolidated-accounts';

export interface LinkedAccounts {
  databases: LinkedBooks[];
  accounts: ConsolidatedAccount[];
}

/** The linked accounts, with every year that came to be here after the linked ones: its accounts are the same. */
export function followingYears(database: BooksDatabase): LinkedAccounts {
  const accounts = listConsolidatedAccounts(database);
  const databases = linkedBooks(database);
  const known = findBooks(database);
  // What is added at the end is followed in its turn.
  for (const linked of databases) {
    const books = linked.books && nextBooks(linked.books, databases, known);
    if (!books) continue;
    let next = databases.find(({ path }) => path === books.path);
    if (!next) {
      const { path, error } = books;
      next = {
        id: path,
        path,
        label: usualLabel(books) || linked.entity,
        entity: linked.entity,
        books,
        error,
      };
      databases.push(next);
    }
    linkAccounts(accounts, linked, next);
  }
  return { databases: databases.sort(compareLinked), accounts };
}

/** One that can't be read doesn't tell its year: it may be the one that is missing, and the report has to say so. */
function nextBooks(
  { path, year }: OtherBooks,
  databases: readonly LinkedBooks[],
  known: readonly OtherBooks[],
): OtherBooks | undefined {
  if (!year.end) return undefined;
  const start = addDays(year.end, 1);
  const [company] = path.split('/');
  const own = known.filter(books => books.path.split('/')[0] === company);
  const next = own.find(books => books.year.start === start);
  if (next || own.some(books => books.year.start > start)) return next;
  const unread = own.find(
    books => !books.year.start && databases.every(linked => linked.path !== books.path),
  );
  return unread && { ...unread, year: { start, end: '' } };
}

/** An account that is linked there already, be it to another one, isn't counted twice. */
function linkAccounts(accounts: readonly ConsolidatedAccount[], from: LinkedBooks, to: LinkedBooks): void {
  const linked = new Set(
    accounts.flatMap(({ members }) =>
      members.flatMap(({ database_id, account_id }) => (database_id === to.id ? account_id : [])),
    ),
  );
  const missing = accounts.flatMap(({ members }) => {
    const last = members.find(({ database_id }) => database_id === from.id);
    return last && members.every(({ database_id }) => database_id !== to.id) ? [{ members, last }] : [];
  });
  if (!missing.length) return;
  const link = (present: (id: string) => string) => {
    for (const { members, last } of missing) {
      const account_id = present(last.account_id);
      if (account_id && linked.has(account_id)) continue;
      members.push({ database_id: to.id, account_id, not_created: account_id === '' });
    }
  };
  if (to.error || !to.books) link(id => id);
  else readOtherBooks(to.books.file, books => link(id => (id && presentRecord(books, 'account', id)) || ''));
}
