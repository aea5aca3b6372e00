import { onceEach } from '@zarvo/values/once-each';
import { isGroupRow, type ListLine, type ReportRow } from './report-view';

/** Of a longer list all lines are read once, and not anew what each letter in Find leaves of them. */
const LONG_LIST = 10_000;

/** The least and the largest figure of a column, where they are known without reading every row. */
export interface FigureEnds {
  least: number;
  most: number;
  /** No figure between them has decimals. */
  isWhole?: boolean;
}

interface MeasuredColumn<Line extends ListLine> {
  key: string;
  /** The figure of a line or of a group; NaN where nobody knows it. */
  figure(row: ReportRow<Line>): number;
  format(figure: number): string;
  ends?: FigureEnds | undefined;
}

interface Range {
  least: number;
  most: number;
  isWhole: boolean;
}

const NO_RANGE: Range = { least: 0, most: 0, isWhole: true };

const rangesOfListed = onceEach((_: readonly ListLine[]) => new Map<string, Range>());

/**
 * For each column of figures a text that is as long as its longest; to write them all would take too long. Each row is
 * read once for all columns, when the first of them asks. `listed` are the lines that the rows were chosen from.
 */
export function longestFigures<Line extends ListLine>(
  columns: readonly MeasuredColumn<Line>[],
  rows: readonly ReportRow<Line>[],
  listed: readonly Line[] | undefined,
): ReadonlyMap<string, () => string> {
  const unknown = columns.filter(({ ends }) => !ends);
  let ranges: ReadonlyMap<string, Range> | undefined;
  const rangeOf = ({ key, ends }: MeasuredColumn<Line>): Range => {
    if (ends) return { isWhole: false, ...ends };
    ranges ??= readRanges(unknown, rows, listed);
    return ranges.get(key) ?? NO_RANGE;
  };
  return new Map(
    columns.map(column => [
      column.key,
      () => {
        const { least, most, isWhole } = rangeOf(column);
        // Of 1,000 and 7.125 neither is the longest: that is 1,000.888.
        const figures = [least, most].map(end => (isWhole ? end : Math.trunc(end) + Math.sign(end) * 0.888));
        return figures.map(column.format).reduce((one, other) => (other.length > one.length ? other : one));
      },
    ]),
  );
}

function readRanges<Line extends ListLine>(
  columns: readonly MeasuredColumn<Line>[],
  rows: readonly ReportRow<Line>[],
  listed: readonly Line[] | undefined,
): ReadonlyMap<string, Range> {
  const ranges = new Map<string, Range>();
  const ofLines = listed && rangesOfListed(listed);
  const unread = columns.filter(({ key }) => !ofLines?.has(key));
  if (!listed || !ofLines || (unread.length && rows.length <= LONG_LIST)) {
    widen(ranges, columns, rows);
    return ranges;
  }
  if (unread.length) widen(ofLines, unread, listed);
  for (const [key, range] of ofLines) ranges.set(key, { ...range });
  widen(ranges, columns, rows.filter(isGroupRow));
  return ranges;
}

function widen<Line extends ListLine>(
  ranges: Map<string, Range>,
  columns: readonly MeasuredColumn<Line>[],
  rows: readonly ReportRow<Line>[],
): void {
  const widened = columns.map(column => {
    const range = ranges.get(column.key) ?? { ...NO_RANGE };
    ranges.set(column.key, range);
    return { column, range };
  });
  for (const row of rows) {
    for (const { column, range } of widened) {
      const value = column.figure(row);
      // A figure that nobody knows isn't written, and 0 is never the longest: most rows have it in most columns.
      if (!value) continue;
      range.least = Math.min(range.least, value);
      range.most = Math.max(range.most, value);
      range.isWhole &&= Number.isInteger(value);
    }
  }
}
