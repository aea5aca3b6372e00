import { measureLike } from '@zarvo/bill-model/bill-read/measures';
import { packOf, type RowTexts } from './describe-row';
import { countsOthers, isUnit } from './units';

interface CountedRow {
  unit: string;
  texts: RowTexts;
}

/**
 * A lone "L" is easily overlooked. Where most rows have a unit, the others have that of the rows whose packs are measured
 * alike, or it's told that theirs is unclear: 5 litres aren't 5 bottles. So is one that is the beginning of another's,
 * such as the "C" of "CTN".
 */
export function withLostUnits<Row extends CountedRow>(rows: Row[]): Row[] {
  // Other lone letters are stains.
  const units = rows.map(({ unit }) => (unit.length > 1 || isUnit(unit) ? unit : ''));
  const printed = [...new Set(units.filter(Boolean))];
  const isUsual = units.filter(Boolean).length * 2 > rows.length;
  const changesPacks = printed.some(countsOthers);
  return rows.map((row, index) => {
    const unit = units[index] ?? '';
    const { texts } = row;
    const unclear = { ...texts, unclear: [...texts.unclear, 'unit'] };
    const whole = printed.find(other => countsOthers(other) && isStart(row.unit, other));
    if (whole) return { ...row, unit: whole, texts: unclear };
    if (unit || !isUsual || !changesPacks) return { ...row, unit };
    const pack = packOf(texts);
    const alike = pack ? printed.filter(unit => measureLike(pack, 1, unit)) : printed;
    const [only, other] = alike;
    return only && !other ? { ...row, unit: only } : { ...row, unit, texts: unclear };
  });
}

function isStart(part: string, unit: string): boolean {
  return part !== '' && !isUnit(part) && unit.toUpperCase().startsWith(part.toUpperCase());
}
