import { countsCases } from '@zarvo/bill-model/bill-read/count-packs';
import type { Column } from './column';
import { packOf, type RowTexts } from './describe-row';
import type { ColumnKind } from './headings';
import type { SolvedRow } from './solve-row';
import { unitInHeading } from './units';

// Makers bill pesticides by the litre, and some headings say so nowhere: "Nos. 40", "Qty 10.000" and "Rate 1,274.56" of
// bottles of 250 ML.

interface MeasuredRow extends SolvedRow {
  unit: string;
  texts: RowTexts;
}

/** The pack tells which of them it is. */
const LITRES_OR_KILOGRAMS = 'L/KG';
const WHOLE = 1000;
const ROUNDING = 0.006;
const COUNTS: readonly (ColumnKind | '')[] = ['quantity', 'shipped', 'unit', ''];

/**
 * The unit of quantities where the paper names none, but another column's packs make them up, or a pack would cost more
 * than its MRP.
 */
export function withMeasuredUnits<Row extends MeasuredRow>(rows: Row[], columns: Column[]): Row[] {
  if (rows.some(({ unit }) => unit)) return rows;
  const isMeasured = columns.some(column => {
    if (column.kind === 'list price') return isOverPrice(rows, column);
    const isCount = COUNTS.includes(column.kind) && !countsCases(unitInHeading(column.heading));
    return isCount && makesQuantities(rows, column);
  });
  return isMeasured ? rows.map(row => ({ ...row, unit: LITRES_OR_KILOGRAMS })) : rows;
}

function makesQuantities(rows: MeasuredRow[], column: Column): boolean {
  const packs = packsWith(rows, column);
  return (
    packs.some(({ size }) => size !== 1) &&
    packs.every(({ size, figure, quantity }) => Math.abs(figure * size - quantity) < ROUNDING)
  );
}

/** One price alone may be misread. */
const FEWEST_OVER = 2;

function isOverPrice(rows: MeasuredRow[], column: Column): boolean {
  const packs = packsWith(rows, column);
  const over = packs.filter(({ figure, rate }) => rate > figure);
  return (
    over.length >= FEWEST_OVER &&
    over.length * 2 > packs.filter(({ size }) => size < 1).length &&
    packs.every(({ size, figure, rate }) => rate * size <= figure)
  );
}

/** What a pack holds, in litres or kilograms, and the column's figure; none where few rows tell both. */
function packsWith(rows: MeasuredRow[], column: Column) {
  const packs = rows.flatMap(({ row, figures: { quantity, rate }, texts }) => {
    const pack = packOf(texts);
    const figure = row.figures.get(column)?.value;
    return pack && figure ? [{ size: pack.amount / WHOLE, figure, quantity, rate }] : [];
  });
  return packs.length * 2 > rows.length ? packs : [];
}
