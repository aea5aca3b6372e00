import { formatCount, formatReportQuantity } from '~/kit/figures/formats';
import type { ReportGridColumn } from '~/kit/grid/column';
import { figureColumn } from '~/kit/report/report-columns';
import type { ReportRow } from '~/kit/report/report-view';
import styles from './screen.module.css';

type Column = ReportGridColumn<ReportRow>;

export function groupColumns(count: number): Column[] {
  return [
    textColumn('code', 'Code', '6.5rem'),
    {
      ...textColumn('name', 'Group', 'minmax(14rem, 1.4fr)'),
      total: `${formatCount(count)} groups`,
      cellClass: () => styles.name,
    },
    textColumn('company', 'Company', 'minmax(8rem, 0.8fr)'),
    textColumn('technical', 'Technical name', 'minmax(10rem, 1.2fr)'),
    textColumn('hsn', 'HSN', '6rem'),
    figureColumn('gst', 'GST %', {}, formatReportQuantity, { width: '5rem', summed: false }),
    textColumn('category', 'Category', '8rem'),
    {
      ...figureColumn('items', 'Packings', {}, count => (count ? formatCount(count) : ''), {
        width: '5.5rem',
        summed: false,
      }),
      // A group without a packing can't be billed.
      cellClass: row => (row.figures.items ? undefined : styles.none),
    },
  ];
}

function textColumn(key: string, title: string, width: string): Column {
  return {
    key,
    title,
    width,
    sortable: true,
    phoneLate: key !== 'name',
    cell: row => (row.kind === 'line' ? row.text[key] : ''),
  };
}
