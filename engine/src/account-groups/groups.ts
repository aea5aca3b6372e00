import type {
  AccountGroup,
  AccountGroupFields,
  GroupedAccount,
} from '@zarvo/native-contract/books/account-groups';
import { type BooksDatabase, prepared } from '@zarvo/service/database';
import { Refusal } from '@zarvo/service/refusal';
import { normalizePlace } from '@zarvo/values/ledger-name';
import { knownGroup } from '../accounts/account-group';
import type { Change } from '../change';

const CLASSIFICATIONS = ['', 'asset', 'liability', 'income', 'expense'];

const GROUP = 'SELECT id, name, classification, schedule_number FROM account_groups';

export function listGroups(database: BooksDatabase): AccountGroup[] {
  return prepared(database, `${GROUP} ORDER BY name COLLATE NOCASE`).all() as AccountGroup[];
}

export function createGroup(change: Change, group: AccountGroupFields): string {
  checkGroup(change.database, group);
  return change.insert('account_groups', { ...group });
}

/** Accounts hold their group by its name, so a new name goes to them, too. */
export function updateGroup(change: Change, id: string, group: AccountGroupFields): void {
  const saved = findGroup(change.database, id);
  checkGroup(change.database, group, saved);
  change.update('account_groups', id, { ...group });
  if (group.name === saved.name) return;
  change.updateWhere('accounts_master', { account_group: saved.name }, { account_group: group.name });
}

export function removeGroup(change: Change, id: string): void {
  const { name } = findGroup(change.database, id);
  const count = prepared(change.database, 'SELECT count(*) FROM accounts_master WHERE account_group = ?')
    .pluck()
    .get(name);
  if (count) {
    const accounts = count === 1 ? '1 account is' : `${count} accounts are`;
    throw new Refusal(400, `${accounts} still in the group ${name}. Choose another group there first.`);
  }
  change.delete('account_groups', id);
}

export function groupAccounts(change: Change, accounts: readonly GroupedAccount[]): void {
  const savedGroup = prepared(change.database, 'SELECT account_group FROM accounts_master WHERE id = ?');
  for (const { id, account_group, representative, area } of accounts) {
    const saved = savedGroup.pluck().get(id);
    change.update('accounts_master', id, {
      account_group: knownGroup(change.database, account_group, String(saved ?? '')),
      representative: normalizePlace(representative),
      area: normalizePlace(area),
    });
  }
}

function findGroup(database: BooksDatabase, id: string): AccountGroup {
  const group = prepared(database, `${GROUP} WHERE id = ?`).get(id) as AccountGroup | undefined;
  if (!group) throw new Refusal(404, 'This group is no longer there.');
  return group;
}

function checkGroup(database: BooksDatabase, group: AccountGroupFields, saved?: AccountGroup): void {
  if (!CLASSIFICATIONS.includes(group.classification) && group.classification !== saved?.classification) {
    throw new Refusal(400, 'Choose the type of this group.');
  }
  const sql = 'SELECT 1 FROM account_groups WHERE name = ? COLLATE NOCASE AND id <> ?';
  if (prepared(database, sql).get(group.name, saved?.id ?? '')) {
    throw new Refusal(400, `There is already a group called ${group.name}.`);
  }
}
