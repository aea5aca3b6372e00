import { useMemo } from 'react';
import type { ReportSearchCommon } from '~/runtime/search/report-choices';
import type { SearchPatch } from './report-search';
import { groupLevel, isGroupRow, isOwnLine, type ListLine, type ReportRow } from './report-view';

interface MarkOptions<Line extends ListLine> {
  rows: readonly ReportRow<Line>[];
  /** The ids of the marked lines, as the address has them. */
  sel: readonly string[];
  patch: SearchPatch<Pick<ReportSearchCommon, 'sel'>>;
  /** A line that only tells more of the one above it marks that one. */
  marksByParts?: boolean | undefined;
  /** A report's own way of marking a line. */
  onToggle?: ((line: Line) => void) | undefined;
}

/** The lines of a list that the user has marked, to be printed or worked on. */
export function useLineMarks<Line extends ListLine>(options: MarkOptions<Line>) {
  const { rows, sel, patch, marksByParts = false, onToggle } = options;
  const selected = useMemo(() => new Set(sel), [sel]);
  const marked = useMemo(() => countMarked(rows, selected), [rows, selected]);

  const toggle = (row: ReportRow<Line>) => {
    if (isGroupRow(row) || (row.partOf !== undefined && !marksByParts)) return;
    const id = row.partOf ?? row.id;
    if (onToggle) onToggle(row);
    else void patch(({ sel }) => ({ sel: sel.includes(id) ? without(sel, id) : [...sel, id] }));
  };
  /** Marks these lines, or unmarks them if all are marked. */
  const toggleLines = (lines: readonly ListLine[]) => {
    const ids = new Set(lines.map(({ id }) => id));
    const others = sel.filter(id => !ids.has(id));
    void patch({ sel: lines.every(({ id }) => selected.has(id)) ? others : [...others, ...ids] });
  };
  const toggleAll = () => toggleLines(rows.filter(isOwnLine));
  const toggleGroup = (group: ReportRow<Line>) => toggleLines(rowsUnder(rows, group).filter(isOwnLine));
  return { selected, marked, toggle, toggleAll, toggleGroup };
}

/** The lines of a group, with those of the groups in it. */
function rowsUnder<Line extends ListLine>(
  rows: readonly ReportRow<Line>[],
  group: ReportRow<Line>,
): readonly ReportRow<Line>[] {
  const start = rows.indexOf(group) + 1;
  const end = rows.findIndex(
    (row, place) => place >= start && isGroupRow(row) && groupLevel(row) <= groupLevel(group),
  );
  return rows.slice(start, end < 0 ? rows.length : end);
}

/**
 * How many of the rows are marked. Counting ends at the last marked one: it begins anew with each mark, over 100,000
 * lines too.
 */
function countMarked(rows: readonly ReportRow<ListLine>[], marked: ReadonlySet<string>): number {
  let count = 0;
  for (let place = 0; place < rows.length && count < marked.size; place += 1) {
    const row = rows[place];
    if (row && isOwnLine(row) && marked.has(row.id)) count += 1;
  }
  return count;
}

function without(ids: readonly string[], gone: string): string[] {
  return ids.filter(id => id !== gone);
}
