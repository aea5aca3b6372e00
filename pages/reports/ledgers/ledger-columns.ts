import { formatDate } from '@zarvo/values/format';
import { blankZero, formatAmountOrBlank, formatBalance, formatCount } from '~/kit/figures/formats';
import type { ColumnTable, FigureColumn, TextColumn } from '~/kit/report/list-columns';
import type { ledgerHideable } from './ledger-search';
import type { LedgerRow } from './ledger-view';

type ColumnKey =
  (typeof ledgerHideable)[number] | 'date' | 'debit' | 'credit' | 'balance' | 'days' | 'interest';

/** The columns that a report on ledgers has beside date, description, debit and credit. */
export interface LedgerColumns {
  company?: boolean;
  type?: boolean;
  ref?: boolean;
  particulars?: boolean;
  /** Whether there is a column of balances; there is one unless a report goes without. */
  balance?: boolean;
  interest?: boolean;
}

const amount = (key: 'debit' | 'credit', title: string): FigureColumn<LedgerRow> => ({
  title,
  width: '7.5rem',
  figure: row => row[key],
  format: formatAmountOrBlank,
  summed: true,
  paper: { comfortEm: 7 },
});

const text = (title: string, width: string, shown = false): TextColumn<LedgerRow> => ({
  title,
  width,
  text: (row, key) => String(row[key as keyof LedgerRow] ?? ''),
  shown,
  phone: 'late',
  paper: { kind: 'code' },
});

/**
 * The columns on the screen; paper has them in an order and with titles of its own. Balance and interest are what a
 * ledger is read for: the texts are as narrow as it takes to keep them in a window of 1,024 pixels.
 */
export function ledgerColumns(columns: LedgerColumns): ColumnTable<LedgerRow, ColumnKey> {
  const { company, type, ref, particulars, balance = true, interest } = columns;
  return {
    date: {
      title: 'Date',
      width: '5.75rem',
      text: row => formatDate(row.date),
      paper: { kind: 'code' },
    },
    company: {
      ...text('Company / year', 'minmax(5rem, 9rem)', company),
      paper: { title: 'Company', minEm: 6, maxEm: 10 },
    },
    type: text('Type', '3.25rem', type),
    ref: text('Ref.No.', 'minmax(5.75rem, 7.5rem)', ref),
    particulars: { ...text('Particulars', 'minmax(8rem, 0.8fr)', particulars), paper: false },
    narration: {
      title: 'Description',
      width: `minmax(${particulars ? 8.5 : interest ? 11 : 14}rem, 1fr)`,
      fill: true,
      // A receipt may have no narration: where no other column tells what a posting is about, the account on the other
      // side does.
      text: row => row.narration || (particulars ? '' : row.particulars),
    },
    debit: amount('debit', 'Debit'),
    credit: amount('credit', 'Credit'),
    balance: {
      title: 'Balance',
      width: '9rem',
      figure: row => row.balance,
      format: formatBalance,
      shown: balance,
      phone: 'main',
    },
    days: {
      title: 'Days',
      width: '3.5rem',
      figure: row => row.days ?? 0,
      format: blankZero(formatCount),
      shown: interest ?? false,
      paper: { title: 'No.days' },
    },
    interest: {
      title: 'Interest',
      width: '8.5rem',
      figure: row => row.interest ?? 0,
      format: figure => (figure ? formatBalance(figure) : ''),
      formatTotal: formatBalance,
      shown: interest ?? false,
      phone: 'main',
    },
  };
}
