/*
 * Prepares what the register prints: the plain list of bills or changes, and the check list by day
 * and rate of tax. `registerPaper` supplies just the headings of the plain list, while
 * `checkListPaper` also builds columns, lines and totals from the rated bills. Both take the title
 * and the lines about period and choices from the same helpers, so the papers are headed alike.
 */
import { paymentLabel } from '@zarvo/bill-model/document-types';
import type { RatedDocumentRow } from '@zarvo/native-contract/books/documents/document-register';
import { counted, formatDate } from '@zarvo/values/format';
import { blankZero, formatReportAmount } from '~/kit/figures/formats';
import { printFigureColumn } from '~/kit/report/list-columns';
import type { PrintedList, ReportPaper } from '~/kit/report/list-prints';
import { dateRangeLine, type ReportPrintModel } from '~/kit/report/print/print-model';
import {
  buildCheckListRows,
  type CheckListFigure,
  type CheckListLine,
  checkListFigures,
  sumLines,
} from './check-list';
import { invoiceRegisterTitle, type RegisterRow } from './model';
import type { InvoiceRegisterSearch } from './route';

const amountOrBlank = blankZero(formatReportAmount);

export function registerPaper(
  printed: PrintedList<RegisterRow>,
  search: InvoiceRegisterSearch,
  changed: boolean,
): ReportPaper {
  const title = titleOf(search, changed);
  // Without a mode this paper says nothing about it, whereas the check list spells out 'Cash &
  // Credit'.
  const { mode } = search;
  return {
    title: `${title}${changed ? '' : ' - CHECK LIST'}`,
    ...choicesOf(printed, search, mode ? `Mode : ${paymentLabel(mode)}` : ''),
  };
}

/** What is to be printed of these bills by day and rate of tax. */
export function checkListPaper(
  printed: PrintedList<RegisterRow>,
  search: InvoiceRegisterSearch,
  bills: readonly RatedDocumentRow[],
): ReportPaper {
  const { mode, list } = search;
  // The rated bills are a separate answer that may hold more than is printed. They are matched by
  // id to the printed rows, and keep their own order.
  const wanted = new Set(printed.rows.map(({ id }) => id));
  return {
    ...choicesOf(printed, search, mode ? `Mode : ${paymentLabel(mode)}` : 'Cash & Credit'),
    ...checkList(
      bills.filter(({ id }) => wanted.has(id)),
      titleOf(search, false),
      list === 'summary',
    ),
  };
}

function titleOf({ invoice_types }: InvoiceRegisterSearch, changed: boolean): string {
  return invoiceRegisterTitle(invoice_types, changed).toUpperCase();
}

function choicesOf(
  { find, marked }: PrintedList<RegisterRow>,
  { start_date, end_date, book, category }: InvoiceRegisterSearch,
  mode: string,
): Pick<ReportPaper, 'lines' | 'choices'> {
  // A choice that isn't set comes through as an empty string, still in its place in the array.
  return {
    lines: [{ label: dateRangeLine(start_date, end_date) }],
    choices: [book && `Book : ${book}`, mode, category && `Category : ${category}`, find, marked],
  };
}

function checkList(
  bills: readonly RatedDocumentRow[],
  title: string,
  summary: boolean,
): Pick<ReportPrintModel<CheckListLine>, 'title' | 'columns' | 'rows' | 'groupLabel' | 'totals'> {
  const rows = buildCheckListRows(bills, summary);
  // Day headings are taken out before adding up, or whatever figures they carry would count again
  // in the grand total.
  const lines = rows.filter(({ heading }) => !heading);
  const totals = sumLines(lines, { key: 'total', day: '', heading: true, rate: null });
  // These three columns stay even when all their amounts are zero; the others go when no line has
  // an amount in them.
  const always: readonly CheckListFigure[] = ['gross', 'taxable', 'value'];
  const figures = checkListFigures
    .filter(({ key }) => always.includes(key) || lines.some(line => line[key] !== 0))
    .map(({ key, title: name }) =>
      printFigureColumn(key, summary && key === 'value' ? 'Net Amount' : name, (line: CheckListLine) =>
        amountOrBlank(line[key]),
      ),
    );
  // The number of figure columns up to and with taxable, where the rate is put in. If taxable
  // stands second, `taxed` is 2: two figures come before GST % and the rest after it. Taxable is
  // never filtered out, so the search finds it.
  const taxed = figures.findIndex(({ key }) => key === 'taxable') + 1;
  // Has no `kind` yet, as the summary makes it the wide leading text and the check list a narrow
  // figure.
  const rate = { key: 'rate', title: 'GST %', value: rateText };
  const wide = { kind: 'text', fill: true, minEm: 12, maxEm: 30 } as const;
  return {
    title: `${title} - ${summary ? 'SUMMARY' : 'CHECK LIST (GST %)'}`,
    columns: summary
      ? [{ ...rate, ...wide }, ...figures]
      : [
          { key: 'gstin', title: 'GSTIN No', kind: 'code', value: line => line.gstin },
          { key: 'number', title: 'Bill No', kind: 'code', value: line => line.number },
          { key: 'party', title: 'Party', ...wide, value: line => line.party },
          ...figures.slice(0, taxed),
          { ...rate, kind: 'figure' },
          ...figures.slice(taxed),
        ],
    rows,
    // Undefined marks an ordinary line; a heading is labelled with its day.
    groupLabel: line => (line.heading ? `Date : ${formatDate(line.day)}` : undefined),
    totals: [
      {
        label: `Grand Total · ${counted(bills.length, 'bill')}`,
        values: Object.fromEntries(checkListFigures.map(({ key }) => [key, formatReportAmount(totals[key])])),
      },
    ],
  };
}

function rateText({ heading, rate }: CheckListLine): string {
  if (heading) return '';
  // Number drops the zeros that toFixed leaves: 18 becomes '18%' and 2.5 becomes '2.5%', not
  // '2.50%'. A line without a rate gets a dash, unlike a rate of 0, which gives '0%'.
  return rate === null ? '—' : `${Number(rate.toFixed(2))}%`;
}
