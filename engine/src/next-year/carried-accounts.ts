import { type BooksDatabase, row, run, tuples, value, values } from '@zarvo/service/database';
import { groupBy } from '@zarvo/values/group-by';
import { OPENING_STOCK } from '../stock-basis';
import type { Change } from '../writing/change';
import { type Carried, type CarryingOver, carriedKind, followed } from './carried-kind';
import { carryRecord, deletedRecords, goneNotice } from './carry-records';

/** In paise, above zero in debit. */
interface Balance {
  balance: number;
}

/** What no account of the old year holds, and one of the new year opens with: a record for each. */
const RESULTS = new Map([
  ['closing stock', { name: OPENING_STOCK, type: OPENING_STOCK, statement: 'trading' }],
  ['result', { name: 'Profit & Loss A/c', type: 'Capital', statement: 'balance_sheet' }],
]);

/**
 * Balance-sheet accounts open as they closed, all others at nothing. What these held is the year's result; it joins
 * the owner's capital, and the closing stock is the new year's opening stock. So the openings tally exactly when the
 * old year's did.
 */
export const carriedAccounts = carriedKind<Balance>({
  name: 'account',
  closed({ database, accounts: { accounts, closingStock, netResult } }) {
    const ids = values<string>(database, 'SELECT id FROM accounts_master');
    return new Map([
      ...ids.map(id => [id, { balance: 0 }] as const),
      ...accounts.balance_sheet.map(({ id, balance }) => [id, { balance }] as const),
      ['closing stock', { balance: closingStock }],
      ['result', { balance: -netResult }],
    ]);
  },
  opened(database, old) {
    const known = new Set([
      ...values<string>(old, 'SELECT id FROM accounts_master'),
      ...deletedRecords(old, 'accounts_master'),
    ]);
    const opened = [...openings(database)].map(([id, balance]) => [id, { balance }] as const);
    // These accounts may have been made for the new year.
    const made = new Map([...RESULTS].map(([record, of]) => [findAccount(database, of)?.id, record]));
    return new Map(
      opened.flatMap(([id, balance]) => {
        const record = known.has(id) ? id : made.get(id);
        return record ? [[record, balance]] : [];
      }),
    );
  },
  carry(carried, context) {
    const { change, notices } = context;
    for (const own of carried) if (own.isChanged) own.account ??= receiver(own, context);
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
      // Its balance is now in that of the account that the old year has kept.
      if (parts.some(part => !part.now && part.record === id)) {
        const name = value<string>(
          change.database,
          'SELECT display_name FROM accounts_master WHERE id = ?',
          id,
        );
        notices.add(goneNotice(name ?? ''));
      }
    }
  },
});

function openings(database: BooksDatabase): Map<string, number> {
  return new Map(
    tuples<[string, number]>(
      database,
      `SELECT id, iif(opening_balance_type = 'credit', -opening_balance, opening_balance) FROM accounts_master`,
    ),
  );
}

function total(parts: readonly Carried<Balance>[], when: 'before' | 'now'): number {
  return parts.reduce((sum, part) => sum + (part[when]?.balance ?? 0), 0);
}

/** Only a balance needs an account that the new year doesn't have. */
function receiver({ record, now }: Carried<Balance>, { change, old, notices }: CarryingOver): string | null {
  const result = RESULTS.get(record);
  if (result) return ensureAccount(change, result);
  if (now?.balance) return accountOfNewYear(change, old, record, notices);
  return row(change.database, 'SELECT 1 FROM accounts_master WHERE id = ?', record) ? record : null;
}

/** A party that was entered in both years has one account in the new one. */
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
  // What the old year opened with is not what it brings.
  change.update('accounts_master', id, { opening_balance: 0 });
}

/** Opening stock may go by any name, since it has a type of its own. */
const NAMED_ACCOUNT = `
  SELECT account.id, iif(financial_statement = '', type.statement, financial_statement) AS stands
  FROM accounts_master account JOIN account_types type ON type.id = account.account_type
  WHERE display_name = @name COLLATE NOCASE OR (type.name = @type AND @type = @name)
  ORDER BY type.name <> @type, display_name <> @name COLLATE NOCASE, account.id`;

interface NamedAccount {
  name: string;
  type: string;
  statement: string;
}

function findAccount(database: BooksDatabase, { name, type }: NamedAccount) {
  return row<{ id: string; stands: string }>(database, NAMED_ACCOUNT, { name, type });
}

function ensureAccount(change: Change, account: NamedAccount): string {
  const { name, type, statement } = account;
  const found = findAccount(change.database, account);
  if (!found) {
    const account_type = value<string>(change.database, 'SELECT id FROM account_types WHERE name = ?', type);
    const names = { display_name: name, legal_name: name };
    return change.insert('accounts_master', { ...names, account_type: account_type ?? null });
  }
  // In another statement, its opening would count as this year's result.
  if (found.stands !== statement) {
    change.update('accounts_master', found.id, { financial_statement: statement });
  }
  return found.id;
}
