import { paymentLabel } from '@zarvo/bill-model/document-types';
import { formatDate } from '@zarvo/values/format';
import { blankZero, formatCount, formatReportAmount } from '~/kit/figures/formats';
import { dateRangeLine, type PrintColumn, type ReportPrintModel } from '~/kit/report/print/print-model';
import {
  buildCheckListRows,
  type CheckListFigure,
  type CheckListLine,
  checkListFigures,
  sumLines,
} from './check-list';
import {
  changeOf,
  invoiceRegisterTitle,
  invoiceTypeName,
  isInvoiceColumnShown,
  markedRows,
  type RegisterRow,
  type RegisterSummary,
  sumAmounts,
} from './model';
import { type InvoiceRegisterSearch, invoiceAmountColumns } from './route';

const EMPTY_TEXT = 'No bills match these choices.';
const amountOrBlank = blankZero(formatReportAmount);
const PORTAL_TEXTS = { active: 'Yes', cancelled: 'Cancelled', '': '' };

/** The list as it is printed and exported: the marked bills, or all. */
export function registerPrint(
  summary: RegisterSummary,
  search: InvoiceRegisterSearch,
  changed: boolean,
): ReportPrintModel {
  const marked = markedRows(summary.rows, search.sel);
  const bills = marked.length ? marked : summary.rows;
  const title = invoiceRegisterTitle(search.invoice_types, changed);
  const asCheckList = search.list !== '' && !changed;
  const about = {
    footer: title,
    lines: [{ label: dateRangeLine(search.start_date, search.end_date) }],
    choices: choicesInForce(search, marked.length > 0, asCheckList),
    emptyText: EMPTY_TEXT,
  };
  if (asCheckList) return checkList(bills, search, { ...about, title });

  const isShown = isInvoiceColumnShown(summary, search);
  const totals = sumAmounts(bills);
  const list: ReportPrintModel<RegisterRow> = {
    ...about,
    title: `${title.toUpperCase()}${changed ? '' : ' - CHECK LIST'}`,
    columns: listColumns(isShown, changed),
    rows: bills,
    totals: [
      {
        label: `Total · ${formatCount(bills.length)} bills`,
        values: Object.fromEntries(
          invoiceAmountColumns.map(({ key }) => [key, formatReportAmount(totals[key])]),
        ),
      },
    ],
  };
  return list;
}

function choicesInForce(
  { book, mode, category, q }: InvoiceRegisterSearch,
  marked: boolean,
  asCheckList: boolean,
): string[] {
  return [
    book && `Book : ${book}`,
    mode ? `Mode : ${paymentLabel(mode)}` : asCheckList ? 'Cash & Credit' : '',
    category && `Category : ${category}`,
    q && `Find : ${q}`,
    marked ? 'Marked bills only' : '',
  ];
}

function listColumns(isShown: (column: string) => boolean, changed: boolean): PrintColumn<RegisterRow>[] {
  const code = (key: string, title: string, value: (row: RegisterRow) => string) =>
    ({ key, title, kind: 'code', value }) as const;
  const text = (key: string, title: string, value: (row: RegisterRow) => string) =>
    ({ key, title, kind: 'text', minEm: 5, maxEm: 10, value }) as const;
  const columns: (PrintColumn<RegisterRow> & { optional?: boolean })[] = [
    { ...code('change', 'Change', changeText), exportValue: row => changeOf(row)?.name ?? '' },
    { ...code('changed_at', 'Changed on', row => formatDate(changeOf(row)?.day)), exportOnly: true },
    code('number', 'Bill No', row => row.number),
    code('date', 'Date', row => formatDate(row.date)),
    { ...code('received', 'Recd.Date', row => formatDate(row.received)), optional: true },
    { ...text('type', 'Type', row => invoiceTypeName(row.invoice_type)), optional: true },
    { ...text('book', 'Book', row => row.book), optional: true, exportOnly: true },
    { key: 'party', title: 'Party', kind: 'text', fill: true, minEm: 12, maxEm: 30, value: row => row.party },
    { ...code('place', 'Place', row => row.place), optional: true },
    { ...code('gstin', 'GSTIN', row => row.gstin), optional: true },
    { ...code('mode', 'Mode', row => paymentLabel(row.mode)), optional: true },
    { ...text('category', 'Category', row => row.categories.join(', ')), optional: true, exportOnly: true },
    { ...code('irn', 'IRN', row => PORTAL_TEXTS[row.irn_status]), optional: true, exportOnly: true },
    { ...code('ewb', 'EWB', row => PORTAL_TEXTS[row.ewb_status]), optional: true, exportOnly: true },
    ...invoiceAmountColumns.map(({ key, title }) => ({
      ...figure<RegisterRow>(key, title, row => row[key]),
      optional: true,
    })),
  ];
  return columns.filter(({ key, optional }) => {
    if (key === 'change' || key === 'changed_at') return changed;
    return !optional || isShown(key);
  });
}

function changeText(row: RegisterRow): string {
  const change = changeOf(row);
  return change ? `${change.name} ${formatDate(change.day)}` : '';
}

function figure<Row>(key: string, title: string, amount: (row: Row) => number): PrintColumn<Row> {
  return { key, title, kind: 'figure', comfortEm: 6, value: row => amountOrBlank(amount(row)) };
}

function checkList(
  bills: readonly RegisterRow[],
  { list }: InvoiceRegisterSearch,
  { title, ...about }: Pick<ReportPrintModel, 'title' | 'footer' | 'lines' | 'choices' | 'emptyText'>,
): ReportPrintModel {
  const summary = list === 'summary';
  const rows = buildCheckListRows(bills, summary);
  const lines = rows.filter(({ heading }) => !heading);
  const totals = sumLines(lines, { key: 'total', day: '', heading: true, rate: null });
  const always: readonly CheckListFigure[] = ['gross', 'taxable', 'value'];
  const figures = checkListFigures
    .filter(({ key }) => always.includes(key) || lines.some(line => line[key] !== 0))
    .map(({ key, title: name }) =>
      figure<CheckListLine>(key, summary && key === 'value' ? 'Net Amount' : name, line => line[key]),
    );
  const taxed = figures.findIndex(({ key }) => key === 'taxable') + 1;
  const rate = { key: 'rate', title: 'GST %', value: rateText };
  const model: ReportPrintModel<CheckListLine> = {
    ...about,
    title: `${title.toUpperCase()} - ${summary ? 'SUMMARY' : 'CHECK LIST (GST %)'}`,
    columns: summary
      ? [{ ...rate, kind: 'text', fill: true, minEm: 12, maxEm: 30 }, ...figures]
      : [
          { key: 'gstin', title: 'GSTIN No', kind: 'code', value: line => line.gstin },
          { key: 'number', title: 'Bill No', kind: 'code', value: line => line.number },
          {
            key: 'party',
            title: 'Party',
            kind: 'text',
            fill: true,
            minEm: 12,
            maxEm: 30,
            value: line => line.party,
          },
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
  return model;
}

function rateText({ heading, rate }: CheckListLine): string {
  if (heading) return '';
  return rate === null ? '—' : `${Number(rate.toFixed(2))}%`;
}
