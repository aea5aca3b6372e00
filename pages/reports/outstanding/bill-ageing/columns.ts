/*
 * Builds the columns of the ageing list from the day boundaries in use. The number of ranges can
 * change with the boundaries, but the table keeps the five keys r1 to r5 and hides those without a
 * range. The rest is the party, the mobile number and the closing balance.
 */
import { dayRanges } from '@zarvo/values/day-ranges';
import { formatAmountOrBlank, formatFixedAmount } from '~/kit/figures/formats';
import { type ColumnTable, type FigureColumn, figureColumn, textColumn } from '~/kit/report/list-columns';
import type { ReportLine } from '~/kit/report/report-view';
import { boundaryList, type DayBoundaries } from '../day-boundaries';
import type { billAgeingSortKeys } from './route';

/**
 * The columns of the list. There is one for each range that the boundaries make; together they hold all that is unpaid.
 */
export function billAgeingColumns(
  boundaries: DayBoundaries,
  hasMobiles: boolean,
): ColumnTable<ReportLine, (typeof billAgeingSortKeys)[number]> {
  const ranges = dayRanges(boundaryList(boundaries));
  const figure = (title: string, more: Partial<FigureColumn<ReportLine>> = {}) =>
    figureColumn(title, formatAmountOrBlank, { width: '8.5rem', formatTotal: formatFixedAmount, ...more });
  // With a range after 30 and up to 60 the title is 31 - 60, and the last one, after 120 without
  // an end, is 121 +. The first range starts at 0 instead of one day past a boundary. A place
  // without a range still returns a column, only hidden, so that sort keys and figures keep their
  // match.
  const range = (place: number) => {
    const found = ranges.find(other => other.place === place);
    if (!found) return figure('', { shown: false });
    const { after, to } = found;
    if (to === Number.POSITIVE_INFINITY) {
      return figure(`${after + 1} +`, { paper: { title: `${after + 1} & Above` } });
    }
    const from = place === 0 ? 0 : after + 1;
    return figure(`${from} - ${to}`, { paper: { title: `${from} To ${to}` } });
  };
  return {
    party: {
      title: 'Name',
      width: 'minmax(14rem, 1fr)',
      fill: true,
      // Read from the name of the line, not through a text key, as party is the key of the column.
      text: line => line.name,
      paper: { title: 'Name & Area', minEm: 14 },
    },
    mobile: textColumn('Mobile', '7.5rem', {
      shown: hasMobiles,
      phone: 'late',
      paper: { kind: 'code', exportOnly: true },
    }),
    r1: range(0),
    r2: range(1),
    r3: range(2),
    r4: range(3),
    r5: range(4),
    closing: figure('Cl. Bal.', { bold: true, phone: 'main' }),
  };
}
