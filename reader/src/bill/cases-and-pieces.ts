import { countsCases } from '@zarvo/bill-model/bill-read/count-packs';
import { quantityFor } from './arithmetic';
import { readFigure } from './figures';
import { isSound, lineFigures, type Roles } from './roles';
import type { TableRow } from './table-rows';

// Ledger programs count in cases and bill in pieces, "2 Ctn 5 Nos" at a rate for each of 85, or the other way round. How
// many are in a case the bill doesn't say, but its amounts do.

/** The rows with the quantity or the rate of the pieces, where that makes them add up and the printed one doesn't. */
export function withPieces(rows: TableRow[], roles: Roles): TableRow[] {
  const inPieces = rows.map(row => (isSound(row, roles) ? row : (asPieces(row, roles) ?? row)));
  const fitting = inPieces.filter((row, index) => row !== rows[index]);
  // A single case may as well be misread.
  return fitting.length * 2 > rows.length ? inPieces : rows;
}

function asPieces(row: TableRow, roles: Roles): TableRow | undefined {
  const [quantity, rate] = [row.figures.get(roles.quantity), row.figures.get(roles.rate)];
  const read = lineFigures(row, roles);
  const units = rate && read.amount > 0 ? quantityFor(read) : null;
  if (!quantity || !rate || !units || !Number.isInteger(units)) return undefined;
  const words = row.cells.get(roles.quantity) ?? [];
  const counts = words.flatMap(word => readFigure(word) ?? []);
  const figures = new Map(row.figures);
  if (countsCases(quantity.unit)) {
    const single = counts[1]?.value ?? 0;
    const isWhole = units > quantity.value && (units - single) % quantity.value === 0;
    return isWhole
      ? { ...row, figures: figures.set(roles.quantity, { ...quantity, value: units, unit: 'Nos' }) }
      : undefined;
  }
  const isOfCase = words.some(({ text }) => countsCases(text)) && quantity.value % units === 0;
  const value = (rate.value * units) / quantity.value;
  return isOfCase
    ? { ...row, figures: figures.set(roles.rate, { ...rate, value }), printedRate: rate.value }
    : undefined;
}
