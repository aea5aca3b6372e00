import { countsCases } from '@zarvo/bill-model/bill-read/count-packs';
import { measureInText } from '@zarvo/bill-model/bill-read/measures';
import type { Column } from './column';
import type { RowTexts } from './describe-row';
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

/** The unit of quantities that another column's packs make up, where the paper names none. */
export function withMeasuredUnits<Row extends MeasuredRow>(rows: Row[], columns: Column[]): Row[] {
  if (rows.some(({ unit }) => unit)) return rows;
  const isMeasured = columns.some(
    column =>
      COUNTS.includes(column.kind) &&
      !countsCases(unitInHeading(column.heading)) &&
      makesQuantities(rows, column),
  );
  return isMeasured ? rows.map(row => ({ ...row, unit: LITRES_OR_KILOGRAMS })) : rows;
}

function makesQuantities(rows: MeasuredRow[], column: Column): boolean {
  const counted = rows.flatMap(({ row, figures, texts }) => {
    const pack = measureInText(texts.printed_pack) ?? measureInText(texts.description);
    const packs = row.figures.get(column)?.value;
    return pack && packs ? [{ size: pack.amount, packs, quantity: figures.quantity }] : [];
  });
  return (
    counted.length * 2 > rows.length &&
    counted.some(({ size }) => size !== WHOLE) &&
    counted.every(({ size, packs, quantity }) => Math.abs((packs * size) / WHOLE - quantity) < ROUNDING)
  );
}
