import { type BooksDatabase, row, rows, value, values } from '@zarvo/service/database';
import type { Change } from '../change';
import { type ClosingChoice, closeBooks } from '../reports/financial/closed-books';
import { carryRecord, deletedRecords, goneNotice } from './carry-records';

/** In paise; a profit is above zero. */
interface OpenedAccounts {
  /** How many open with a balance. */
  accounts: number;
  netResult: number;
  closingStock: number;
  notices: string[];
}

/**
 * Balance-sheet accounts open as they closed, all others at nothing. What these held is the year's result; it joins
 * the owner's capital, and the closing stock is the new year's opening stock. So the openings tally exactly when the
 * old year's did.
 */
export function openAccounts(change: Change, old: BooksDatabase, choice: ClosingChoice): OpenedAccounts {
  const closed = closeBooks(old, choice);
  const { netResult, closingStock } = closed;
  const notices: string[] = [];
  const balances = new Map(closed.accounts.balance_sheet.map(account => [account.id, account.balance]));
  const openings = new Map<string, number>();
  const add = (account: string, balance: number) =>
    openings.set(account, (openings.get(account) ?? 0) + balance);

  for (const { id, name } of mergedAccounts(change, old)) {
    openings.set(id, 0);
    notices.push(goneNotice(name));
  }
  for (const id of values<string>(old, 'SELECT id FROM accounts_master')) {
    const balance = balances.get(id) ?? 0;
    const isThere = row(change.database, 'SELECT 1 FROM accounts_master WHERE id = ?', id);
    if (isThere || balance) add(accountOfNewYear(change, old, id, notices), balance);
  }
  add(ensureAccount(change, 'Opening Stock', 'Opening Stock', 'trading'), closingStock);
  add(ensureAccount(change, 'Profit & Loss A/c', 'Capital', 'balance_sheet'), -netResult);
  for (const [id, balance] of openings) {
    change.update('accounts_master', id, {
      opening_balance: Math.abs(balance),
      opening_balance_type: balance < 0 ? 'credit' : 'debit',
    });
  }
  const accounts = [...openings.values()].filter(Boolean).length;
  return { accounts, netResult, closingStock, notices };
}

/** Their balances are now in those of the accounts that the old year has kept. */
function mergedAccounts(change: Change, old: BooksDatabase): { id: string; name: string }[] {
  const merged = deletedRecords(old, 'accounts_master');
  return rows<{ id: string; name: string }>(
    change.database,
    'SELECT id, display_name AS name FROM accounts_master ORDER BY display_name',
  ).filter(({ id }) => merged.has(id));
}

/** A party that was entered in both years has one account in the new one. */
export function accountOfNewYear(change: Change, old: BooksDatabase, id: string, notices: string[]): string {
  if (row(change.database, 'SELECT 1 FROM accounts_master WHERE id = ?', id)) return id;
  const name = value<string>(old, 'SELECT display_name FROM accounts_master WHERE id = ?', id) ?? '';
  const same = value<string>(
    change.database,
    'SELECT id FROM accounts_master WHERE display_name = ? COLLATE NOCASE',
    name,
  );
  if (same) {
    notices.push(`${name} was entered in both years: its one account in the new year has the old balance.`);
    return same;
  }
  carryRecord(change, old, 'accounts_master', id);
  for (const address of values<string>(old, 'SELECT id FROM accounts_addresses WHERE account = ?', id)) {
    carryRecord(change, old, 'accounts_addresses', address);
  }
  notices.push(`${name} was missing in the new year, and is there now with its balance.`);
  return id;
}

/** Opening stock may go by any name, since it has a type of its own. */
const NAMED_ACCOUNT = `
  SELECT account.id, iif(financial_statement = '', type.statement, financial_statement) AS stands
  FROM accounts_master account JOIN account_types type ON type.id = account.account_type
  WHERE display_name = @name COLLATE NOCASE OR (type.name = @type AND @type = @name)
  ORDER BY type.name <> @type, display_name <> @name COLLATE NOCASE, account.id`;

function ensureAccount(change: Change, name: string, type: string, financial_statement: string): string {
  const found = row<{ id: string; stands: string }>(change.database, NAMED_ACCOUNT, { name, type });
  if (!found) {
    const account_type = value<string>(change.database, 'SELECT id FROM account_types WHERE name = ?', type);
    const names = { display_name: name, legal_name: name };
    return change.insert('accounts_master', { ...names, account_type: account_type ?? null });
  }
  // In another statement, its opening would count as this year's result.
  if (found.stands !== financial_statement) {
    change.update('accounts_master', found.id, { financial_statement });
  }
  return found.id;
}
