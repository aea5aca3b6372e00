import { compareCodeOrder, compareText } from '@zarvo/values/text-order';
import type { ReportLine } from '~/kit/report/report-view';

/**
 * Compares lines that the sort doesn't decide about: by their names in the order of the letters' codes, as registers
 * have them.
 */
export function byNameAndId(a: ReportLine, b: ReportLine): number {
  return compareCodeOrder(a.name, b.name) || compareText(a.id, b.id);
}
