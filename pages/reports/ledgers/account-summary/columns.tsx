/*
 * Builds the columns of the account summary for screen and paper. One helper makes the text
 * columns and another the figure columns; particulars and balance are written out because they
 * follow rules of their own. The texts of a document and its balance stand on its first line only,
 * while item figures are read from every line. The opening balance comes in from outside, since it
 * decides how a balance of nothing is written.
 */
import { formatDate } from '@zarvo/values/format';
import { blankZero, formatAmountOrBlank, formatBalance, formatReportQuantity } from '~/kit/figures/formats';
import type { ColumnTable, FigureColumn, TextColumn } from '~/kit/report/list-columns';
import styles from './columns.module.css';
import type { AccountSummaryLine } from './model';

type FigureKey = 'units' | 'price' | 'gross' | 'debit' | 'credit';

/** A balance with its side. Where the account comes to nothing, it stays on the side that it came from. */
export function formatFromOpening(balance: number, opening: number): string {
  // With an opening of -150, a balance of 0 gives "0.00 Cr". With an opening of zero or above, or
  // a balance other than 0, formatBalance decides.
  return !balance && opening < 0 ? '0.00 Cr' : formatBalance(balance);
}

export function accountSummaryColumns(opening: number): ColumnTable<AccountSummaryLine> {
  /** A column for a text of the document: only its first line has it. */
  const text = (
    title: string,
    width: string,
    of: (line: AccountSummaryLine) => string,
  ): TextColumn<AccountSummaryLine> => ({
    title,
    width,
    text: line => (line.first ? of(line) : ''),
    paper: { kind: 'code', title: title.toUpperCase().replaceAll('.', '') },
  });
  // The extra settings are spread last and replace whole properties: the paper setting of gross
  // takes the place of the default one, so nothing of the default is merged in.
  const figure = (
    key: FigureKey,
    title: string,
    more: Partial<FigureColumn<AccountSummaryLine>> = {},
  ): FigureColumn<AccountSummaryLine> => ({
    title,
    width: '7.5rem',
    figure: line => line[key],
    format: formatAmountOrBlank,
    paper: { title: title.toUpperCase() },
    ...more,
  });
  return {
    date: text('Date', '5.75rem', line => formatDate(line.date)),
    type: text('Type', '3.25rem', line => line.type),
    ref: text('Ref.No.', '8rem', line => line.ref),
    particulars: {
      title: 'Particulars',
      width: 'minmax(14rem, 1fr)',
      fill: true,
      text: line => line.particulars,
      cellClass: line => (line.first ? undefined : styles.further),
      paper: { title: 'PARTICULARS', minEm: 12 },
    },
    units: figure('units', 'Units', {
      width: '5rem',
      format: blankZero(formatReportQuantity),
      summed: false,
    }),
    price: figure('price', 'Price', { width: '6.5rem', summed: false }),
    gross: figure('gross', 'Gross', {
      summed: false,
      cellClass: () => styles.gross,
      paper: { title: 'AMOUNT' },
    }),
    debit: figure('debit', 'Debit', { width: '8rem' }),
    credit: figure('credit', 'Credit', { width: '8rem' }),
    balance: {
      title: 'Balance',
      width: '9rem',
      figure: line => line.balance,
      // Further items carry the same balance as their document's first line, because the model
      // moves it only there. Blanking them leaves one balance to a document; the opening line
      // counts as first and keeps its own.
      isBlank: line => !line.first,
      format: balance => formatFromOpening(balance, opening),
      phone: 'main',
      paper: { title: 'BALANCE' },
    },
  };
}
