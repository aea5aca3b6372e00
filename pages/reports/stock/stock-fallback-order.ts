import { compareText } from '@zarvo/values/text-order';
import type { ReportLine } from '~/kit/report/report-view';

/** Compares lines that the sort doesn't decide about: by their names, in which packs go by their size. */
export function byNameAndId(a: ReportLine, b: ReportLine): number {
  return compareText(a.name, b.name) || compareText(a.id, b.id);
}
