import { paymentLabel } from '@zarvo/bill-model/document-types';
import { formatDate } from '@zarvo/values/format';
import { blankZero, formatCount, formatReportAmount } from '~/kit/figures/formats';
import { printFigureColumn } from '~/kit/report/list-columns';
import type { PrintedList, ReportPaper } from '~/kit/report/list-prints';
import { dateRangeLine, type ReportPrintModel } from '~/kit/report/print/print-model';
import { isGroupRow } from '~/kit/report/report-view';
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

/** The list as it is printed and exported, or its bills by day and rate of tax. */
export function registerPaper(
  printed: PrintedList<RegisterRow>,
  search: InvoiceRegisterSearch,
  changed: boolean,
): ReportPaper {
  const { start_date, end_date, invoice_types, list, book, mode, category } = search;
  const asCheckList = list !== '' && !changed;
  const title = invoiceRegisterTitle(invoice_types, changed).toUpperCase();
  const about: ReportPaper = {
    title: `${title}${changed ? '' : ' - CHECK LIST'}`,
    lines: [{ label: dateRangeLine(start_date, end_date) }],
    choices: [
      book && `Book : ${book}`,
      mode ? `Mode : ${paymentLabel(mode)}` : asCheckList ? 'Cash & Credit' : '',
      category && `Category : ${category}`,
      printed.find,
      printed.marked,
    ],
  };
  if (!asCheckList) return about;
  const bills = printed.rows.filter((row): row is RegisterRow => !isGroupRow(row));
  return { ...about, ...checkList(bills, title, list === 'summary') };
}

function checkList(
  bills: readonly RegisterRow[],
  title: string,
  summary: boolean,
): Pick<ReportPrintModel<CheckListLine>, 'title' | 'columns' | 'rows' | 'groupLabel' | 'totals'> {
  const rows = buildCheckListRows(bills, summary);
  const lines = rows.filter(({ heading }) => !heading);
  const totals = sumLines(lines, { key: 'total', day: '', heading: true, rate: null });
  const always: readonly CheckListFigure[] = ['gross', 'taxable', 'value'];
  const figures = checkListFigures
    .filter(({ key }) => always.includes(key) || lines.some(line => line[key] !== 0))
    .map(({ key, title: name }) =>
      printFigureColumn(key, summary && key === 'value' ? 'Net Amount' : name, (line: CheckListLine) =>
        amountOrBlank(line[key]),
      ),
    );
  const taxed = figures.findIndex(({ key }) => key === 'taxable') + 1;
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
    groupLabel: line => (line.heading ? `Date : ${formatDate(line.day)}` : undefined),
    totals: [
      {
        label: `Grand Total · ${formatCount(bills.length)} bills`,
        values: Object.fromEntries(checkListFigures.map(({ key }) => [key, formatReportAmount(totals[key])])),
      },
    ],
  };
}

function rateText({ heading, rate }: CheckListLine): string {
  if (heading) return '';
  return rate === null ? '—' : `${Number(rate.toFixed(2))}%`;
}
