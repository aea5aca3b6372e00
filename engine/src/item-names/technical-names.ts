/*
 * Lists and saves technical names through the general name list and adds the one thing it lacks,
 * the active ingredients, stored as a JSON array beside each name. On a save, ingredients come
 * from the typed list, else from the list saved before, else from the name itself.
 */
import type { TechnicalName, TechnicalNameChange } from '@zarvo/native-contract/books/item-names/item-names';
import { type BooksDatabase, rows } from '@zarvo/service/database';
import { activeKey, joinActives, parseActives, splitTechnicalName } from '@zarvo/values/actives';
import type { Change } from '../writing/change';
import { listedName, listNames, type NameList, saveNames, type TypedName } from './name-list';

const TECHNICAL_NAMES: NameList = {
  table: 'technical_names',
  column: 'technical_name',
  noun: 'technical name',
  longest: 150,
};

interface Stated {
  name: string;
  ingredients: string[];
}

export function listTechnicalNames(database: BooksDatabase): TechnicalName[] {
  const stated = statedIngredients(database);
  return listNames(database, TECHNICAL_NAMES).map(listed => ({
    ...listed,
    ingredients: stated.get(listed.id)?.ingredients ?? [],
  }));
}

export function saveTechnicalNames(change: Change, changes: readonly TechnicalNameChange[]): void {
  // Read before anything is saved, since the choice below compares the old list with the old name.
  const saved = statedIngredients(change.database);
  saveNames(change, TECHNICAL_NAMES, changes, typed => ({
    ingredients: JSON.stringify(ingredientsOf(typed, saved.get(typed.id ?? ''))),
  }));
}

export function listedTechnicalName(change: Change, typed: string): string | null {
  return listedName(change, TECHNICAL_NAMES, typed, name => ({
    ingredients: JSON.stringify(parseActives(name)),
  }));
}

/** Each technical name with its active ingredients, by id. */
export function statedIngredients(database: BooksDatabase): Map<string, Stated> {
  const found = rows(database, 'SELECT id, name, ingredients FROM technical_names');
  return new Map(
    (found as { id: string; name: string; ingredients: string }[]).map(({ id, name, ingredients }) => [
      id,
      { name, ingredients: JSON.parse(ingredients) },
    ]),
  );
}

/**
 * Those typed, and what the name states in the place of an emptied list. A name that comes without a list keeps what
 * was typed for it before.
 */
function ingredientsOf({ name, ingredients }: TypedName, saved: Stated | undefined): string[] {
  // An emptied list is still a list and ends up here, where the name decides; only a missing one
  // goes on below.
  if (ingredients) {
    const typed = splitTechnicalName(joinActives(ingredients));
    return typed.length ? typed : parseActives(name);
  }
  const keys = (list: readonly string[]) => list.map(activeKey).join('+');
  // A saved list counts as typed only if it differs from what its own name yields. An untouched
  // one therefore follows a renaming, while a typed one outlives it. Order counts, as the keys are
  // joined in sequence.
  const wasTyped = saved !== undefined && keys(saved.ingredients) !== keys(parseActives(saved.name));
  return wasTyped && saved.ingredients.length ? saved.ingredients : parseActives(name);
}
