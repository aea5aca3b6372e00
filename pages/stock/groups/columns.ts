/*
 * Sets heading, width and format of each column in the list of groups.
 */
import { formatCount, formatReportQuantity } from '~/kit/figures/formats';
import { type ColumnTable, figureColumn, textColumn } from '~/kit/report/list-columns';
import type { ReportLine } from '~/kit/report/report-view';
import type { stockGroupsSortKeys } from './route';
import styles from './screen.module.css';

const late = { phone: 'late' } as const;

/**
 * The keys must match the text and figures that groupLines puts in a line: gst and items are
 * figures, the rest texts. Neither figure is summed; rates of 5 and 18 have no useful total. A
 * count of 0 shows as an empty cell with its own style.
 */
export const groupColumns: ColumnTable<ReportLine, (typeof stockGroupsSortKeys)[number]> = {
  code: textColumn('Code', '6.5rem', late),
  name: textColumn('Group', 'minmax(14rem, 1.4fr)', { fill: true, cellClass: () => styles.name }),
  company: textColumn('Company', 'minmax(8rem, 0.8fr)', late),
  technical: textColumn('Technical name', 'minmax(10rem, 1.2fr)', late),
  hsn: textColumn('HSN', '6rem', late),
  gst: figureColumn('GST %', formatReportQuantity, { width: '5rem', summed: false }),
  category: textColumn('Category', '8rem', late),
  items: figureColumn('Packings', count => (count ? formatCount(count) : ''), {
    width: '5.5rem',
    summed: false,
    // A group without a packing stands out: it can't be billed.
    cellClass: line => (line.figures.items ? undefined : styles.none),
  }),
};
