/*
 * Builds the column table of the voucher list, for screen, phone and paper in one go. The texts
 * come from the row itself or from helpers of the model, while the headings, the count and the
 * columns that are shown depend on the rows, the type filter and the layout. The table therefore
 * has to be built again when one of these changes. The sum of the amounts is not worked out here
 * but read from the sums handed in.
 */
import type { VoucherRegisterRow } from '@zarvo/native-contract/books/vouchers/voucher-register';
import { counted, formatDate } from '@zarvo/values/format';
import { formatReportAmount } from '~/kit/figures/formats';
import type { ColumnTable, FigureColumn } from '~/kit/report/list-columns';
import {
  accountsLabel,
  externalReference,
  isFinancialNoteFilter,
  voucherNarration,
  voucherTypeName,
} from './model';
import type { VoucherTypeFilter } from './route';

const debit = (row: VoucherRegisterRow) => accountsLabel(row.debit_account, row.debit_lines);
const credit = (row: VoucherRegisterRow) => accountsLabel(row.credit_account, row.credit_lines);
/**
 * A receipt debits the cash or bank and credits the payer, so its two sides change places on a
 * phone. In a payment the debit side is already the payee and stays first.
 */
const isReceipt = ({ kind }: VoucherRegisterRow) => kind === 'CR' || kind === 'BR';

/**
 * A phone's lines are headed by one account: by that of whoever paid, not by the cash or the bank that it came into.
 */
const onPhone = {
  debit: { title: 'Account', cell: (row: VoucherRegisterRow) => (isReceipt(row) ? credit : debit)(row) },
  credit: { title: 'Against', cell: (row: VoucherRegisterRow) => (isReceipt(row) ? debit : credit)(row) },
};

/** The columns of the list. Those that no voucher fills are left out: they would say nothing. */
export function voucherColumns(
  rows: readonly VoucherRegisterRow[],
  types: VoucherTypeFilter,
  isPhone = false,
): ColumnTable<VoucherRegisterRow> {
  const account = (title: string) => ({ title, minEm: 8, maxEm: 20 });
  // One definition serves two columns: `amount` is kept off paper and `paperAmount` off the
  // screen, so a voucher's figure stands once in either.
  const amount: FigureColumn<VoucherRegisterRow> = {
    title: 'Amount',
    figure: row => row.amount,
    format: formatReportAmount,
  };
  // Spreading `false` adds nothing, so the phone's title and cell come in only on a phone. They
  // must follow the plain title to replace it; `text` still gives the true debit or credit
  // account.
  return {
    number: {
      title: 'Voucher No',
      width: '8rem',
      text: row => row.number,
      total: counted(rows.length, 'voucher'),
      phone: 'main',
      paper: { kind: 'code', title: 'V.No' },
    },
    date: { title: 'Date', width: '6.25rem', text: row => formatDate(row.date), paper: { kind: 'code' } },
    kind: {
      title: 'Type',
      width: '11rem',
      // The column shows once a row differs in kind from the first: CR, CR, BR shows it, while CR,
      // CR or an empty list hides it.
      text: row => voucherTypeName(row.kind),
      shown: rows.some(({ kind }) => kind !== rows[0]?.kind),
      paper: { minEm: 6, maxEm: 10 },
    },
    debit: {
      title: 'Debit A/c',
      width: 'minmax(10rem, 1fr)',
      text: debit,
      paper: account('Debit A/c'),
      ...(isPhone && onPhone.debit),
    },
    credit: {
      title: 'Credit A/c',
      width: 'minmax(10rem, 1fr)',
      text: credit,
      paper: account('Credit A/c'),
      ...(isPhone && onPhone.credit),
    },
    amount: { ...amount, width: '8rem', phone: 'main', paper: false },
    party_number: {
      title: 'Party note no.',
      width: '8rem',
      text: externalReference,
      shown: rows.some(row => externalReference(row) !== ''),
      phone: 'late',
      paper: { kind: 'code', title: 'Party Note No' },
    },
    narration: {
      title: isFinancialNoteFilter(types) ? 'Particulars' : 'Narration',
      width: 'minmax(12rem, 1.2fr)',
      fill: true,
      text: voucherNarration,
      phone: 'late',
      paper: { minEm: 10, maxEm: 40 },
    },
    // Paper has the amount behind the texts, since the label of the total stands among them.
    paperAmount: { ...amount, screen: false, ofSums: sums => sums.amount ?? 0 },
    cheque: {
      title: 'Chq/UTR',
      width: '8rem',
      text: row => row.cheque_number,
      shown: rows.some(row => row.cheque_number !== ''),
      phone: 'late',
      paper: { kind: 'code', exportOnly: true },
    },
  };
}
