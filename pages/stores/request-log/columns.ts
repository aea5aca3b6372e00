/*
 * Describes how a request log row is laid out on screen, on paper and in the exported workbook.
 * The column table takes its cell texts from the model's functions, so the list, the print and the
 * Find text agree on wording. Columns that matter only for tracing a request are built by one
 * helper that keeps them off paper. A separate function gives the heading and the total of the
 * printed list.
 */
import type { RequestLogRow } from '@zarvo/native-contract/books/request-log/request-log';
import { counted } from '@zarvo/values/format';
import type { ColumnTable, TextColumn } from '~/kit/report/list-columns';
import type { PrintedList, ReportPaper } from '~/kit/report/list-prints';
import { dateRangeLine } from '~/kit/report/print/print-model';
import type { PeriodSearch } from '~/runtime/search/period-search';
import {
  actionText,
  addressText,
  changesText,
  deviceText,
  outcomeText,
  receivedText,
  whoText,
} from './model';
import styles from './request-log.module.css';

/**
 * Outcomes that are not listed, such as done or stopped, look up undefined and so get no class.
 */
const OUTCOME_CLASSES: Readonly<Record<string, string | undefined>> = {
  refused: styles.failed,
  failed: styles.failed,
  repeat: styles.repeat,
};

/**
 * The count goes only into the total under the first column; the screen passes the number of rows
 * left by Find, so the table has to be rebuilt when that changes.
 */
export function requestLogColumns(count: number): ColumnTable<RequestLogRow> {
  return {
    received: {
      title: 'Received',
      width: '10.5rem',
      text: receivedText,
      total: counted(count, 'request'),
      paper: { kind: 'code' },
    },
    action: {
      title: 'Request',
      width: 'minmax(11rem, 0.8fr)',
      text: actionText,
      phone: 'main',
      paper: { minEm: 13, maxEm: 20 },
    },
    outcome: {
      title: 'Result',
      width: '5.5rem',
      text: outcomeText,
      // Colours the result cell alone, from the raw outcome and not from the word shown.
      cellClass: ({ outcome }) => OUTCOME_CLASSES[outcome],
      paper: { minEm: 6, maxEm: 7 },
    },
    who: { title: 'Who', width: 'minmax(8rem, 0.5fr)', text: whoText, paper: { minEm: 9, maxEm: 14 } },
    device: {
      title: 'Device',
      width: 'minmax(8rem, 0.5fr)',
      text: deviceText,
      paper: { minEm: 10, maxEm: 14 },
    },
    address: { title: 'Address', width: '8.5rem', text: addressText, phone: 'late', paper: { kind: 'code' } },
    changes: {
      title: 'Changed',
      width: 'minmax(14rem, 1.2fr)',
      text: changesText,
      fill: true,
      phone: 'late',
    },
    email: exported('Email', row => row.user_email, { screen: false }),
    status: exported('Status', row => String(row.status), { screen: false }),
    request: exported('Request id', row => row.request_id, { width: '11.5rem' }),
    handling: exported('Handling id', row => row.id, { width: '9rem' }),
    repeat: exported('Repeat of', row => row.repeat_of, { screen: false }),
    path: exported('Path', row => row.path, { screen: false }),
  };
}

/** A column that the workbook has and paper doesn't. */
function exported(
  title: string,
  text: (row: RequestLogRow) => string,
  more: Partial<TextColumn<RequestLogRow>>,
): TextColumn<RequestLogRow> {
  // The caller's settings are spread last so that they win: the request id gets 11.5rem in place
  // of 9rem. A caller that passed its own paper would lose exportOnly.
  return { title, width: '9rem', text, muted: true, phone: 'late', paper: { exportOnly: true }, ...more };
}

/**
 * The count and the Find text come from the printed list, the days from the address. The total has
 * no values, since no column of the log is summed.
 */
export function requestLogPaper(
  { count, find }: PrintedList<RequestLogRow>,
  { start_date, end_date }: PeriodSearch,
): ReportPaper {
  return {
    lines: [{ label: dateRangeLine(start_date, end_date) }],
    choices: [find],
    totals: [{ label: `Total · ${counted(count, 'request')}`, values: {} }],
  };
}
