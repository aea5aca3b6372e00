import { compareCodeOrder, compareText } from '@zarvo/values/text-order';
import type { ReportLine } from '~/kit/report/report-view';

/** Where the sort doesn't decide: names in the order of their letters' codes, as registers have them. */
export function byNameAndId(a: ReportLine, b: ReportLine): number {
  return compareCodeOrder(a.name, b.name) || compareText(a.id, b.id);
}
