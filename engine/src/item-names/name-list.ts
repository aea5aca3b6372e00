/*
 * Keeps the lists of names that stock groups point at by id, with the same code for each list that
 * a `NameList` describes. Names are normalized before they are saved and compared without regard
 * to case. `listedName` serves the saving of a group, adding its name if it is new, while
 * `saveNames` applies a whole set of edits and looks for doubles at the end. A refusal is thrown
 * midway, after earlier changes of the set were written, so the caller has to undo the set.
 */
import type { ListedName, TechnicalNameChange } from '@zarvo/native-contract/books/item-names/item-names';
import { type BooksDatabase, rows, value } from '@zarvo/service/database';
import { Refusal } from '@zarvo/service/refusal';
import { normalizeStockName } from '@zarvo/values/item-name';
import { compareText } from '@zarvo/values/text-order';
import type { Change, Row } from '../writing/change';

/** A list that groups take a name from. */
export interface NameList {
  /**
   * Table and column are put into the SQL as text, which is why their types allow fixed names
   * only.
   */
  table: 'item_companies' | 'technical_names';
  /** Where a group points at it. */
  column: 'company' | 'technical_name';
  /**
   * Stands in the middle of refusals, as in "Enter the company.", so it is in small letters and
   * without an article.
   */
  noun: string;
  longest: number;
}

export const COMPANIES: NameList = {
  table: 'item_companies',
  column: 'company',
  noun: 'company',
  longest: 60,
};

/** By name. */
export function listNames(database: BooksDatabase, { table, column }: NameList): ListedName[] {
  // The left join keeps names that no group uses; counting `user.id` gives them 0, where
  // `count(*)` would give 1.
  const found = rows<ListedName>(
    database,
    `SELECT listed.id, listed.name, count(user.id) AS groups
     FROM ${table} listed LEFT JOIN stock_groups user ON user.${column} = listed.id GROUP BY listed.id`,
  );
  return found.sort((a, b) => compareText(a.name, b.name));
}

/** The id of a name that a group is saved with: a new one joins the list, and no name is none. */
export function listedName(
  change: Change,
  list: NameList,
  typed: string,
  more: (name: string) => Row = () => ({}),
): string | null {
  const name = normalizeStockName(typed);
  if (!name) return null;
  // A known name is returned as it is listed: typing "acme agro" finds ACME AGRO and adds nothing.
  const known = value(change.database, `SELECT id FROM ${list.table} WHERE name = ? COLLATE NOCASE`, name);
  if (typeof known === 'string') return known;
  return change.insert(list.table, { name: checkedName(list, name), ...more(name) });
}

/** A new name or a changed one. */
export type TypedName = Extract<TechnicalNameChange, { name: string }>;

/**
 * Applies changes as one set and by id, so that a name may take the old one of another. `more` gives what else a
 * name of this list holds.
 */
export function saveNames(
  change: Change,
  list: NameList,
  changes: readonly TechnicalNameChange[],
  more: (typed: TypedName) => Row = () => ({}),
): void {
  const named: string[] = [];
  // Changes run in the order given, so a name can be deleted once an earlier merge has moved its
  // groups away.
  for (const one of changes) {
    if ('merge_into' in one) mergeName(change, list, one.id, one.merge_into);
    else if ('delete' in one) removeName(change, list, one.id);
    else named.push(saveName(change, list, one, more(one)));
  }
  // Doubles are looked for only now. When A and B swap names, both are called B after the first
  // step, and a check there would refuse a set that ends well.
  for (const id of named) refuseDouble(change.database, list, id);
}

function saveName(change: Change, list: NameList, typed: TypedName, more: Row): string {
  const row = { name: checkedName(list, typed.name), ...more };
  if (!typed.id) return change.insert(list.table, row);
  change.update(list.table, typed.id, row);
  return typed.id;
}

function checkedName({ noun, longest }: NameList, typed: string): string {
  const name = normalizeStockName(typed);
  if (!name) throw new Refusal(400, `Enter the ${noun}.`);
  if (name.length > longest) throw new Refusal(400, `A ${noun} can have up to ${longest} characters.`);
  return name;
}

function mergeName(change: Change, list: NameList, from: string, into: string): void {
  // The target is looked up as the set has left it so far, so one that was deleted or merged a
  // step earlier is refused too.
  if (from === into || !findName(change.database, list, into)) {
    throw new Refusal(400, `The ${list.noun} to merge into was deleted or merged meanwhile. Choose another.`);
  }
  // The groups move before the name is deleted, or they would point at an id that is gone.
  change.updateWhere('stock_groups', { [list.column]: from }, { [list.column]: into });
  change.delete(list.table, from);
}

function removeName(change: Change, list: NameList, id: string): void {
  // Counts after the earlier changes of the set, and refuses rather than leave groups without
  // their name.
  const count = value(change.database, `SELECT count(*) FROM stock_groups WHERE ${list.column} = ?`, id);
  if (count) {
    const name = findName(change.database, list, id);
    const groups = count === 1 ? '1 group' : `${count} groups`;
    throw new Refusal(400, `${name} is the ${list.noun} of ${groups}. Merge it into another one instead.`);
  }
  change.delete(list.table, id);
}

function findName(database: BooksDatabase, { table }: NameList, id: string): string | undefined {
  const name = value(database, `SELECT name FROM ${table} WHERE id = ?`, id);
  return typeof name === 'string' ? name : undefined;
}

function refuseDouble(database: BooksDatabase, { table }: NameList, id: string): void {
  // Joins the table to itself to find another row of the same name; the ids must differ, or each
  // name would be its own double.
  const double = value(
    database,
    `SELECT other.name FROM ${table} own JOIN ${table} other ON other.name = own.name COLLATE NOCASE
     WHERE own.id = ? AND other.id <> own.id`,
    id,
  );
  if (double) throw new Refusal(400, `${double} is already listed.`);
}
