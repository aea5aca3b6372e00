import { measureOf } from '@zarvo/bill-model/bill-read/measures';
import { addsUp, factorBetween } from './arithmetic';
import type { Column } from './column';
import { readFigure } from './figures';
import type { PrintedPage } from './read-page';
import { lineFigures, type Roles } from './roles';
import type { TableRow } from './table-rows';
import { unitInHeading } from './units';

// "Size 500", "UOM GM" and "Qty 20" are 20 packs of 500 GM. "Packing 50", "Unit MT" and "Qty 12" are 12 tonnes.

/** A kilogram or a litre: nothing larger is said of a pack. */
const LARGEST = 1000;

type Counted = 'packs' | 'weight' | 'either';

/** The pages with the unit behind a bare size as that of the pack, or as unclear where nothing on the bill tells. */
export function withUnitsOfSizes(pages: PrintedPage[]): PrintedPage[] {
  const counted = countedOnBill(pages);
  return pages.map(page => {
    const { table } = page;
    if (!table) return page;
    const rows = table.rows.map(row => withUnitOfSize(row, table.columns, counted));
    return { ...page, table: { ...table, rows } };
  });
}

function withUnitOfSize(row: TableRow, columns: Column[], counted: Counted): TableRow {
  const found = bareSize(row, columns);
  if (!found) return row;
  const { size, pack, unit } = found;
  const words = [pack, unit].flatMap(column => row.cells.get(column) ?? []);
  const cells = new Map(row.cells).set(pack, words);
  if (counted === 'packs') cells.delete(unit);
  // There are as many packs of one litre as litres.
  return { ...row, cells, unclearUnit: counted === 'either' && size !== 1 };
}

/** What the quantities beside bare sizes are. */
function countedOnBill(pages: PrintedPage[]): Counted {
  const told = pages.flatMap(
    ({ table }) => table?.rows.flatMap(row => countedInRow(row, table.columns, table.roles)) ?? [],
  );
  const count = (what: string) => told.filter(one => one === what).length;
  const [weighed, parts] = [count('weight'), count('part')];
  if (count('packs')) return weighed ? 'either' : 'packs';
  // Half a bag is sold at times, and so is a loose rest of what is weighed.
  if (weighed) return weighed > parts ? 'weight' : 'either';
  return parts * 2 > told.length ? 'packs' : 'either';
}

/** What the row tells of its quantity: hardly anybody bills a `part` of a pack. */
function countedInRow(row: TableRow, columns: Column[], roles: Roles): (Counted | 'part')[] {
  const found = bareSize(row, columns);
  const figure = row.figures.get(roles.quantity);
  if (!found || found.size === 1 || !figure) return [];
  // A quantity with a unit of its own leaves the other one to the pack.
  if (figure.unit || unitInHeading(roles.quantity.heading)) return ['packs'];
  // In thousandths: 2.4 by 0.1 would be no whole number.
  const isPart = Math.round(1000 * figure.value) % Math.round(1000 * found.size) !== 0;
  // Nothing loose is billed by the gram.
  if (isPart && found.isSmallUnit) return ['packs'];
  if (!Number.isInteger(figure.value)) {
    const line = lineFigures(row, roles);
    return addsUp(line, roles.slack) || factorBetween(line, roles.slack) ? ['weight'] : [];
  }
  return [isPart ? 'part' : 'either'];
}

/** A number that is alone in its cell, with a unit of packs in the next column. */
function bareSize(
  { cells }: TableRow,
  columns: Column[],
): { size: number; isSmallUnit: boolean; pack: Column; unit: Column } | null {
  for (const [index, pack] of columns.entries()) {
    const unit = columns[index + 1];
    // "Packages" and "Packs" say how many there are.
    if (pack.kind !== 'pack' || /pack(age)?s/i.test(pack.heading) || unit?.kind !== 'unit') continue;
    const [first, ...others] = cells.get(pack) ?? [];
    const figure = first && !others.length ? readFigure(first) : null;
    const one = measureOf(1, (cells.get(unit) ?? []).map(({ text }) => text).join(''));
    if (figure && !figure.unit && one && one.amount <= LARGEST)
      return { size: figure.value, isSmallUnit: one.amount < LARGEST, pack, unit };
  }
  return null;
}
