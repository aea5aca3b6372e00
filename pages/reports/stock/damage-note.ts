import { roundSixDecimals } from '@zarvo/values/rounding';
import { formatReportQuantity } from '~/kit/figures/formats';
import { notesBelow, type PrintTotal } from '~/kit/report/print/print-model';

type Lines = readonly { figures: Readonly<Record<string, number>> }[];

/**
 * Says what lowered the closing stock beside the columns of a statement that has none for damage: "Damage in this
 * period: 4". Below zero is stock that was added by hand. Empty for none.
 */
export function damageNote(lines: Lines): string {
  const damage = sumOf(lines, 'damage');
  return periodNote(damage > 0 ? 'Damage' : 'Added', damage);
}

/** The same as a line below the table on paper. */
export function damageTotals(lines: Lines): PrintTotal[] {
  return notesBelow([damageNote(lines)]);
}

/** Says all that went otherwise than to customers, for a statement that tells of its outward stock only what was sold. */
export function unsoldNotes(lines: Lines): string[] {
  const returned = periodNote('Returned to suppliers', sumOf(lines, 'purchaseReturns'));
  return [returned, damageNote(lines)].filter(Boolean);
}

function periodNote(what: string, quantity: number): string {
  return quantity ? `${what} in this period: ${formatReportQuantity(Math.abs(quantity))}` : '';
}

function sumOf(lines: Lines, figure: string): number {
  return roundSixDecimals(lines.reduce((sum, { figures }) => sum + (figures[figure] ?? 0), 0));
}
