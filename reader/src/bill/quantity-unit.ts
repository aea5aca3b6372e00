import { countsDozens } from '@zarvo/bill-model/bill-read/count-packs';
import type { Column } from './column';
import type { Roles } from './roles';
import type { SolvedRow } from './solve-row';
import { countsOthers, isUnit, unitInHeading } from './units';

/** "Rate 120.00 per Bag" */
const OF_RATE = /\bper\b/i;

/**
 * What a row's quantity is counted in: it's printed in its cell, in a column beside it, or once for all rows in its
 * heading. The heading of the rates tells it only where the quantity has no unit at all.
 */
export function unitOf(
  { row: { figures, cells, printedRate }, state }: SolvedRow,
  { quantity, rate }: Roles,
  columns: Column[],
): string {
  const wordIn = (column: Column) => {
    const text = (cells.get(column) ?? []).map(({ text }) => text).join('');
    // Of "CTN" nothing but its first letter may have been read; an I is a ruled line.
    return /^[A-Za-z]{2,6}\.?$|^[A-HJ-Z]$/.test(text) ? text : '';
  };
  const next = columns[columns.indexOf(quantity) + 1];
  const beside = next && (!next.kind || next.kind === 'quantity') ? wordIn(next) : '';
  const ofQuantity = columns.filter(({ kind, heading }) => kind === 'unit' && !OF_RATE.test(heading));
  // 120 pieces at a rate for the dozen are none, and neither are bags tonnes.
  const isRateOfOthers = printedRate !== null;
  const found = [
    figures.get(quantity)?.unit,
    isUnit(beside) ? beside : '',
    ...ofQuantity.filter(column => column === next).map(wordIn),
    unitInHeading(quantity.heading),
    ...ofQuantity.map(wordIn),
    ...columns.filter(({ kind }) => kind === 'unit').map(wordIn),
    state === 'open' ? '' : unitInHeading(rate.heading),
  ].find(unit => unit && !(isRateOfOthers && (countsOthers(unit) || countsDozens(unit))));
  return found?.replace(/[^A-Za-z/]/g, '') ?? '';
}
