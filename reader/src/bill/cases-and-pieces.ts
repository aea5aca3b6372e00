import { countsCases } from '@zarvo/bill-model/bill-read/count-packs';
import { toPaise } from '@zarvo/values/rounding';
import { quantityFor } from './arithmetic';
import type { Column } from './column';
import { readFigure } from './figures';
import { isSound, lineFigures, type Roles } from './roles';
import type { TableRow } from './table-rows';
import { countsOthers, unitInHeading } from './units';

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

/**
 * The rows with all of their pieces, where cases and loose pieces have a column each: of cases of 24, "2" and "3" are 51.
 * An amount divided by the rate has to say so in most rows.
 */
export function withLoosePieces(rows: TableRow[], columns: Column[]): TableRow[] {
  const cases = columns.find(({ heading }) => countsCases(unitInHeading(heading)));
  const loose = columns.find(column => column !== cases && column.kind === 'quantity');
  if (!cases || !loose) return rows;
  const ofKind = (...kinds: Column['kind'][]) => columns.filter(({ kind }) => kinds.includes(kind));
  const rates = ofKind('rate').filter(({ heading }) => !countsOthers(unitInHeading(heading)));
  const tries = rates.flatMap(rate =>
    ofKind('amount', 'taxable').map(amount =>
      rows.map(row => allPieces(row, { cases, loose, rate, amount })),
    ),
  );
  const found = tries.find(pieces => pieces.filter(Boolean).length * 2 > rows.length);
  // Beside cases of five litres and their pieces stand the litres.
  const isPrinted = columns.some(column =>
    found?.every((value, index) => !value || rows[index]?.figures.get(column)?.value === value),
  );
  if (!found || isPrinted) return rows;
  return rows.map((row, index) => {
    const [value, single, packed] = [found[index], row.figures.get(loose), row.figures.get(cases)];
    const printed = single ?? (packed && { ...packed, unit: '' });
    if (!value || !printed) return row;
    return { ...row, figures: new Map(row.figures).set(loose, { ...printed, value, decimals: 0 }) };
  });
}

function allPieces(
  { figures }: TableRow,
  columns: Record<'cases' | 'loose' | 'rate' | 'amount', Column>,
): number | null {
  const valueIn = (column: Column) => figures.get(column)?.value ?? 0;
  const [cases, loose, rate] = [columns.cases, columns.loose, columns.rate].map(valueIn);
  const amount = toPaise(valueIn(columns.amount));
  if (!rate || !amount) return null;
  const pieces = quantityFor({ rate, amount, discounts: [], taxFactor: 1 }) ?? 0;
  const packed = pieces - (loose ?? 0);
  const isWhole = Number.isInteger(pieces) && (cases ? packed > cases && packed % cases === 0 : packed === 0);
  return isWhole ? pieces : null;
}
