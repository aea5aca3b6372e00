import type { Packing, PackingChange } from '@zarvo/native-contract/books/packings/packings';
import { compactCode, normalizeStockName } from '@zarvo/values/item-name';
import { checkPackingSize, parsePackingSize } from '@zarvo/values/packing-size';
import type { EditRefusal } from '~/kit/edit-grid/column';
import { isNewRow, newRowId } from '~/kit/edit-grid/new-row';

/** A packing as it is edited: a new one has no unit yet. */
export type PackingRow = Omit<Packing, 'unit'> & {
  unit: string;
  /** Somebody else has deleted the packing since: saving it makes a new one. */
  isGone?: true;
};

export const packingIdentity = {
  rowKey: ({ id }: PackingRow) => id,
  isSame: (row: PackingRow, loaded: PackingRow) =>
    row.label === loaded.label && row.quantity === loaded.quantity && row.unit === loaded.unit,
  titleOf: ({ label }: PackingRow) => label,
  refoundBy: ({ label }: PackingRow) => label,
  whenGone: (row: PackingRow): PackingRow => ({ ...row, isGone: true }),
};

export function blankPacking(): PackingRow {
  return { id: newRowId(), label: '', quantity: 0, unit: '', items: 0 };
}

export function isBlankPacking({ label, quantity, unit }: PackingRow): boolean {
  return !label && !quantity && !unit;
}

/** The packing under another label, with the size that the label states unless it agrees with its own. */
export function renamePacking(
  row: PackingRow,
  text: string,
  others: readonly PackingRow[],
): PackingRow | EditRefusal {
  const label = normalizeStockName(text);
  if (!label) return { error: 'Enter the packing, as bills print it (for example 500ML).' };
  const same = others.find(other => other.id !== row.id && compactCode(other.label) === compactCode(label));
  if (same) {
    const known = same.label === label ? '' : ` as ${same.label}`;
    return { error: `${label} is already listed${known}.` };
  }
  const agrees = row.quantity > 0 && !checkPackingSize(label, row.quantity, row.unit);
  return { ...row, label, ...(agrees ? {} : parsePackingSize(label)) };
}

export function resizePacking(row: PackingRow, text: string): PackingRow | EditRefusal {
  const quantity = Number(text.replaceAll(',', ''));
  if (!(Number.isFinite(quantity) && quantity > 0)) {
    return { error: 'Enter how much one pack holds, more than zero.' };
  }
  return { ...row, quantity };
}

export function sizeProblem({ label, quantity, unit }: PackingRow): string {
  return checkPackingSize(label, quantity, unit);
}

/** What the engine is told to do with the rows that were changed. */
export function packingChanges(
  changed: readonly PackingRow[],
  isStruck: (row: PackingRow) => boolean,
): PackingChange[] {
  return changed.map(row => {
    const { id, label, quantity, unit } = row;
    if (isStruck(row)) return { id, delete: true };
    return { ...(!isNewRow(row) && !row.isGone && { id }), label, quantity, unit };
  });
}
