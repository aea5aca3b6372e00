/*
 * Reads the linked companies' books and gathers, for each consolidated account, one record per
 * member account and set of books, in the form that the joining of years takes. Books without a
 * member account, or whose year is known to begin after the period, aren't opened. Within one set
 * of books the openings come first, then the check for accounts that are gone, then the
 * statements, and last the caller's own look. At the end a difference between openings is turned
 * from signed paise into rupees with a credit flag.
 */
import type { ConsolidatedAccount } from '@zarvo/native-contract/books/linked-companies/consolidated-accounts';
import type { OpeningDifference } from '@zarvo/native-contract/books/reports/interest/consolidated';
import type { BooksDatabase } from '@zarvo/service/database';
import { Refusal } from '@zarvo/service/refusal';
import { addDays, laterDate } from '@zarvo/values/calendar-date';
import { type AccountStatement, openingBalances } from '../../figures/account-rows';
import { rupees } from '../../figures/amounts';
import { type Period, yearBounds } from '../../figures/year-bounds';
import { type LinkedBooks, readLinkedBooks } from '../../linked-companies/company-databases';
import type { LinkedAccounts } from '../../linked-companies/following-years';
import type { YearDifference, YearOfAccount } from './joined-years';

type ReadStatements<Row> = (
  books: BooksDatabase,
  accounts: readonly string[],
  period: Period,
) => AccountStatement<Row>[];

export interface LinkedYears<Row> {
  databases: LinkedBooks[];
  /** By linked account. */
  years: Map<string, YearOfAccount<Row>[]>;
}

/**
 * What the linked books say of these accounts, each opened once. One that can't be read stops the report: a statement
 * without it would be a wrong one. `look` sees every set of books while it is open.
 */
export function readLinkedYears<Row>(
  { databases: linkedBooks, accounts }: LinkedAccounts,
  period: Period,
  read: ReadStatements<Row>,
  look: (books: BooksDatabase, linked: LinkedBooks) => void = () => undefined,
): LinkedYears<Row> {
  const wanted = new Set(accounts.flatMap(({ members }) => members.map(member => member.database_id)));
  // Books whose year isn't known yet stay in: only opening them tells it.
  const databases = linkedBooks.filter(
    ({ id, books }) => wanted.has(id) && (!books || books.year.start <= period.end),
  );
  // An account starts with an empty list, so it has an entry even where no books reach into the
  // period.
  const years = new Map<string, YearOfAccount<Row>[]>(accounts.map(({ id }) => [id, []]));
  for (const linked of databases) {
    const members = accounts.flatMap(({ id, members }) =>
      members
        .filter(member => member.database_id === linked.id)
        .map(({ account_id }) => ({ linkedAccount: id, account: account_id })),
    );
    // The statements of all members in these books come from one read, which is why their accounts
    // are gathered first.
    readLinkedBooks(linked, books => {
      const year = yearBounds(books);
      const ids = members.map(({ account }) => account);
      const recorded = openingBalances(books, ids, year.start);
      // This must stand before the openings are used: below, a missing one would quietly count as
      // 0.
      refuseGoneAccounts(accounts, linked, recorded);
      // Of a year before the period only its closing counts.
      const from = period.start > year.end ? addDays(year.end, 1) : laterDate(period.start, year.start);
      // For a year from 2023-04-01 to 2024-03-31 and a period from 2024-06-01 the reading starts
      // on 2024-04-01, so that the statement's opening is that year's closing. `before` is then
      // all that the year moved, and a year that begins within the period gets 0.
      const statements = new Map(
        read(books, ids, { start: from, end: period.end }).map(statement => [statement.account, statement]),
      );
      for (const { linkedAccount, account } of members) {
        const opening = recorded.get(account) ?? 0;
        const statement = statements.get(account);
        years.get(linkedAccount)?.push({
          database: linked.id,
          entity: linked.entity,
          year,
          recorded: opening,
          before: (statement?.opening ?? opening) - opening,
          rows: statement?.rows ?? [],
        });
      }
      look(books, linked);
    });
  }
  return { databases, years };
}

/** An account may have been merged into another one since: a statement without it would be a wrong one, too. */
function refuseGoneAccounts(
  accounts: readonly ConsolidatedAccount[],
  { id, label }: LinkedBooks,
  found: ReadonlyMap<string, number>,
): void {
  // A member without an account id can't be gone, so it is passed over.
  const gone = accounts.find(({ members }) =>
    members.some(member => member.database_id === id && member.account_id && !found.has(member.account_id)),
  );
  if (!gone) return;
  throw new Refusal(
    409,
    `${gone.name}: its account in ${label} was deleted or merged meanwhile. Choose it again by Setup, Edit.`,
  );
}

export function openingDifference(difference: YearDifference): OpeningDifference {
  const { database, entity, recorded, expected } = difference;
  // An opening of -12500 paise goes out as 125 rupees with the credit flag set.
  return {
    database_id: database,
    entity,
    recorded: rupees(Math.abs(recorded)),
    recorded_is_credit: recorded < 0,
    expected: rupees(Math.abs(expected)),
    expected_is_credit: expected < 0,
  };
}
