/*
 * Stores accounts that stand for one account in several linked databases, each with a name and one
 * member per database. Members live in a table of their own and are written by writeMembers alone,
 * which an edit calls after deleting the old ones. An empty account_id means that the account
 * isn't created in that database; the flag not_created is derived from it on reading and turned
 * back into it on writing.
 */
import type {
  ConsolidatedAccount,
  ConsolidatedMember,
} from '@zarvo/native-contract/books/linked-companies/consolidated-accounts';
import { type BooksDatabase, row, rows, values } from '@zarvo/service/database';
import { Refusal, wrongField } from '@zarvo/service/refusal';
import { singleSpaced } from '@zarvo/values/format';
import type { Change } from '../writing/change';
import { linkedBooks } from './company-databases';

export function listConsolidatedAccounts(database: BooksDatabase): ConsolidatedAccount[] {
  // Read in one query for all accounts and shared out below; rowid keeps them in the order in
  // which they were written.
  const members = rows<ConsolidatedMember & { account: string }>(
    database,
    `SELECT consolidated_account AS account, database_id, account_id FROM consolidated_account_members
     ORDER BY rowid`,
  );
  return rows<{ id: string; name: string }>(
    database,
    'SELECT id, name FROM consolidated_accounts ORDER BY name COLLATE NOCASE, id',
  ).map(account => ({
    ...account,
    members: members
      .filter(member => member.account === account.id)
      .map(({ database_id, account_id }) => ({ database_id, account_id, not_created: account_id === '' })),
  }));
}

export function createConsolidatedAccount(change: Change, account: Omit<ConsolidatedAccount, 'id'>): string {
  const id = change.insert('consolidated_accounts', { name: nameOf(account) });
  writeMembers(change, id, account.members);
  return id;
}

export function updateConsolidatedAccount(
  change: Change,
  id: string,
  account: Omit<ConsolidatedAccount, 'id'>,
): void {
  change.update('consolidated_accounts', id, { name: nameOf(account) });
  // Members have no identity of their own to keep, so an edit replaces them all.
  change.deleteWhere('consolidated_account_members', { consolidated_account: id });
  writeMembers(change, id, account.members);
}

export function removeConsolidatedAccount(change: Change, id: string): void {
  change.deleteWhere('consolidated_account_members', { consolidated_account: id });
  change.delete('consolidated_accounts', id);
}

/**
 * Follows a merge in these books alone: in all others the account is still there. Where the account that stays is
 * linked too, it would count twice: then the link waits for the user to choose again.
 */
export function followMergedAccount(change: Change, removed: string, kept: string): void {
  const { database } = change;
  // Looks across all linked accounts, not just one.
  const linksTo = (account: string) =>
    values<string>(
      database,
      'SELECT database_id FROM consolidated_account_members WHERE account_id = ?',
      account,
    );
  const links = linksTo(removed);
  if (!links.length) return;
  // Several databases may have an account with the removed id, so only the link into the books
  // that are open here is followed.
  const here = linkedBooks(database).find(({ id, books }) => books?.isHere && links.includes(id));
  // If A is merged into B and B is linked in these books too, moving A's link would give B two
  // links, so it stays on A.
  if (!here || linksTo(kept).includes(here.id)) return;
  const link = { database_id: here.id, account_id: removed };
  change.updateWhere('consolidated_account_members', link, { account_id: kept });
}

function nameOf({ name }: { name: string }): string {
  const single = singleSpaced(name);
  if (single) return single;
  throw wrongField('name', 'Enter the name of the linked account.');
}

function writeMembers(change: Change, id: string, members: readonly ConsolidatedMember[]): void {
  if (!members.length) throw new Refusal(400, 'Tick at least one company database.');
  for (const { database_id, account_id, not_created } of members) {
    if (!row(change.database, 'SELECT 1 FROM company_databases WHERE id = ?', database_id)) {
      throw new Refusal(400, 'A company database was deleted meanwhile. Open the linked account again.');
    }
    // An empty account passes only when the user has said that it isn't created there; a forgotten
    // choice is refused.
    if (!account_id && !not_created) throw new Refusal(400, 'Choose the account in each company database.');
    // The flag wins over an account_id sent along with it.
    change.insert('consolidated_account_members', {
      consolidated_account: id,
      database_id,
      account_id: not_created ? '' : account_id,
    });
  }
}
