/*
 * Describes the columns of the accounts list once for screen and paper: how each takes its text or
 * figure from an AccountRow, how wide it is and where it shows. accountColumns builds the table
 * from the two flags in ShownColumns, with text() and side() making the columns that differ
 * little. The balance is signed, above zero in credit; the screen shows it in one column, and
 * paper gets it split into debit and credit.
 */
import { blankZero, formatDrCr, formatReportAmount } from '~/kit/figures/formats';
import type { ColumnTable, FigureColumn, TextColumn } from '~/kit/report/list-columns';
import { type AccountRow, balanceText, creditOpening } from './model';
import type { accountsSortKeys } from './route';
import styles from './screen.module.css';

/** Columns that would say nothing are left out: the type of a list of one type, and representatives nobody has. */
export interface ShownColumns {
  type: boolean;
  rep: boolean;
}

type ColumnKey = (typeof accountsSortKeys)[number] | 'phone' | 'gstin' | 'opening' | 'debit' | 'credit';

const amountOrBlank = blankZero(formatReportAmount);

/** On a small screen the columns give way before the balance goes out of sight. */
export function accountColumns(shown: ShownColumns): ColumnTable<AccountRow, ColumnKey> {
  return {
    name: {
      title: 'A/c name',
      width: 'minmax(16rem, 1.6fr)',
      fill: true,
      text: row => row.name,
      cellClass: () => styles.name,
      paper: { title: 'A/c Name' },
    },
    place: text('City', 'minmax(6.5rem, 0.8fr)'),
    type: { ...text('A/c type', 'minmax(6.5rem, 10rem)', 'A/c Type'), shown: shown.type },
    group: { ...text('Group', 'minmax(4.5rem, 9rem)'), paper: { maxEm: 12, exportOnly: true } },
    rep: {
      ...text('Representative', 'minmax(7.5rem, 9rem)'),
      shown: shown.rep,
      paper: { title: 'Rep.', kind: 'code' },
    },
    phone: {
      ...text('Phone', 'minmax(5.5rem, 8rem)'),
      // The phone is not among the texts that accountListRows puts into row.text, so the reader
      // that text() gives would find nothing here.
      text: row => row.account.phone,
      paper: { kind: 'code' },
    },
    gstin: {
      ...text('GSTIN', 'minmax(8.25rem, 10.5rem)'),
      text: row => row.gstins,
      paper: { kind: 'code', exportOnly: true },
    },
    opening: {
      title: 'Op. balance',
      width: 'minmax(7.5rem, 9rem)',
      phone: 'late',
      figure: row => creditOpening(row.account),
      // A debit opening of 500 arrives as -500 and passes false; a credit one stays 500 and passes
      // true.
      format: opening => formatDrCr(opening, opening > 0),
      summed: false,
      paper: { title: 'Op. Balance', exportOnly: true },
    },
    balance: {
      title: 'Balance',
      width: 'minmax(8rem, 9.5rem)',
      phone: 'main',
      figure: row => row.figures.balance ?? 0,
      format: balanceText,
      redBelowZero: true,
      paper: false,
    },
    debit: side('Debit', -1),
    credit: side('Credit', 1),
  };
}

function text(title: string, width: string, paperTitle = title): TextColumn<AccountRow> {
  return {
    title,
    width,
    phone: 'late',
    text: (row, key) => row.text[key] ?? '',
    paper: { title: paperTitle, maxEm: 12 },
  };
}

/** The column for balances of one side: paper has debit and credit apart. */
function side(title: string, sign: 1 | -1): FigureColumn<AccountRow> {
  return {
    title,
    screen: false,
    // A balance of -250 gives 250 under Debit (-1 * -250) and 0 under Credit, so a row fills one
    // side at most. A missing balance counts as 0.
    figure: ({ figures }) => Math.max(0, sign * (figures.balance ?? 0)),
    format: amountOrBlank,
    formatTotal: formatReportAmount,
  };
}
