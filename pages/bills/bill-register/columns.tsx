import { paymentLabel } from '@zarvo/bill-model/document-types';
import { formatDate } from '@zarvo/values/format';
import { blankZero, formatCount, formatReportAmount } from '~/kit/figures/formats';
import type { ReportGridColumn } from '~/kit/grid/column';
import styles from './columns.module.css';
import { changeOf, invoiceTypeName, type RegisterRow, type RegisterSummary } from './model';
import { invoiceAmountColumns } from './route';

type Column = ReportGridColumn<RegisterRow>;

const amountOrBlank = blankZero(formatReportAmount);
const timeOfDay = new Intl.DateTimeFormat('en-IN', { hour: '2-digit', minute: '2-digit' });

const CHANGE_COLUMNS: Column[] = [
  { key: 'changed_at', title: 'Changed on', width: '10.5rem', total: '', cell: changedOn },
  { key: 'change', title: 'Change', width: '5.5rem', total: '', cell: row => changeOf(row)?.name },
];

function changedOn(row: RegisterRow): string {
  const day = changeOf(row)?.day;
  return day ? `${formatDate(day)}, ${timeOfDay.format(new Date(day.replace(' ', 'T')))}` : '';
}

/** The columns in their order; which of them stand at the left edge, `registerLeadColumns` tells. */
export function registerColumns(
  { rows, totals }: RegisterSummary,
  isShown: (column: string) => boolean,
  changed: boolean,
): Column[] {
  const optional: Column[] = [
    { key: 'received', title: 'Received', width: '6.25rem', cell: row => formatDate(row.received) },
    { key: 'type', title: 'Type', width: '8rem', cell: row => invoiceTypeName(row.invoice_type) },
    { key: 'book', title: 'Book', width: '8rem', cell: row => row.book },
  ];
  const particulars: Column[] = [
    { key: 'place', title: 'Place', width: '7rem', sortable: true, cell: row => row.place },
    { key: 'gstin', title: 'GSTIN', width: '10rem', cell: row => row.gstin },
    { key: 'mode', title: 'Mode', width: '4rem', cell: row => paymentLabel(row.mode) },
    { key: 'category', title: 'Category', width: '7rem', cell: row => row.categories.join(', ') },
    portalColumn('irn', 'IRN', row => row.irn_status),
    portalColumn('ewb', 'EWB', row => row.ewb_status),
  ];
  const ifShown = (column: Column) => isShown(column.key);
  const late = (column: Column): Column => ({ ...column, phoneLate: true });
  return [
    ...(changed ? CHANGE_COLUMNS : []),
    {
      key: 'number',
      title: 'Bill No',
      width: '6.5rem',
      sortable: true,
      total: `${formatCount(rows.length)} bills`,
      cell: row => row.number,
    },
    late({ key: 'date', title: 'Date', width: '6.25rem', sortable: true, cell: row => formatDate(row.date) }),
    ...optional.filter(ifShown).map(late),
    { key: 'party', title: 'Party', width: 'minmax(12rem, 1fr)', sortable: true, cell: row => row.party },
    ...particulars.filter(ifShown).map(late),
    ...invoiceAmountColumns
      .filter(({ key }) => isShown(key))
      .map(
        ({ key, title }): Column => ({
          key,
          title,
          width: key === 'net' ? '7.5rem' : '6.5rem',
          numeric: true,
          sortable: key === 'net',
          total: formatReportAmount(totals[key]),
          cell: row => amountOrBlank(row[key]),
          cellClass: () => (key === 'net' ? styles.net : undefined),
          phoneLate: key !== 'net',
          phonePinned: key === 'net',
        }),
      ),
  ];
}

/** How many columns lead up to and with the bill's number. */
export function registerLeadColumns(changed: boolean): number {
  return changed ? CHANGE_COLUMNS.length + 1 : 1;
}

/** A deleted bill stands out among those that were only changed. */
export function registerRowClass(row: RegisterRow): string | undefined {
  return changeOf(row)?.deleted ? styles.gone : undefined;
}

function portalColumn(key: string, title: string, status: (row: RegisterRow) => string): Column {
  return {
    key,
    title,
    width: '3rem',
    tick: true,
    cell: row => ({ active: '✓', cancelled: 'Cnl' })[status(row)],
    cellClass: row => (status(row) === 'cancelled' ? styles.gone : styles.active),
  };
}
