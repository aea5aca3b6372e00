/*
 * Lays out the list of documents that do not balance, on screen and on paper, from one column
 * table. Cell texts and figures come from the model's lines, while the paper heading takes its
 * dates from the search and its totals from the printed list.
 */
import { formatDate } from '@zarvo/values/format';
import { blankZero, formatReportAmount } from '~/kit/figures/formats';
import type { ColumnTable, FigureColumn } from '~/kit/report/list-columns';
import type { PrintedList, ReportPaper } from '~/kit/report/list-prints';
import { dateRangeLine } from '~/kit/report/print/print-model';
import type { PeriodSearch } from '~/runtime/search/period-search';
import { documentCount, documentTypeName, missingAccountNote, type UnbalancedLine } from './model';
import styles from './unbalanced-documents.module.css';

export const unbalancedColumns: ColumnTable<UnbalancedLine> = {
  date: {
    title: 'Tr.Date',
    width: '5.75rem',
    text: line => formatDate(line.date),
    paper: { title: 'Date', kind: 'code' },
  },
  type: { title: 'Doc.Type', width: '9.5rem', text: documentTypeName, paper: { maxEm: 12 } },
  reference: {
    title: 'Ref.No',
    width: 'minmax(8rem, 1fr)',
    fill: true,
    text: line => line.reference,
    paper: { title: 'Ref.No.', detail: missingAccountNote },
  },
  debit: amountColumn('Debit', line => line.debit),
  credit: amountColumn('Credit', line => line.credit),
  difference: { ...amountColumn('Difference', line => line.difference), cellClass: () => styles.alert },
  note: {
    title: 'Note',
    width: '14rem',
    text: missingAccountNote,
    // Paper has no column for the note, because the reference column already prints it as its
    // detail. Dropping that detail would lose the note in print.
    cellClass: () => styles.alert,
    paper: false,
  },
};

/**
 * Has to stay a function declaration: the table above calls it while the module loads, before this
 * point is reached.
 */
function amountColumn(title: string, figure: (line: UnbalancedLine) => number): FigureColumn<UnbalancedLine> {
  // A zero is left blank in the rows but written out in the totals.
  return {
    title,
    width: '7.5rem',
    figure,
    format: blankZero(formatReportAmount),
    formatTotal: formatReportAmount,
  };
}

export function unbalancedPaper(
  { total, count }: PrintedList<UnbalancedLine>,
  { start_date, end_date }: PeriodSearch,
): ReportPaper {
  // The label comes after the spread total, so it replaces one that the total might bring along.
  return {
    title: 'TRIAL BALANCE DIFFERENCES',
    lines: [{ label: dateRangeLine(start_date, end_date) }],
    totals: [{ ...total, label: `Total · ${documentCount(count)}` }],
  };
}
