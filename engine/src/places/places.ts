import type { Place } from '@zarvo/native-contract/books/places/places';
import { type BooksDatabase, row, rows } from '@zarvo/service/database';
import { normalizePlace } from '@zarvo/values/ledger-name';
import type { Change } from '../writing/change';

export function listPlaces(database: BooksDatabase): Place[] {
  return rows<Place>(database, 'SELECT id, name FROM places ORDER BY name');
}

/** Makes the list equal to these names; those that stay keep their ids. Saved work names its place as a text. */
export function savePlaces(change: Change, names: readonly string[]): void {
  const wanted = new Set(names.map(normalizePlace).filter(Boolean));
  for (const { id, name } of listPlaces(change.database)) {
    if (!wanted.delete(name)) change.delete('places', id);
  }
  for (const name of wanted) change.insert('places', { name });
}

/** The city of an account joins the list, so that the next one can choose it. */
export function addPlace(change: Change, place: string): void {
  const name = normalizePlace(place);
  if (!name || row(change.database, 'SELECT 1 FROM places WHERE name = ?', name)) return;
  change.insert('places', { name });
}
