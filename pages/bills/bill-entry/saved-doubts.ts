import type { BillProblem } from '@zarvo/bill-model/bill-checks';
import type { BillLine } from '@zarvo/bill-model/bill-line';
import { editItemsPayload } from '@zarvo/bill-model/bill-payload';
import { stableStringify } from '~/runtime/drafts/stable-json';

interface DoubtedBill {
  lines: readonly BillLine[];
  doubts: readonly BillProblem[];
}

/**
 * The doubts about a saved bill that its save hasn't answered: about its new and changed lines, and about what else is
 * doubtful only since it is changed.
 */
export function doubtsSinceSaved(now: DoubtedBill, saved: DoubtedBill): BillProblem[] {
  const answered = new Set(saved.doubts.map(doubt => doubtKey(doubt, saved.lines)));
  return now.doubts.filter(doubt => !answered.has(doubtKey(doubt, now.lines)));
}

function doubtKey({ at, text, line: id }: BillProblem, lines: readonly BillLine[]): string {
  const line = lines.find(other => other.id === id);
  // The number of a line changes with the lines above it.
  return [at, text.replace(/^Line \d+/, ''), line && lineKey(line)].join('|');
}

function lineKey(line: BillLine): string {
  // The category of an old line comes from its item.
  return stableStringify(editItemsPayload([line]).map(({ category_id: _, ...typed }) => typed));
}
