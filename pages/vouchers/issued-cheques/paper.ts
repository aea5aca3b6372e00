/*
 * Builds the printed form of the register from the rows on the screen and the search that chose
 * them. Dates of issue go under the title, the other choices are spelled out as lines of their
 * own, and one total closes the list. Choices that are not set yield empty texts.
 */
import { counted, formatDate } from '@zarvo/values/format';
import { formatFixedAmount } from '~/kit/figures/formats';
import type { PrintedList, ReportPaper } from '~/kit/report/list-prints';
import { dateRangeLine } from '~/kit/report/print/print-model';
import { isGroupRow } from '~/kit/report/report-view';
import type { ChequeLine } from './model';
import { type ChequeView, chequeStatusLabels, type IssuedChequesSearch, showsStatus } from './route';

const chequePrintTitles: Record<ChequeView, string> = {
  register: 'CHEQUES ISSUED',
  clearance: 'CHEQUES FOR CLEARANCE',
  pending: "PENDING CHQ'S LIST",
  list: 'CHEQUE LIST',
};

/** `bank` and `payee` are the names of the chosen ones. */
export function chequePaper(
  { shown, totals, count, marked }: PrintedList<ChequeLine>,
  search: IssuedChequesSearch,
  { bank, payee }: { bank: string; payee: string },
): ReportPaper {
  // The status is printed only for views that let one choose it; in the other two it is fixed to
  // pending.
  const { view, status, from, to, from_no, to_no, as_of } = search;
  // A first day without a last one is worded here, as in "From : 01-06-2025"; the other cases are
  // left to `dateRangeLine`.
  const issued = from && !to ? `From : ${formatDate(from)}` : dateRangeLine(from, to);
  return {
    title: chequePrintTitles[view],
    lines: from || to ? [{ label: issued }] : [],
    // The marked cheques stand without the names of payees as headings: they may be a few out of many.
    rows: marked ? shown.filter(row => !isGroupRow(row)) : shown,
    choices: [
      bank && `Bank : ${bank}`,
      payee && `Payee : ${payee}`,
      showsStatus(view) && status ? `Status : ${chequeStatusLabels[status]}` : '',
      from_no || to_no ? `Chq.No From : ${from_no || '…'} To : ${to_no || '…'}` : '',
      as_of && `Status as on ${formatDate(as_of)}`,
      marked,
    ],
    totals: [
      {
        label: `Total · ${counted(count, 'cheque')}`,
        values: { amount: formatFixedAmount(totals.amount ?? 0) },
      },
    ],
    emptyText: 'No cheques match these choices.',
  };
}
