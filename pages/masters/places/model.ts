/*
 * Turns the text typed over a place into the renamed row or a refusal, comparing names in
 * normalized form.
 */
import type { Place } from '@zarvo/native-contract/books/places/places';
import { normalizePlace } from '@zarvo/values/ledger-name';
import type { EditRefusal } from '~/kit/edit-grid/column';

/** The place with another name, which no other place may have. */
export function renamePlace(row: Place, text: string, others: readonly Place[]): Place | EditRefusal {
  const name = normalizePlace(text);
  if (!name) return { error: 'Enter the place.' };
  // The row itself is skipped by its id, so retyping its own name is no duplicate.
  const taken = others.some(other => other.id !== row.id && normalizePlace(other.name) === name);
  return taken ? { error: `${name} is already listed.` } : { ...row, name };
}
