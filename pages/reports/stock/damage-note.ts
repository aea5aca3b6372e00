import { roundSixDecimals } from '@zarvo/values/rounding';
import { formatReportQuantity } from '~/kit/figures/formats';
import type { PrintTotal } from '~/kit/report/print/print-model';

/**
 * Says what lowered the closing stock beside the columns of a statement that has none for damage: "Damage in this
 * period: 4". Below zero is stock that was added by hand. Empty for none.
 */
export function damageNote(lines: readonly { figures: Readonly<Record<string, number>> }[]): string {
  const damage = roundSixDecimals(lines.reduce((sum, { figures }) => sum + (figures.damage ?? 0), 0));
  if (!damage) return '';
  return `${damage > 0 ? 'Damage' : 'Added'} in this period: ${formatReportQuantity(Math.abs(damage))}`;
}

/** The same as a line below the table on paper. */
export function damageTotals(...lines: Parameters<typeof damageNote>): PrintTotal[] {
  const label = damageNote(...lines);
  return label ? [{ label, values: {} }] : [];
}
