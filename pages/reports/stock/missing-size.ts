import { firstNames } from '@zarvo/values/format';
import type { ReportLine } from '~/kit/report/report-view';

/** The names of items that count for nothing, because nobody says how many litres or kilograms they hold. */
export function itemsWithoutSize(lines: readonly ReportLine[]): string[] {
  return lines.flatMap(({ figures, name }) => (figures.missingSize ? name : []));
}

export function missingSizeNote(items: readonly string[]): string {
  const [has, shows] = items.length === 1 ? ['has', 'shows'] : ['have', 'show'];
  return items.length ? `${firstNames(items, 'item')} ${has} no litres/kg size and ${shows} zero` : '';
}
