import { piecesIn } from '@zarvo/bill-model/bill-read/count-packs';
import { type Measure, measureInText, measureLike } from '@zarvo/bill-model/bill-read/measures';
import { lineText } from '../page/text-lines';
import type { Column } from './column';
import { isSound, type Roles } from './roles';
import type { TableRow } from './table-rows';
import { unitInHeading } from './units';

// Makers of fertilisers bill bags at a rate for the tonne: 85 bags of 50 KG at 26,879.00 come to 1,14,235.75.

const LARGE_UNITS = ['MT', 'QTL', 'KG', 'L'];

/** The rows with the rate of one pack, where that makes them add up and the printed one doesn't. */
export function withRatesOfPacks(printed: TableRow[], roles: Roles, columns: Column[]): TableRow[] {
  const rows = printed.map(row => withRateOfPiece(row, roles));
  const headed = unitInHeading(roles.rate.heading);
  const packs = rows.map(row => packInRow(row, columns));
  const sound = rows.filter(row => isSound(row, roles)).length;
  for (const unit of headed ? [headed] : LARGE_UNITS) {
    const priced = rows.map((row, index) => withRateOfPack(row, unit, roles.rate, packs[index]));
    const fitting = priced.filter((row, index) => row !== rows[index] && isSound(row, roles));
    if (fitting.length * 2 > rows.length && fitting.length > sound) return priced;
  }
  return rows;
}

/** Ledger programs say in each row what its rate is for: 120 "PCS" at 1,910.00 "per DOZ". */
function withRateOfPiece(row: TableRow, roles: Roles): TableRow {
  const rate = row.figures.get(roles.rate);
  if (!rate || isSound(row, roles)) return row;
  const words = [...row.cells.values()].flat().map(({ text }) => text);
  const pieces = Math.max(...[unitInHeading(roles.rate.heading), ...words].map(piecesIn));
  const priced = withRate(row, roles.rate, rate.value / pieces);
  return isSound(priced, roles) ? priced : row;
}

function withRateOfPack(row: TableRow, unit: string, column: Column, pack: Measure | undefined): TableRow {
  const rate = row.figures.get(column);
  const whole = measureLike(pack, 1, unit);
  if (!rate || !pack || !whole || pack.amount === whole.amount) return row;
  return withRate(row, column, (rate.value * pack.amount) / whole.amount);
}

function withRate(row: TableRow, column: Column, value: number): TableRow {
  const rate = row.figures.get(column);
  if (!rate) return row;
  return { ...row, figures: new Map(row.figures).set(column, { ...rate, value }), printedRate: rate.value };
}

function packInRow({ name, cells }: TableRow, columns: Column[]): Measure | undefined {
  const inColumn = columns
    .filter(({ kind }) => kind === 'pack')
    .flatMap(column => cells.get(column) ?? [])
    .map(({ text }) => text);
  return measureInText(inColumn.join(' ')) ?? measureInText(name.map(lineText).join(' '));
}
