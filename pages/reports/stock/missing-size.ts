import { counted, firstNames } from '@zarvo/values/format';
import type { PrintedList } from '~/kit/report/list-prints';
import type { ReportLine } from '~/kit/report/report-view';

/** The names of items that count for nothing, because nobody says how many litres or kilograms they hold. */
export function itemsWithoutSize(lines: readonly ReportLine[]): string[] {
  return lines.flatMap(({ figures, name }) => (figures.missingSize ? name : []));
}

/** Those that paper names: of marked items these alone, else all that the view tells of. */
export function printedWithoutSize(
  { marked, lines }: Pick<PrintedList<ReportLine>, 'marked' | 'lines'>,
  { missingSize }: { missingSize: readonly string[] },
): readonly string[] {
  return marked ? itemsWithoutSize(lines) : missingSize;
}

/** Names these items; empty without any. */
export function missingSizeNote(items: readonly string[]): string {
  return sizeNote(firstNames(items, 'item'), items.length);
}

/** Counts the lines of such items, where one may have many. */
export function missingSizeCount(lines: number): string {
  return sizeNote(counted(lines, 'line'), lines);
}

function sizeNote(what: string, count: number): string {
  const [has, shows] = count === 1 ? ['has', 'shows'] : ['have', 'show'];
  return count ? `${what} ${has} no litres/kg size and ${shows} zero` : '';
}
