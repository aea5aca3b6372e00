/*
 * Lists the packings with how many items use each, and saves a batch of changes to them. A batch
 * is applied in order through `change`, each entry checked on its own first; labels are compared
 * across the list only at the end. A refusal may come after earlier entries were written, so the
 * caller must undo them all.
 */
import type { Packing, PackingChange } from '@zarvo/native-contract/books/packings/packings';
import { type BooksDatabase, rows } from '@zarvo/service/database';
import { Refusal } from '@zarvo/service/refusal';
import { compactCode, normalizeStockName } from '@zarvo/values/item-name';
import { checkPackingSize } from '@zarvo/values/packing-size';
import type { Change } from '../writing/change';

const LONGEST_LABEL = 30;

/**
 * The first sort key is 0 for volumes, 1 for weights and 2 for `nos`; litres and kilograms count a
 * thousandfold, so 1 l (1000) follows 500 ml. The left join keeps packings without items, with a
 * count of 0.
 */
const PACKINGS = `
  SELECT packings.id, label, quantity, unit, count(item.id) AS items
  FROM packings LEFT JOIN stock item ON item.packing = packings.id
  GROUP BY packings.id
  ORDER BY iif(unit = 'nos', 2, unit IN ('g', 'kg')), quantity * iif(unit IN ('l', 'kg'), 1000, 1), label`;

/** Volumes, weights, then counts, each by size. */
export function listPackings(database: BooksDatabase): Packing[] {
  return rows<Packing>(database, PACKINGS);
}

/** Items point at their packing, so that a new label or size is theirs at once. */
export function savePackings(change: Change, changes: readonly PackingChange[]): void {
  // The state before the batch: it tells which ids can be deleted, how many items use them and
  // what they were called.
  const saved = new Map(listPackings(change.database).map(packing => [packing.id, packing]));
  for (const one of changes) {
    if ('delete' in one) removePacking(change, saved.get(one.id));
    else savePacking(change, one);
  }
  // Looked at when all is changed: two packings may swap their labels.
  const now = listPackings(change.database);
  for (const one of changes) if ('label' in one) refuseDouble(now, one, saved);
}

function savePacking(change: Change, { id, ...typed }: Exclude<PackingChange, { delete: true }>): void {
  const packing = { ...typed, label: normalizeStockName(typed.label) };
  const problem = packingProblem(packing);
  if (problem) throw new Refusal(400, problem);
  if (id) change.update('packings', id, packing);
  else change.insert('packings', packing);
}

/**
 * Empty when the packing can be saved.
 */
function packingProblem({
  label,
  quantity,
  unit,
}: {
  label: string;
  quantity: number;
  unit: string;
}): string {
  if (!label) return 'Enter the packing, as bills print it (for example 500ML).';
  if (label.length > LONGEST_LABEL) return `A packing can have up to ${LONGEST_LABEL} characters.`;
  const problem = checkPackingSize(label, quantity, unit);
  return problem && `${label}: ${problem}`;
}

function removePacking(change: Change, packing: Packing | undefined): void {
  if (!packing) throw new Refusal(404, 'This packing was deleted meanwhile. Choose another.');
  if (packing.items) {
    const items = packing.items === 1 ? '1 item' : `${packing.items} items`;
    throw new Refusal(400, `${packing.label} is the packing of ${items}; it stays. Rename it instead.`);
  }
  change.delete('packings', packing.id);
}

function refuseDouble(
  now: readonly Packing[],
  { id = '', label: typed }: Exclude<PackingChange, { delete: true }>,
  saved: ReadonlyMap<string, Packing>,
): void {
  const label = normalizeStockName(typed);
  const same = now.filter(packing => compactCode(packing.label) === compactCode(label));
  // A single match is the packing itself.
  if (same.length < 2) return;
  // Looks for the other packing among those from before the batch: a new `500 ml` becomes `500 ML`
  // and is refused as already listed as `500ML`. If both are new, the typed label stands in and
  // the `as` part is left out.
  const known = same.find(packing => packing.id !== id && saved.has(packing.id))?.label ?? label;
  const before = saved.get(id)?.label ?? label;
  const renamed = before === label ? '' : `${before}: `;
  throw new Refusal(400, `${renamed}${label} is already listed${known === label ? '' : ` as ${known}`}.`);
}
