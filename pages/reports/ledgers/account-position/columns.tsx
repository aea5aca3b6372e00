/*
 * Describes the columns of the account position for the grid, for paper and for export. The table
 * depends on the rows: date, reference and quantity appear on screen only while some section shows
 * its documents. Paper leaves those three columns to the export and puts their content into the
 * description instead, through `printedText`.
 */
import { formatDate } from '@zarvo/values/format';
import {
  blankZero,
  formatAmountOrBlank,
  formatCount,
  formatFixedAmount,
  formatReportQuantity,
} from '~/kit/figures/formats';
import type { ColumnTable, FigureColumn, TextColumn } from '~/kit/report/list-columns';
import styles from './columns.module.css';
import type { PositionRow } from './model';

const quantityOrBlank = blankZero(formatReportQuantity);

export function positionColumns(rows: readonly PositionRow[]): ColumnTable<PositionRow> {
  // One open section is enough to show the three document columns; with all sections folded they
  // would only stand empty.
  const shown = rows.some(({ kind }) => kind === 'document');
  // Makes a column that is for export only on paper, since `printedText` already carries the date
  // and reference there.
  const text = (title: string, width: string, of: (row: PositionRow) => string): TextColumn<PositionRow> => ({
    title,
    width,
    text: of,
    shown,
    paper: { kind: 'code', exportOnly: true },
  });
  // A zero is left blank in the rows, but a total is written out even when it is zero.
  const amount = (title: string, of: (row: PositionRow) => number): FigureColumn<PositionRow> => ({
    title,
    width: '9rem',
    figure: of,
    format: formatAmountOrBlank,
    formatTotal: formatFixedAmount,
  });
  return {
    desc: {
      title: 'Description',
      width: 'minmax(16rem, 1fr)',
      fill: true,
      // The plain label serves as text and export value, while `cell` adds the fold mark and the
      // count for the screen alone.
      text: row => row.label,
      cell: row => <Description row={row} />,
      paper: { minEm: 16, value: printedText, exportValue: row => row.label },
    },
    date: text('Date', '6.25rem', row => formatDate(row.date)),
    ref: text('Ref.No.', '8rem', row => row.reference),
    qty: {
      title: 'Qty',
      width: '5rem',
      figure: row => row.quantity,
      format: quantityOrBlank,
      shown,
      paper: { exportOnly: true },
    },
    credit: amount('Credit', row => row.credit),
    debit: amount('Debit', row => row.debit),
  };
}

/**
 * A section without documents shows its bare label, because there is nothing to unfold. One with
 * three shows the mark, the label and (3); the mark is hidden from screen readers as decoration.
 */
function Description({ row: { kind, label, count, open } }: { row: PositionRow }) {
  if (kind === 'document') return <span className={styles.document}>{label}</span>;
  if (!count) return label;
  return (
    <>
      <span aria-hidden="true">{open ? '▾' : '▸'}</span> {label}{' '}
      <span className={styles.count}>({formatCount(count)})</span>
    </>
  );
}

/** The text of a row on paper, where a document stands in one line under its section. */
function printedText({ kind, date, reference, label, quantity }: PositionRow): string {
  if (kind === 'section') return label;
  // Blank parts are dropped so that they leave no gap. A cheque, whose quantity is 0, prints as
  // its date, number and label, two spaces apart and set in by three.
  const parts = [formatDate(date), reference, label, quantityOrBlank(quantity)];
  return `   ${parts.filter(Boolean).join('  ')}`;
}
