import { formatReportQuantity } from '~/kit/figures/formats';
import { sumFigures } from '~/kit/figures/sum-figures';
import { notesBelow, type PrintTotal } from '~/kit/report/print/print-model';

type Lines = readonly { figures: Readonly<Record<string, number>> }[];

/**
 * Says what lowered the closing stock beside the columns of a statement that has none for damage: "Damage in this
 * period: 4". Below zero is stock that was added by hand. Empty for none.
 */
export function damageNote(lines: Lines): string {
  const { damage = 0 } = sumFigures(lines, ['damage']);
  return periodNote(damage > 0 ? 'Damage' : 'Added', damage);
}

/** The same as a line below the table on paper. */
export function damageTotals(lines: Lines): PrintTotal[] {
  return notesBelow([damageNote(lines)]);
}

/** Says all that went otherwise than to customers, for a statement that tells of its outward stock only what was sold. */
export function unsoldNotes(lines: Lines): string[] {
  const { purchaseReturns = 0 } = sumFigures(lines, ['purchaseReturns']);
  return [periodNote('Returned to suppliers', purchaseReturns), damageNote(lines)].filter(Boolean);
}

function periodNote(what: string, quantity: number): string {
  return quantity ? `${what} in this period: ${formatReportQuantity(Math.abs(quantity))}` : '';
}
