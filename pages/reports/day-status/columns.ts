/*
 * Describes the columns of the two lists on the day status screen: the day's bills and the stock
 * alerts. Bill rows are all of one kind, while alert rows are either a group heading or a line, so
 * the alert cells first look at the kind. A heading puts its label in the name column and leaves
 * the other cells blank.
 */
import { DOC_NAMES } from '@zarvo/bill-model/document-types';
import type { DocumentRegisterRow } from '@zarvo/native-contract/books/documents/document-register';
import { formatBatchDate } from '@zarvo/values/batch-dates';
import { formatMoney } from '@zarvo/values/format';
import { formatReportQuantity } from '~/kit/figures/formats';
import type { ReportGridColumn } from '~/kit/grid/column';
import styles from './day-status.module.css';
import type { StockAlertRow } from './stock-alerts';

// The lists stand beside each other. In a window of 1,024 pixels their texts give up room before an amount leaves it.

export const billColumns: ReportGridColumn<DocumentRegisterRow>[] = [
  { key: 'number', title: 'Bill No.', width: 'minmax(5.5rem, 8rem)', cell: row => row.number },
  {
    key: 'type',
    title: 'Type',
    width: 'minmax(6rem, 7.5rem)',
    // A type without a known name shows its code rather than an empty cell.
    cell: row => DOC_NAMES[row.invoice_type] ?? row.invoice_type,
    phoneLate: true,
  },
  { key: 'party', title: 'Party', width: 'minmax(7rem, 1fr)', cell: row => row.party },
  { key: 'place', title: 'Place', width: 'minmax(5rem, 8rem)', cell: row => row.place, phoneLate: true },
  {
    key: 'net',
    title: 'Amount',
    width: '7.5rem',
    numeric: true,
    cell: row => formatMoney(row.net),
    phonePinned: true,
  },
];

/**
 * The line half of the union; headings lack fields such as packing, batch and qty.
 */
type AlertLine = Extract<StockAlertRow, { kind: 'line' }>;

/**
 * Wraps a cell that needs a line so that it also takes a heading, for which it gives an empty
 * text.
 */
const ofLine = (cell: (line: AlertLine) => string) => (row: StockAlertRow) =>
  row.kind === 'line' ? cell(row) : '';

/**
 * Days left uses ?? and not ||, so a batch that expires today shows 0, while one without a date
 * shows nothing.
 */
export const alertColumns: ReportGridColumn<StockAlertRow>[] = [
  {
    key: 'name',
    title: 'Product Name',
    width: 'minmax(10rem, 1fr)',
    holdsLabels: true,
    cell: row => (row.kind === 'group' ? row.label : row.name),
  },
  {
    key: 'packing',
    title: 'Packing',
    width: 'minmax(3.75rem, 5rem)',
    cell: ofLine(line => line.packing),
    phoneLate: true,
  },
  { key: 'batch', title: 'Batch No.', width: 'minmax(4.5rem, 6.5rem)', cell: ofLine(line => line.batch) },
  {
    key: 'expiry',
    title: 'Exp. Date',
    width: 'minmax(5rem, 6.5rem)',
    cell: ofLine(line => formatBatchDate(line.expiry)),
  },
  {
    key: 'days',
    title: 'Days',
    width: '2.75rem',
    numeric: true,
    cell: ofLine(line => String(line.daysLeft ?? '')),
    // Decided by the row's reason and not by its number, so the days stand out in the expired
    // section alone.
    cellClass: row => (row.alert === 'expired' ? styles.alert : undefined),
  },
  {
    key: 'qty',
    title: 'Qty',
    width: '4.25rem',
    numeric: true,
    phonePinned: true,
    cell: ofLine(line => formatReportQuantity(line.qty)),
    // Marks the quantity where it is itself the reason for the alert; in the other sections it is
    // plain.
    cellClass: row => (row.alert === 'negative' ? styles.alert : undefined),
  },
];
