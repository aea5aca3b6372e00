import { measureOf } from '@zarvo/bill-model/bill-read/measures';
import type { Column } from './column';
import { readFigure } from './figures';
import type { PrintedPage } from './read-page';
import { isSound, type Roles } from './roles';
import type { TableRow } from './table-rows';
import { unitInHeading } from './units';

// "Size 500", "UOM GM" and "Qty 20" are 20 packs of 500 GM. "Packing 50", "Unit MT" and "Qty 12" are 12 tonnes.

/** A kilogram or a litre: nothing larger is said of a pack. */
const LARGEST = 1000;

/** The pages with the unit behind a bare size as that of the pack, or as unclear where nothing on the bill tells. */
export function withUnitsOfSizes(pages: PrintedPage[]): PrintedPage[] {
  const rows = pages.flatMap(({ table }) => table?.rows.map(row => ({ row, table })) ?? []);
  const isOfPacks = rows.some(({ row, table: { columns, roles } }) => {
    const size = bareSize(row, columns)?.size;
    return size !== undefined && countsPacks(row, size, roles);
  });
  return pages.map(page => {
    const { table } = page;
    if (!table) return page;
    const rows = table.rows.map(row => withUnitOfSize(row, table.columns, isOfPacks));
    return { ...page, table: { ...table, rows } };
  });
}

function withUnitOfSize(row: TableRow, columns: Column[], isOfPack: boolean): TableRow {
  const found = bareSize(row, columns);
  if (!found) return row;
  const { size, pack, unit } = found;
  const words = [pack, unit].flatMap(column => row.cells.get(column) ?? []);
  const cells = new Map(row.cells).set(pack, words);
  // There are as many packs of one litre as litres.
  if (!isOfPack) return { ...row, cells, unclearUnit: size !== 1 };
  cells.delete(unit);
  return { ...row, cells };
}

/** Where the quantity has a unit of its own, or would be a part of a pack, which nobody bills. */
function countsPacks(row: TableRow, size: number, roles: Roles): boolean {
  const quantity = row.figures.get(roles.quantity);
  const hasUnit = unitInHeading(roles.quantity.heading) !== '' || Boolean(quantity?.unit);
  // In thousandths: 2.4 by 0.1 would be no whole number.
  const isPart = Math.round(1000 * (quantity?.value ?? 0)) % Math.round(1000 * size) !== 0;
  return hasUnit || (isSound(row, roles) && isPart);
}

/** A number that is alone in its cell, with a unit of packs in the next column. */
function bareSize(
  { cells }: TableRow,
  columns: Column[],
): { size: number; pack: Column; unit: Column } | null {
  for (const [index, pack] of columns.entries()) {
    const unit = columns[index + 1];
    if (pack.kind !== 'pack' || unit?.kind !== 'unit') continue;
    const [first, ...others] = cells.get(pack) ?? [];
    const figure = first && !others.length ? readFigure(first) : null;
    const one = measureOf(1, (cells.get(unit) ?? []).map(({ text }) => text).join(''));
    if (figure && !figure.unit && one && one.amount <= LARGEST) return { size: figure.value, pack, unit };
  }
  return null;
}
