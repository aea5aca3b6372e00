import type { AccountGroup } from '@zarvo/native-contract/books/account-groups/account-groups';
import { type BooksDatabase, rows, tuples } from '@zarvo/service/database';
import { groupBy } from '@zarvo/values/group-by';
import { groupNameForm } from '../accounts/account-group';
import type { Change } from '../writing/change';
import type { ClosedAccount } from './account-statements';
import { type Carried, type CarryingOver, carriedKind, changedFields } from './carried-kind';
import { carryRecord, deletedRecords, loggedRecords } from './carry-records';

type Group = Pick<AccountGroup, 'name' | 'classification' | 'schedule_number'>;

/**
 * The groups of accounts: each field follows the old year, unless somebody has changed it in the new one. A group of one
 * name in both years is one group, and one that the old year deletes stays.
 */
export const carriedGroups = carriedKind<Group>({
  name: 'group',
  closed: ({ database }) => listedGroups(database),
  /** Leaves out what was made or changed here: only what such groups lack comes from the old year. */
  opened(database, old) {
    const known = listedGroups(old);
    const changed = loggedRecords(database, 'account_groups', 'changed');
    return new Map([...listedGroups(database)].filter(([id]) => known.has(id) && !changed.has(id)));
  },
  carry(carried, { change, groupNames }) {
    const listed = listedGroups(change.database);
    const deleted = deletedRecords(change.database, 'account_groups');
    const held = new Set(carried.flatMap(({ record, now }) => (now ? record : [])));
    // By their names, those that the new year has by itself.
    const made = new Map(
      [...listed].flatMap(([id, { name }]) => (held.has(id) ? [] : [[groupNameForm(name), id]])),
    );
    const renamed = new Map<string, string>();
    const followed = new Set<string>();
    for (const { record, before, now, isChanged } of carried) {
      const name = groupNameForm((before ?? now)?.name ?? '');
      const id = listed.has(record) ? record : made.get(name);
      // Its name may be that of another group from now on.
      if (id !== record) made.delete(name);
      const own = listed.get(id ?? '');
      let group = own;
      if (own && id && now && isChanged) {
        group = followedGroup(own, before, now, id === record);
        change.update('account_groups', id, changedFields(own, group));
        if (own.name !== group.name) renamed.set(groupNameForm(own.name), group.name);
      } else if (!own && now && !before && !deleted.has(record)) {
        group = now;
        change.insert('account_groups', { ...now, id: record });
      }
      if (!group) continue;
      if (now) followed.add(id ?? record);
      groupNames.set(record, group.name);
    }
    if (renamed.size) renameInAccounts(change, renamed);
    joinNamesakes(change, followed);
  },
});

function listedGroups(database: BooksDatabase): Map<string, Group> {
  const groups = rows<Group & { id: string }>(
    database,
    'SELECT id, name, classification, schedule_number FROM account_groups ORDER BY id',
  );
  return new Map(groups.map(({ id, ...group }) => [id, group]));
}

function followedGroup(own: Group, before: Group | null, now: Group, cameOver: boolean): Group {
  if (!before) return cameOver ? filled(own, now) : filled(now, own);
  const field = <Name extends keyof Group>(name: Name) =>
    own[name] === before[name] ? now[name] : own[name];
  return {
    name: field('name'),
    classification: field('classification'),
    schedule_number: field('schedule_number'),
  };
}

/** A group with what it lacks itself from another one of its name. */
function filled(group: Group, other: Group): Group {
  return {
    name: group.name,
    classification: group.classification || other.classification,
    schedule_number: group.schedule_number || other.schedule_number,
  };
}

function groupNamesOf(database: BooksDatabase): Map<string, string> {
  return new Map(tuples<[string, string]>(database, 'SELECT id, account_group FROM accounts_master'));
}

/** All at once: two groups may have changed their names with each other. */
function renameInAccounts(change: Change, renamed: ReadonlyMap<string, string>): void {
  for (const [id, before] of groupNamesOf(change.database)) {
    const account_group = renamed.get(groupNameForm(before));
    if (account_group) change.update('accounts_master', id, { account_group });
  }
}

/** Where a group has got the name of another one that the new year has itself, that one goes. */
function joinNamesakes(change: Change, followed: ReadonlySet<string>): void {
  const listed = [...listedGroups(change.database)];
  for (const namesakes of groupBy(listed, ([, { name }]) => groupNameForm(name)).values()) {
    const [kept, ...others] = namesakes.sort(([one], [two]) => +followed.has(two) - +followed.has(one));
    for (const [id, other] of others) {
      if (kept) change.update('account_groups', kept[0], filled(kept[1], other));
      change.delete('account_groups', id);
    }
  }
}

/** The group of each account by its id, or by its name where it isn't listed. */
export function groupsOfAccounts(database: BooksDatabase): Map<string, string> {
  const ids = new Map([...listedGroups(database)].map(([id, { name }]) => [groupNameForm(name), id]));
  return new Map([...groupNamesOf(database)].map(([id, name]) => [id, ids.get(groupNameForm(name)) ?? name]));
}

/**
 * Has accounts follow the group of the old year, each unless somebody has changed it in the new one. Where nobody knows
 * which group came over, only an account without any gets the old year's.
 */
export function followGroups(
  { change, old, groupNames }: CarryingOver,
  carried: readonly Carried<ClosedAccount>[],
): void {
  const groups = groupNamesOf(change.database);
  const records = new Set(carried.map(({ record }) => record));
  const listed = listedGroups(old);
  const oldName = (group: string) => listed.get(group)?.name ?? group;
  const ownName = (group: string) => groupNames.get(group) ?? oldName(group);
  for (const { record, account, before, now, isChanged } of carried) {
    const id = account ?? record;
    const own = groups.get(id);
    // An account that others were merged into follows its own record alone.
    if (!isChanged || now?.group === undefined || own === undefined || (record !== id && records.has(id))) {
      continue;
    }
    const came = before?.group === undefined ? ['', oldName(now.group)] : [ownName(before.group)];
    const account_group = ownName(now.group);
    const isOwn = came.every(name => groupNameForm(name) !== groupNameForm(own));
    if (isOwn || own === account_group) continue;
    change.update('accounts_master', id, { account_group });
    if (groupNames.has(now.group) || !listed.has(now.group)) continue;
    // The new year had deleted the group while it was empty.
    carryRecord(change, old, 'account_groups', now.group);
    groupNames.set(now.group, account_group);
  }
}
