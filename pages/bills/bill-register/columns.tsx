/*
 * Describes the columns of the bill register: how a row becomes text or a figure on screen, on
 * paper and in the workbook. One table serves both the plain list and the list of changes; the
 * caller's `changed` flag shows or hides the change columns. Small builders give the repeated
 * columns a common shape, and `portal` wraps such a column to turn a status into a tick. What a
 * row says about its change comes from `changeOf` in the model, which gives null for an ordinary
 * bill.
 */
import { paymentLabel } from '@zarvo/bill-model/document-types';
import { counted, formatDate } from '@zarvo/values/format';
import { blankZero, formatReportAmount } from '~/kit/figures/formats';
import type { ColumnTable, FigureColumn, TextColumn } from '~/kit/report/list-columns';
import styles from './columns.module.css';
import { changeOf, invoiceTypeName, type RegisterRow, type RegisterSummary } from './model';
import {
  type invoiceAmountColumns,
  invoiceOnRequestColumns,
  type invoiceOptionalColumns,
  type invoiceSortKeys,
} from './route';

type AmountKey = (typeof invoiceAmountColumns)[number];
/**
 * Sortable and optional keys come from the route's arrays, so the address and this table share one
 * spelling. The three change columns are in neither array: the address can't sort by them, hide
 * them or ask for them.
 */
type ColumnKey =
  | (typeof invoiceSortKeys)[number]
  | (typeof invoiceOptionalColumns)[number]
  | 'change'
  | 'changed_at'
  | 'changed_day';

const amountOrBlank = blankZero(formatReportAmount);
/**
 * Built once, since creating an Intl formatter costs far more than using it. No time zone is
 * given, so it writes the time in the zone of the machine.
 */
const timeOfDay = new Intl.DateTimeFormat('en-IN', { hour: '2-digit', minute: '2-digit' });
/**
 * Paper and workbook get words where the screen has a tick.
 */
const PORTAL_TEXTS = { active: 'Yes', cancelled: 'Cancelled', '': '' };

export function registerColumns(
  { rows }: Pick<RegisterSummary, 'rows'>,
  changed: boolean,
): ColumnTable<RegisterRow, ColumnKey> {
  /** Bill by bill on paper, too; what is only of use in a workbook stands only there. */
  const text = (
    key: string,
    title: string,
    width: string,
    of: (row: RegisterRow) => string,
    paper: TextColumn<RegisterRow>['paper'] = { kind: 'code' },
  ): TextColumn<RegisterRow> => ({
    title,
    width,
    text: of,
    onRequest: invoiceOnRequestColumns.includes(key),
    phone: 'late',
    paper,
  });
  // AmountKey limits the key to the numeric columns. A zero in a row is left blank, while a total
  // goes through the plain format.
  const amount = (key: AmountKey, title: string): FigureColumn<RegisterRow> => ({
    title,
    width: '6.5rem',
    figure: row => row[key],
    format: amountOrBlank,
    formatTotal: formatReportAmount,
    onRequest: invoiceOnRequestColumns.includes(key),
    phone: 'late',
  });
  const exportOnly = { exportOnly: true };
  return {
    changed_at: {
      title: 'Changed on',
      width: '10.5rem',
      text: changedOn,
      shown: changed,
      paper: false,
    },
    change: {
      title: 'Change',
      width: '5.5rem',
      // Falls back to an empty text because rows of the plain list go through the same table.
      text: row => changeOf(row)?.name ?? '',
      shown: changed,
      paper: { kind: 'code', value: changeText, exportValue: row => changeOf(row)?.name ?? '' },
    },
    changed_day: {
      title: 'Changed on',
      width: '',
      // Never on screen: it gives the workbook the date in a cell of its own. The printed Change
      // column joins name and date through `changeText`, but its `exportValue` holds the name
      // alone, so the date would otherwise be missing from the workbook.
      text: row => formatDate(changeOf(row)?.day),
      shown: changed,
      screen: false,
      paper: { kind: 'code', exportOnly: true },
    },
    number: {
      title: 'Bill No',
      width: '6.5rem',
      // The total under this column is the count of the rows passed in, not a sum.
      text: row => row.number,
      total: counted(rows.length, 'bill'),
      paper: { kind: 'code' },
    },
    date: text('date', 'Date', 'minmax(5.25rem, 6.25rem)', row => formatDate(row.date)),
    received: text('received', 'Received', 'minmax(5.25rem, 6.25rem)', row => formatDate(row.received), {
      kind: 'code',
      title: 'Recd.Date',
    }),
    type: text('type', 'Type', 'minmax(7.25rem, 8rem)', row => invoiceTypeName(row.invoice_type), {
      minEm: 5,
      maxEm: 10,
    }),
    book: text('book', 'Book', '8rem', row => row.book, exportOnly),
    party: {
      title: 'Party',
      width: 'minmax(11rem, 1fr)',
      fill: true,
      text: row => row.party,
      paper: { minEm: 12, maxEm: 30 },
    },
    place: text('place', 'Place', 'minmax(5.5rem, 7rem)', row => row.place),
    gstin: text('gstin', 'GSTIN', '10rem', row => row.gstin),
    mode: text('mode', 'Mode', 'minmax(3.25rem, 4rem)', row => paymentLabel(row.mode)),
    category: text(
      'category',
      'Category',
      'minmax(5.5rem, 7rem)',
      row => row.categories.join(', '),
      exportOnly,
    ),
    irn: portal(
      text('irn', 'IRN', '3rem', () => ''),
      row => row.irn_status,
    ),
    ewb: portal(
      text('ewb', 'EWB', '3rem', () => ''),
      row => row.ewb_status,
    ),
    taxable: amount('taxable', 'Taxable'),
    cgst: amount('cgst', 'CGST'),
    sgst: amount('sgst', 'SGST'),
    igst: amount('igst', 'IGST'),
    other_additions: amount('other_additions', 'Add'),
    other_deductions: amount('other_deductions', 'Less'),
    net: { ...amount('net', 'Net'), width: '7.5rem', phone: 'main', cellClass: () => styles.net },
  };
}

function changedOn(row: RegisterRow): string {
  const day = changeOf(row)?.day;
  // Expects a date and time parted by a space: '2024-05-03 14:05:00' becomes
  // '2024-05-03T14:05:00', the standard form that is read as local time. An unreadable value would
  // make `format` throw a RangeError.
  return day ? `${formatDate(day)}, ${timeOfDay.format(new Date(day.replace(' ', 'T')))}` : '';
}

function changeText(row: RegisterRow): string {
  const change = changeOf(row);
  return change ? `${change.name} ${formatDate(change.day)}` : '';
}

/** How many columns lead up to and with the bill's number. */
export function registerLeadColumns(changed: boolean): number {
  // With changes shown, `changed_at` and `change` stand before the number, which makes three.
  // `changed_day` is off screen and not counted. Adding or moving a column ahead of the number
  // means changing this figure too.
  return changed ? 3 : 1;
}

/** A deleted bill stands out among those that were only changed. */
export function registerRowClass(row: RegisterRow): string | undefined {
  return changeOf(row)?.deleted ? styles.gone : undefined;
}

/**
 * The given column supplies title, width and on-request state; the properties after the spread
 * replace its text and paper, so the empty text that callers pass is never used.
 */
function portal(
  column: TextColumn<RegisterRow>,
  status: (row: RegisterRow) => RegisterRow['irn_status'],
): TextColumn<RegisterRow> {
  return {
    ...column,
    tick: true,
    // The lookup needs an entry for each status, the empty one included, or the cell would get
    // undefined.
    text: row => ({ active: '✓', cancelled: 'Cnl', '': '' })[status(row)],
    // An empty status also takes the active style, which has no text to colour there.
    cellClass: row => (status(row) === 'cancelled' ? styles.gone : styles.active),
    paper: { kind: 'code', exportOnly: true, value: row => PORTAL_TEXTS[status(row)] },
  };
}
