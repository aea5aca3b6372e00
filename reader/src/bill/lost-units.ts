import { countsCases } from '@zarvo/bill-model/bill-read/count-packs';
import { measureLike, measureOf } from '@zarvo/bill-model/bill-read/measures';
import { packOf, type RowTexts } from './describe-row';

interface CountedRow {
  unit: string;
  texts: RowTexts;
}

/**
 * A lone "L" is easily overlooked. Where most rows have a unit, the others have that of the rows whose packs are measured
 * alike, or it's told that theirs is unclear: 5 litres aren't 5 bottles.
 */
export function withLostUnits<Row extends CountedRow>(rows: Row[]): Row[] {
  const printed = [...new Set(rows.flatMap(({ unit }) => unit || []))];
  const isUsual = rows.filter(({ unit }) => unit).length * 2 > rows.length;
  const changesPacks = printed.some(unit => measureOf(1, unit) || countsCases(unit));
  if (!isUsual || !changesPacks) return rows;
  return rows.map(row => {
    if (row.unit) return row;
    const { texts } = row;
    const pack = packOf(texts);
    const alike = pack ? printed.filter(unit => measureLike(pack, 1, unit)) : printed;
    const [only, other] = alike;
    if (only && !other) return { ...row, unit: only };
    return { ...row, texts: { ...texts, unclear: [...texts.unclear, 'unit'] } };
  });
}
