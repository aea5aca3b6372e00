/*
 * Declares the columns of the account confirmation list, keyed by the sort keys of its route.
 * Closing is the one figure column that doesn't turn its sum off, and its total is the net of
 * debit and credit balances.
 */
import { formatAmountOrBlank, formatBalance, formatDrCr } from '~/kit/figures/formats';
import { type ColumnTable, figureColumn, textColumn } from '~/kit/report/list-columns';
import type { ReportLine } from '~/kit/report/report-view';
import type { confirmationSortKeys } from './route';

/**
 * The figure columns don't name the figure they show, so each key here has to match the one that
 * the model puts in `figures`.
 */
export const CONFIRMATION_COLUMNS: ColumnTable<ReportLine, (typeof confirmationSortKeys)[number]> = {
  type: textColumn('A/c Type', '8.5rem', {
    // The types stand in the order that the shop has given them.
    rank: line => line.figures.type ?? 0,
    phone: 'late',
  }),
  name: { title: 'Account Name', width: 'minmax(14rem, 1fr)', fill: true, text: line => line.name },
  area: textColumn('Area', 'minmax(5rem, 10rem)', { phone: 'late' }),
  opening: figureColumn('Opening', balance => formatDrCr(balance, balance < 0), {
    width: '9rem',
    summed: false,
  }),
  debit: figureColumn('Debit', formatAmountOrBlank, { width: '8.25rem', summed: false }),
  credit: figureColumn('Credit', formatAmountOrBlank, { width: '8.25rem', summed: false }),
  closing: figureColumn('Closing', formatBalance, { width: '9rem', phone: 'main' }),
};
