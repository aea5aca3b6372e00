import type {
  ListedName,
  TechnicalName,
  TechnicalNameChange,
} from '@zarvo/native-contract/books/item-names/item-names';
import { activeKey } from '@zarvo/values/actives';
import { counted } from '@zarvo/values/format';
import { normalizeStockName } from '@zarvo/values/item-name';
import type { EditRefusal } from '~/kit/edit-grid/column';
import { newRowId } from '~/kit/edit-grid/new-row';

/** A name as it is edited. */
export interface NameRow {
  id: string;
  name: string;
  /** The active ingredients; only technical names have them. */
  ingredients?: readonly string[];
  /** The name as it stands in the books; missing for a new one. */
  saved?: ListedName & Partial<TechnicalName>;
  deleted: boolean;
  /** The id of the name that takes its groups; empty for none. */
  mergeInto: string;
}

/** What one entry of a list is called. */
export interface NameKind {
  noun: string;
  plural: string;
  longest: number;
}

export function nameRows(entries: readonly (ListedName & Partial<TechnicalName>)[]): NameRow[] {
  return entries.map(saved => {
    const { id, name, ingredients } = saved;
    return { id, name, ...(ingredients && { ingredients }), saved, deleted: false, mergeInto: '' };
  });
}

export function blankName(ingredients?: readonly string[]): NameRow {
  return { id: newRowId(), name: '', ...(ingredients && { ingredients }), deleted: false, mergeInto: '' };
}

export const nameIdentity = {
  rowKey: ({ id }: NameRow) => id,
  isSame: (row: NameRow, loaded: NameRow) =>
    !row.deleted && !row.mergeInto && row.name === loaded.name && !areIngredientsChanged(row),
  titleOf: ({ name }: NameRow) => name,
  refoundBy: ({ name }: NameRow) => name,
  /**
   * What is left of a name that somebody else has deleted: the name that was typed over it joins the list as a new one.
   */
  whenGone: ({ saved, ...row }: NameRow): NameRow | null =>
    row.deleted || row.mergeInto || row.name === saved?.name ? null : row,
};

export function areIngredientsChanged({ ingredients = [], saved }: NameRow): boolean {
  const keys = (list: readonly string[]) => list.map(activeKey).join('+');
  return keys(ingredients) !== keys(saved?.ingredients ?? []);
}

/** Gives a name another text. That of another listed name merges the two. */
export function renameListRow(
  rows: readonly NameRow[],
  row: NameRow,
  text: string,
  { noun, longest }: NameKind,
): NameRow | EditRefusal {
  const name = normalizeStockName(text);
  if (!name) return { error: `Enter the ${noun}.` };
  if (name.length > longest) return { error: `A ${noun} can have up to ${longest} characters.` };
  const same = rows.find(
    other =>
      other.id !== row.id && !other.deleted && !other.mergeInto && normalizeStockName(other.name) === name,
  );
  if (!same) return { ...row, name, mergeInto: '' };
  if (!row.saved || !same.saved) return { error: `${name} is already listed.` };
  if (isMergeTarget(rows, row)) {
    return { error: `Another ${noun} is being merged into ${row.name}; it cannot be merged itself.` };
  }
  return { ...row, name: row.saved.name, deleted: false, mergeInto: same.id };
}

/** Why a name must stay in the list; empty when it may go. */
export function deletionRefusal(rows: readonly NameRow[], row: NameRow, { noun }: NameKind): string {
  const { name, saved, deleted } = row;
  if (!saved || deleted) return '';
  if (isMergeTarget(rows, row)) return `Another ${noun} is being merged into ${name}.`;
  if (!saved.groups) return '';
  return `${name} is the ${noun} of ${counted(saved.groups, 'group')}: type another ${noun}'s name on it to merge it there.`;
}

function isMergeTarget(rows: readonly NameRow[], { id }: NameRow): boolean {
  return rows.some(({ mergeInto }) => mergeInto === id);
}

/** What the engine is told to do, one step for each row that needs one. */
export function nameChanges(rows: readonly NameRow[]): TechnicalNameChange[] {
  return rows.flatMap((row): TechnicalNameChange[] => {
    const { id, name, saved, deleted, mergeInto } = row;
    const ingredients = row.ingredients && { ingredients: [...row.ingredients] };
    if (!saved) return deleted || !name ? [] : [{ name, ...ingredients }];
    if (mergeInto) return [{ id, merge_into: mergeInto }];
    if (deleted) return [{ id, delete: true }];
    const changed = areIngredientsChanged(row);
    return name === saved.name && !changed ? [] : [{ id, name, ...(changed && ingredients) }];
  });
}
