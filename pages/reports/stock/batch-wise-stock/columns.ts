/*
 * Sets out the columns of the batch list and the words at the head of its paper. One table serves
 * both: the screen draws from it, and the `paper` parts give the titles and widths for print. The
 * words for the bounds of the closing stock come from one function, which the screen's status line
 * calls as well, so that both say the same.
 */
import { batchLabel, noBatchLabel } from '@zarvo/values/batch-dates';
import { formatDate } from '@zarvo/values/format';
import { formatReportQuantity } from '~/kit/figures/formats';
import { type ColumnTable, figureColumn, serialColumn, textColumn } from '~/kit/report/list-columns';
import type { PrintedList, ReportPaper } from '~/kit/report/list-prints';
import type { ReportLine } from '~/kit/report/report-view';
import type { StockNegative } from '../stock-choices';
import styles from './columns.module.css';
import type { BatchWiseStockSearch, batchWiseSortKeys } from './route';

export const batchWiseColumns: ColumnTable<ReportLine, 'serial' | (typeof batchWiseSortKeys)[number]> = {
  serial: serialColumn(),
  item: {
    title: 'Item',
    width: 'minmax(14rem, 1fr)',
    fill: true,
    text: line => line.name,
    paper: { title: 'Item Name', minEm: 14, maxEm: 28 },
  },
  batch: textColumn('Batch no', '9rem', {
    // Stock without a batch number gets a label here instead of a blank cell.
    text: line => batchLabel(line.text.batch),
    // Compares labels instead of testing for an empty number, so the muted look follows the same
    // rule as the text.
    cellClass: line => (batchLabel(line.text.batch) === noBatchLabel ? styles.muted : undefined),
    paper: { title: 'Batch No.', kind: 'code' },
  }),
  mfg: textColumn('Mfg', '6.5rem', { phone: 'late', paper: { title: 'Mfg. Date', kind: 'code' } }),
  exp: textColumn('Exp', '6.5rem', {
    cellClass: () => styles.expiry,
    paper: { title: 'Exp. Date', kind: 'code' },
  }),
  quantity: figureColumn('Closing', formatReportQuantity, {
    bold: true,
    redBelowZero: true,
    phone: 'main',
    paper: { title: 'Cl.Stock' },
  }),
};

const NEGATIVE_CHOICES: Readonly<Record<StockNegative, string>> = {
  only: 'Batches below zero only',
  show: 'Batches below zero included',
  // Without them, the total is more than what the other statements say of the same goods.
  hide: 'Batches below zero left out',
};

/**
 * Builds the head from the search and not from the rows, so paper tells what was asked for even
 * when no batch matched. Without bounds the closing range is an empty string, which stays in
 * `choices` as an entry.
 */
export function batchWisePaper(
  { marked, find }: Pick<PrintedList<ReportLine>, 'marked' | 'find'>,
  search: BatchWiseStockSearch,
  category: string,
): ReportPaper {
  const { exp_from, exp_to, negative } = search;
  // An open end of the range prints as a dash: from 2026-12-01 without an end gives "01-12-2026
  // To : —".
  const day = (date: string) => formatDate(date) || '—';
  return {
    title: 'BATCH WISE STOCKS',
    lines: [
      { label: `Category : ${category}`, value: marked },
      {
        label:
          exp_from || exp_to ? `Expiry From : ${day(exp_from)}  To : ${day(exp_to)}` : 'All expiry dates',
      },
    ],
    choices: [NEGATIVE_CHOICES[negative], closingRange(search), find],
  };
}

/** What paper says of the bounds of the closing stock, such as "Closing 5 to 10"; empty without a bound. */
export function closingRange({ min, max }: Pick<BatchWiseStockSearch, 'min' | 'max'>): string {
  // Tests for undefined and not for a falsy value, since 0 is a real bound and must still be
  // printed.
  if (min === undefined) return max === undefined ? '' : `Closing <= ${formatReportQuantity(max)}`;
  const least = formatReportQuantity(min);
  return max === undefined ? `Closing >= ${least}` : `Closing ${least} to ${formatReportQuantity(max)}`;
}
