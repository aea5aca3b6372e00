/*
 * Sets out the columns of the pending delivery notes for screen and paper, reading the lines that
 * the model makes.
 */
import { formatDate } from '@zarvo/values/format';
import { formatAmountOrBlank, formatFixedAmount, formatReportQuantity } from '~/kit/figures/formats';
import { type ColumnTable, figureColumn, textColumn } from '~/kit/report/list-columns';
import type { ReportLine } from '~/kit/report/report-view';
import type { pendingDeliverySortKeys } from './route';

/**
 * The keys are tied by type to the route's sort keys, so change both together. The price is not
 * summed, since adding unit prices tells nothing: two notes of 2 units at 5 total 4 units and an
 * amount of 20.
 */
export const pendingDeliveryColumns: ColumnTable<ReportLine, (typeof pendingDeliverySortKeys)[number]> = {
  date: textColumn('Date', '6.5rem', { text: ({ text }) => formatDate(text.date), paper: { kind: 'code' } }),
  dc: textColumn('D.C.No', '6rem', { paper: { kind: 'code' } }),
  item: {
    title: 'Product Name',
    width: 'minmax(16rem, 1fr)',
    fill: true,
    text: ({ name }) => name,
    paper: { minEm: 14, maxEm: 30 },
  },
  units: figureColumn('Units', formatReportQuantity, { paper: { groupText: () => '' } }),
  price: figureColumn('Price', formatAmountOrBlank, { summed: false }),
  amount: figureColumn('Amount', formatAmountOrBlank, {
    width: '7.5rem',
    bold: true,
    phone: 'main',
    formatTotal: formatFixedAmount,
  }),
};
