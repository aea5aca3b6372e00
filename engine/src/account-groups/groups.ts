/*
 * Lists, creates, changes and removes account groups, and puts accounts into them. Accounts store
 * the name of their group rather than its id, which is why a rename must reach them and a group in
 * use can't be removed. Writes go through the Change they are given, and their checks read from
 * its database before the write concerned.
 */
import type {
  AccountGroup,
  AccountGroupFields,
  GroupedAccount,
} from '@zarvo/native-contract/books/account-groups/account-groups';
import { type BooksDatabase, row, rows, value, values } from '@zarvo/service/database';
import { Refusal } from '@zarvo/service/refusal';
import { normalizePlace } from '@zarvo/values/ledger-name';
import { groupNameForm, knownGroup } from '../accounts/account-group';
import type { Change } from '../writing/change';

/**
 * The empty entry lets a group be saved without a type.
 */
const CLASSIFICATIONS = ['', 'asset', 'liability', 'income', 'expense'];

const GROUP = 'SELECT id, name, classification, schedule_number FROM account_groups';

export function listGroups(database: BooksDatabase): AccountGroup[] {
  return rows<AccountGroup>(database, `${GROUP} ORDER BY name COLLATE NOCASE`);
}

export function createGroup(change: Change, group: AccountGroupFields): string {
  checkGroup(change.database, group);
  return change.insert('account_groups', { ...group });
}

/** Accounts hold their group by its name, so a new name goes to them, too. */
export function updateGroup(change: Change, id: string, group: AccountGroupFields): void {
  // Read before the update, because the old name is needed afterwards to find the accounts that
  // hold it.
  const saved = findGroup(change.database, id);
  checkGroup(change.database, group, saved);
  change.update('account_groups', id, { ...group });
  if (group.name === saved.name) return;
  change.updateWhere('accounts_master', { account_group: saved.name }, { account_group: group.name });
}

export function removeGroup(change: Change, id: string): void {
  const { name } = findGroup(change.database, id);
  // Counts accounts that hold the name exactly as the group has it, the form in which knownGroup
  // and a rename store it.
  const count = value(change.database, 'SELECT count(*) FROM accounts_master WHERE account_group = ?', name);
  if (count) {
    const accounts = count === 1 ? '1 account is' : `${count} accounts are`;
    throw new Refusal(400, `${accounts} still in the group ${name}. Choose another group there first.`);
  }
  change.delete('account_groups', id);
}

/**
 * A refusal may come after earlier accounts were updated, so the caller has to discard the whole
 * change when this throws.
 */
export function groupAccounts(change: Change, accounts: readonly GroupedAccount[]): void {
  const savedGroup = 'SELECT account_group FROM accounts_master WHERE id = ?';
  for (const { id, account_group, representative, area } of accounts) {
    // The group that the account has now is passed along, so it can be kept though the list no
    // longer has it.
    const saved = value<string>(change.database, savedGroup, id) ?? '';
    change.update('accounts_master', id, {
      account_group: knownGroup(change.database, account_group, saved),
      representative: normalizePlace(representative),
      area: normalizePlace(area),
    });
  }
}

function findGroup(database: BooksDatabase, id: string): AccountGroup {
  const group = row<AccountGroup>(database, `${GROUP} WHERE id = ?`, id);
  if (!group) throw new Refusal(404, 'This group was deleted meanwhile. Choose another.');
  return group;
}

function checkGroup(database: BooksDatabase, group: AccountGroupFields, saved?: AccountGroup): void {
  // A type outside the list passes if the group already had it, so that such a group can still be
  // renamed.
  if (!CLASSIFICATIONS.includes(group.classification) && group.classification !== saved?.classification) {
    throw new Refusal(400, 'Choose the type of this group.');
  }
  // Leaves out the group being changed, which would otherwise collide with itself when just its
  // capitals or blanks are corrected.
  const others = values<string>(database, 'SELECT name FROM account_groups WHERE id <> ?', saved?.id ?? '');
  if (others.some(name => groupNameForm(name) === groupNameForm(group.name))) {
    throw new Refusal(400, `There is already a group called ${group.name}.`);
  }
}
