/*
 * Lays out the near-expiry list on screen and on paper. The working day is fixed into the table
 * when it is built, so a caller must build it anew when the day changes.
 */
import { type ColumnTable, serialColumn, textColumn } from '~/kit/report/list-columns';
import type { ReportLine } from '~/kit/report/report-view';
import { classNames } from '~/kit/theme/class-names';
import styles from './columns.module.css';
import { isPastExpiry } from './model';
import type { nearExpirySortKeys } from './route';

export function nearExpiryColumns(
  today: string,
): ColumnTable<ReportLine, 'serial' | (typeof nearExpirySortKeys)[number]> {
  return {
    serial: serialColumn(),
    item: {
      title: 'Product Name',
      width: 'minmax(16rem, 1fr)',
      fill: true,
      text: line => line.name,
      paper: { title: 'Item Name', minEm: 14, maxEm: 30 },
    },
    batch: textColumn('Batch No.', '10rem', { paper: { kind: 'code' } }),
    mfg: textColumn('Mfg. Date', '6.5rem', { phone: 'late', paper: { kind: 'code' } }),
    exp: textColumn('Exp. Date', '6.5rem', {
      phone: 'main',
      // A missing date is read as an empty string, which isPastExpiry never counts as past, so
      // such a cell gets the expiry style alone.
      cellClass: ({ text }) =>
        classNames(styles.expiry, isPastExpiry(text.exp ?? '', today) && styles.past) || undefined,
      paper: { kind: 'code' },
    }),
  };
}
