/*
 * Builds the balance sheet in three forms from one closing of the books: by account, by group, and
 * by account under its group. The stock basis is read first, since the closing takes it as its tax
 * mode and the stock notes and the reply use the same value. The closed accounts are then sorted
 * into groups, and the result lines, which belong to no group, are appended to both grouped forms.
 */
import type { FinalAccountsEntry } from '@zarvo/native-contract/books/reports/financial/final-accounts';
import type {
  GroupedBalanceSheet,
  GroupedBalanceSheetEntry,
} from '@zarvo/native-contract/books/reports/financial/grouped-balance-sheet';
import { type BooksDatabase, tuples } from '@zarvo/service/database';
import { compareText } from '@zarvo/values/text-order';
import { rupees } from '../../figures/amounts';
import { stockBasis } from '../../stock-basis';
import { type ClosedAccount, type ClosingChoice, closeBooks } from './closed-books';
import { accountEntry, balanceSheetEntries, resultEntries, sideTotals, stockNotes } from './final-accounts';

interface Group {
  name: string;
  /** The number of the group's schedule; 0 for none. */
  schedule: number;
  accounts: ClosedAccount[];
}

export function groupedBalanceSheet(
  database: BooksDatabase,
  choice: Omit<ClosingChoice, 'tax_mode'>,
): GroupedBalanceSheet {
  const closing = { ...choice, tax_mode: stockBasis(database) };
  const books = closeBooks(database, closing);
  const groups = groupAccounts(database, books.accounts.balance_sheet);
  const results = resultEntries(books).map(ungrouped);
  return {
    account_entries: balanceSheetEntries(books).map(ungrouped),
    group_entries: [...groups.map(groupEntry), ...results],
    schedule_entries: [
      ...groups.flatMap(group => group.accounts.map(account => inGroup(group, accountEntry(account)))),
      ...results,
    ],
    closing_stock: rupees(books.closingStock),
    tax_mode: closing.tax_mode,
    ...stockNotes(database, books, closing),
  };
}

/** Groups accounts, by schedule and then by name; groups without a schedule stand last. */
function groupAccounts(database: BooksDatabase, accounts: readonly ClosedAccount[]): Group[] {
  // Lower-cased keys let "Loans" and "loans" fill one group. The name shown is the one in
  // `account_groups` or, for a group that isn't there, the one its first account gives.
  const groups = new Map<string, Group>();
  for (const [name, schedule] of tuples<[string, number]>(
    database,
    'SELECT name, schedule_number FROM account_groups',
  )) {
    groups.set(name.toLowerCase(), { name, schedule, accounts: [] });
  }
  for (const account of accounts) {
    const name = account.group || account.type;
    const group = groups.get(name.toLowerCase()) ?? { name, schedule: 0, accounts: [] };
    // A group unknown to the table enters the map with its first account; for a known one this
    // sets the same object again.
    if (!group.accounts.length) groups.set(name.toLowerCase(), group);
    group.accounts.push(account);
  }
  // Schedules 2, 0 and 1 come out as 1, 2, 0. Equal places are compared by name and not
  // subtracted, because infinity minus infinity is NaN and gives no order.
  const place = ({ schedule }: Group) => schedule || Number.POSITIVE_INFINITY;
  return [...groups.values()]
    .filter(group => group.accounts.length)
    .sort((a, b) => (place(a) === place(b) ? compareText(a.name, b.name) : place(a) - place(b)));
}

/** The line of a group. Its debit and its credit balances stand apart: only so has every view the same totals. */
function groupEntry(group: Group): GroupedBalanceSheetEntry {
  const [debit, credit] = sideTotals(group.accounts);
  return inGroup(group, {
    kind: 'group',
    account_id: '',
    account_name: group.name,
    category: '',
    debit: rupees(debit),
    credit: rupees(-credit),
  });
}

function inGroup(
  { name, schedule }: Group,
  entry: Omit<GroupedBalanceSheetEntry, 'group_name' | 'schedule'>,
): GroupedBalanceSheetEntry {
  return { ...entry, group_name: name, schedule: String(schedule) };
}

/**
 * Gives the same '0' that `inGroup` writes for a group without a schedule.
 */
function ungrouped(entry: FinalAccountsEntry): GroupedBalanceSheetEntry {
  return { ...entry, group_name: '', schedule: '0' };
}
