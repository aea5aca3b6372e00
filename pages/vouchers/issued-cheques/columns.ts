/*
 * Describes the columns of the cheque lists, each with its look on screen, on a phone and on
 * paper. The view changes only the paper side of the two status columns: where statuses are shown,
 * print joins status and date in one column, while an export gets them in two.
 */
import { formatDate } from '@zarvo/values/format';
import { formatFixedAmount } from '~/kit/figures/formats';
import type { ColumnTable, TextColumn } from '~/kit/report/list-columns';
import type { ChequeLine } from './model';
import { type ChequeView, chequeStatusLabels, showsStatus } from './route';
import styles from './rows.module.css';

type ChequeColumn =
  'cheque_number' | 'cheque_date' | 'issued_date' | 'payee' | 'bank' | 'amount' | 'status' | 'status_date';

/**
 * Lets a column read from the cheque itself instead of the line around it. `more` is spread last,
 * so it can override the title, width or text.
 */
const text = (
  title: string,
  width: string,
  of: (cheque: ChequeLine['cheque']) => string,
  more: Partial<TextColumn<ChequeLine>> = {},
): TextColumn<ChequeLine> => ({ title, width, text: ({ cheque }) => of(cheque), ...more });

export function chequeColumns(view: ChequeView): ColumnTable<ChequeLine, ChequeColumn> {
  // The clearing date goes first, and the cancelling date stands in when there is none.
  const statusDate = (cheque: ChequeLine['cheque']) =>
    formatDate(cheque.cleared_date || cheque.cancelled_date);
  return {
    cheque_number: text('Chq.No', '7rem', cheque => cheque.cheque_number, { paper: { kind: 'code' } }),
    cheque_date: text('Chq.Date', '5.75rem', cheque => formatDate(cheque.cheque_date), { phone: 'late' }),
    issued_date: text('Issued', '5.75rem', cheque => formatDate(cheque.issued_date), {
      paper: { title: 'I.Date' },
    }),
    payee: text('Payee', 'minmax(14rem, 1fr)', cheque => cheque.payee_name, {
      fill: true,
      paper: { title: 'Name' },
    }),
    bank: text('Bank', 'minmax(8rem, 12rem)', cheque => cheque.bank_name, {
      phone: 'late',
      paper: { maxEm: 14 },
    }),
    amount: {
      title: 'Amount',
      width: '8rem',
      figure: ({ cheque }) => cheque.amount,
      format: formatFixedAmount,
      phone: 'main',
    },
    status: text('Status', '6rem', cheque => chequeStatusLabels[cheque.status], {
      cellClass: ({ cheque }) => (cheque.status === 'pending' ? styles.pending : undefined),
      paper: showsStatus(view) && {
        kind: 'code',
        // Label and date share one printed cell; trim removes the blank left over when the date
        // text is empty.
        value: ({ cheque }) => `${chequeStatusLabels[cheque.status]} ${statusDate(cheque)}`.trim(),
        // The label alone, because status_date brings the date as an export column of its own.
        exportValue: ({ cheque }) => chequeStatusLabels[cheque.status],
      },
    }),
    status_date: text('On', '5.75rem', statusDate, {
      phone: 'late',
      paper: showsStatus(view) && { exportOnly: true },
    }),
  };
}
