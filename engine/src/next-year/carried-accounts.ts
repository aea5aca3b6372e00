import { type BooksDatabase, row, run, tuples, value, values } from '@zarvo/service/database';
import { groupBy } from '@zarvo/values/group-by';
import type { ClosedBooks } from '../reports/financial/closed-books';
import { OPENING_STOCK } from '../stock-basis';
import type { Change } from '../writing/change';
import {
  accountPlaces,
  CLOSING_STOCK,
  type ClosedAccount,
  followPlaces,
  hasMisplacedOpening,
  placeOpenings,
} from './account-statements';
import { followGroups, groupsOfAccounts } from './carried-groups';
import { type Carried, type CarryingOver, carriedKind, followed } from './carried-kind';
import { carryRecord, deletedRecords, goneNotice } from './carry-records';

/** Balances that no account of the old year holds and an account of the new year opens with: a record for each. */
const RESULTS = new Map([
  [CLOSING_STOCK, { name: OPENING_STOCK, type: OPENING_STOCK }],
  ['result', { name: 'Profit & Loss A/c', type: 'Capital' }],
]);

/**
 * Balance-sheet accounts open as they closed, all others at nothing. What these held is the year's result; it joins
 * the owner's capital, and the closing stock is the new year's opening stock. So the openings tally exactly when the
 * old year's did.
 */
export const carriedAccounts = carriedKind<ClosedAccount>({
  name: 'account',
  closed({ database, accounts: { accounts, closingStock, netResult } }) {
    const groups = groupsOfAccounts(database);
    const balances = new Map(accounts.balance_sheet.map(({ id, balance }) => [id, balance]));
    return new Map<string, ClosedAccount>([
      ...[...accountPlaces(database)].map(
        ([id, place]) =>
          [id, { balance: balances.get(id) ?? 0, ...place, group: groups.get(id) ?? '' }] as const,
      ),
      [CLOSING_STOCK, { balance: closingStock }],
      ['result', { balance: -netResult }],
    ]);
  },
  opened(database, old) {
    const known = new Set([
      ...values<string>(old, 'SELECT id FROM accounts_master'),
      ...deletedRecords(old, 'accounts_master'),
    ]);
    const opened = [...openings(database)].map(([id, balance]) => [id, { balance }] as const);
    // The accounts of these balances may have been made for the new year, and the old one doesn't know them.
    const made = new Map([...RESULTS].map(([record, of]) => [findAccount(database, of), record]));
    return new Map(
      opened.flatMap(([id, balance]) => {
        const record = known.has(id) ? id : made.get(id);
        return record ? [[record, balance]] : [];
      }),
    );
  },
  isRight: database => !hasMisplacedOpening(database),
  carry(carried, context) {
    const { change, notices, returned } = context;
    followPlaces(change, carried);
    for (const own of carried) if (own.isChanged) own.account ??= receiver(own, context);
    followGroups(context, carried);
    const opened = openings(change.database);
    for (const [id, parts] of groupBy(carried, ({ account }) => account)) {
      if (id === null || !parts.some(({ isChanged }) => isChanged)) continue;
      const opening = opened.get(id) ?? 0;
      const balance = followed(opening, total(parts, 'before'), total(parts, 'now'));
      if (balance !== opening) {
        change.update('accounts_master', id, {
          opening_balance: Math.abs(balance),
          opening_balance_type: balance < 0 ? 'credit' : 'debit',
        });
      }
      if (parts.some(part => !part.before && part.record === id)) returned.add(id);
      // The account was merged into another one in the old year, which now has its balance.
      if (parts.some(part => !part.now && part.record === id)) {
        const name = value<string>(
          change.database,
          'SELECT display_name FROM accounts_master WHERE id = ?',
          id,
        );
        notices.add(goneNotice(name ?? ''));
      }
    }
    const received = carried.map(({ record, account, now }) => ({
      record,
      account,
      balance: now?.balance ?? 0,
    }));
    const made = new Set(carried.flatMap(({ record, account }) => (RESULTS.has(record) ? account : [])));
    for (const { id, name } of placeOpenings(change, received)) {
      if (made.has(id)) continue;
      notices.add(
        `${name} opens with a balance of last year's balance sheet, but was an income or expense here: its Statement is the balance sheet now. Check its type.`,
      );
    }
  },
});

/** What the accounts of stock and result open with once these books follow: by name, in paise. */
export function openingsOfResults(
  database: BooksDatabase,
  closed: Pick<ClosedBooks, 'closingStock' | 'netResult'>,
): { name: string; balance: number }[] {
  const opened = openings(database);
  return [...RESULTS].map(([record, { name }]) => {
    const now = record === CLOSING_STOCK ? closed.closingStock : -closed.netResult;
    const kept = row<{ id: string; name: string; before: number }>(
      database,
      `SELECT account.id, display_name AS name, closed ->> '$.balance' AS before FROM carried_records
       JOIN accounts_master account ON account.id = carried_records.account WHERE kind = 'account' AND record = ?`,
      record,
    );
    if (!kept) return { name, balance: now };
    return { name: kept.name, balance: followed(opened.get(kept.id) ?? 0, kept.before, now) };
  });
}

function openings(database: BooksDatabase): Map<string, number> {
  return new Map(
    tuples<[string, number]>(
      database,
      `SELECT id, iif(opening_balance_type = 'credit', -opening_balance, opening_balance) FROM accounts_master`,
    ),
  );
}

function total(parts: readonly Carried<ClosedAccount>[], when: 'before' | 'now'): number {
  return parts.reduce((sum, part) => sum + (part[when]?.balance ?? 0), 0);
}

/** Finds the account that gets a balance. One that the new year doesn't have is brought over only for a balance. */
function receiver(
  { record, now }: Carried<ClosedAccount>,
  { change, old, notices }: CarryingOver,
): string | null {
  const result = RESULTS.get(record);
  if (result) return ensureAccount(change, result);
  if (now?.balance) return accountOfNewYear(change, old, record, notices);
  return row(change.database, 'SELECT 1 FROM accounts_master WHERE id = ?', record) ? record : null;
}

/** Finds an account of the old year in the new one. A party that was entered in both years has one account there. */
export function accountOfNewYear(
  change: Change,
  old: BooksDatabase,
  id: string,
  notices: Set<string>,
): string {
  if (row(change.database, 'SELECT 1 FROM accounts_master WHERE id = ?', id)) return id;
  const ofAccount = "kind = 'account' AND record = ?";
  const kept = value<string | null>(
    change.database,
    `SELECT account FROM carried_records WHERE ${ofAccount}`,
    id,
  );
  if (kept) return kept;
  const name = value<string>(old, 'SELECT display_name FROM accounts_master WHERE id = ?', id) ?? '';
  const same = value<string>(
    change.database,
    'SELECT id FROM accounts_master WHERE display_name = ? COLLATE NOCASE',
    name,
  );
  if (same) {
    notices.add(`${name} was entered in both years: its one account in the new year has the old balance.`);
  } else {
    carryAccount(change, old, id);
    notices.add(`${name} was missing in the new year, and is there now with its balance.`);
  }
  const account = same ?? id;
  run(change.database, `UPDATE carried_records SET account = ? WHERE ${ofAccount}`, account, id);
  return account;
}

function carryAccount(change: Change, old: BooksDatabase, id: string): void {
  carryRecord(change, old, 'accounts_master', id);
  for (const address of values<string>(old, 'SELECT id FROM accounts_addresses WHERE account = ?', id)) {
    carryRecord(change, old, 'accounts_addresses', address);
  }
  // The account opens with what the old year closes with, and not with what that year opened with.
  change.update('accounts_master', id, { opening_balance: 0 });
}

/** Finds an account by its name or its type: opening stock may have any name, since it has a type of its own. */
const NAMED_ACCOUNT = `
  SELECT account.id FROM accounts_master account JOIN account_types type ON type.id = account.account_type
  WHERE display_name = @name COLLATE NOCASE OR (type.name = @type AND @type = @name)
  ORDER BY type.name <> @type, display_name <> @name COLLATE NOCASE, account.id`;

interface NamedAccount {
  name: string;
  type: string;
}

function findAccount(database: BooksDatabase, { name, type }: NamedAccount): string | undefined {
  return value<string>(database, NAMED_ACCOUNT, { name, type });
}

function ensureAccount(change: Change, account: NamedAccount): string {
  const { name, type } = account;
  const found = findAccount(change.database, account);
  if (found) return found;
  const account_type = value<string>(change.database, 'SELECT id FROM account_types WHERE name = ?', type);
  const names = { display_name: name, legal_name: name };
  return change.insert('accounts_master', { ...names, account_type: account_type ?? null });
}
