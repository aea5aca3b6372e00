/*
 * Describes the two columns of the receipts and payments list for screen, phone and paper. The
 * table is typed by the sort keys of the route, and the screen hands it both to the builder and to
 * the shared report screen. Rows and total use different formatters.
 */
import { formatAmountOrBlank, formatFixedAmount } from '~/kit/figures/formats';
import { type ColumnTable, figureColumn, textColumn } from '~/kit/report/list-columns';
import type { ReportLine } from '~/kit/report/report-view';
import type { receiptsPaymentsSortKeys } from './route';

export const receiptsPaymentsColumns: ColumnTable<ReportLine, (typeof receiptsPaymentsSortKeys)[number]> = {
  account: textColumn('A/c Name', '28rem', {
    fill: true,
    paper: { title: 'Account Name', minEm: 16, maxEm: 40 },
  }),
  amount: figureColumn('Amount', formatAmountOrBlank, {
    width: '11rem',
    formatTotal: formatFixedAmount,
    phone: 'main',
  }),
};
