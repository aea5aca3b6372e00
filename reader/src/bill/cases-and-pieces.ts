import { countsCases } from '@zarvo/bill-model/bill-read/count-packs';
import { PRINTED_GST_RATES } from '@zarvo/values/gst-rates';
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
  const inPieces = (fit: typeof fillCases) =>
    rows.map(row => (isSound(row, roles) ? row : (asPieces(row, roles, fit) ?? row)));
  const fitting = inPieces(surelyFillCases).filter((row, index) => row !== rows[index]);
  // A single case may as well be misread.
  return fitting.length * 2 > rows.length ? inPieces(fillCases) : rows;
}

function asPieces(row: TableRow, roles: Roles, fit: typeof fillCases): TableRow | undefined {
  const [quantity, rate] = [row.figures.get(roles.quantity), row.figures.get(roles.rate)];
  const read = lineFigures(row, roles);
  const units = rate && read.amount > 0 ? quantityFor(read) : null;
  if (!quantity || !rate || !units || !Number.isInteger(units)) return undefined;
  const words = row.cells.get(roles.quantity) ?? [];
  const counts = words.flatMap(word => readFigure(word) ?? []);
  const figures = new Map(row.figures);
  if (countsCases(quantity.unit)) {
    const single = counts[1]?.value ?? 0;
    return units === single || fit(units, quantity.value, single)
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
 * An amount divided by the rate has to say so in most rows with cases.
 */
export function withLoosePieces(rows: TableRow[], columns: Column[]): TableRow[] {
  const cases = columns.find(({ heading }) => countsCases(unitInHeading(heading)));
  const loose = columns.find(column => column !== cases && column.kind === 'quantity');
  if (!cases || !loose) return rows;
  const ofKind = (...kinds: Column['kind'][]) => columns.filter(({ kind }) => kinds.includes(kind));
  const rates = ofKind('rate').filter(({ heading }) => !countsOthers(unitInHeading(heading)));
  const tries = rates.flatMap(rate =>
    ofKind('amount', 'taxable').map(amount => ({ cases, loose, rate, amount })),
  );
  const packed = rows.filter(({ figures }) => figures.get(cases)?.value);
  const used = tries.find(
    priced => packed.filter(row => allPieces(row, priced, surelyFillCases)).length * 2 > packed.length,
  );
  const found = used && rows.map(row => allPieces(row, used, fillCases));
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
  fit: typeof fillCases,
): number | null {
  const valueIn = (column: Column) => figures.get(column)?.value ?? 0;
  const [cases = 0, loose = 0, rate = 0] = [columns.cases, columns.loose, columns.rate].map(valueIn);
  const amount = toPaise(valueIn(columns.amount));
  if (!rate || !amount) return null;
  const pieces = quantityFor({ rate, amount, discounts: [], taxFactor: 1 }) ?? 0;
  const isWhole = cases ? fit(pieces, cases, loose) : pieces === loose;
  return isWhole ? pieces : null;
}

/** "5" and "10" are cases and what is in each, or loose ones beside them; nobody leaves loose what fills a case. */
function fillCases(pieces: number, cases: number, loose: number): boolean {
  const inCase = (pieces - loose) / cases;
  return pieces === cases * loose || (Number.isInteger(inCase) && inCase >= Math.max(2, loose));
}

/** Five cases that come to 105 pieces may as well have 100, and GST of 5 % in their amount. */
function surelyFillCases(pieces: number, cases: number, loose: number): boolean {
  const isTaxed = PRINTED_GST_RATES.slice(1).some(rate =>
    fillCases((100 * pieces) / (100 + rate), cases, loose),
  );
  return fillCases(pieces, cases, loose) && !isTaxed;
}
