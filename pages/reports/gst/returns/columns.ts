/*
 * Turns the column descriptions of a GST return into what its table on the screen and its printed
 * paper need. For the screen, each column gets a width, a function that reads its cell and, for a
 * figure, a format. For the paper, the rows at hand are summed and written out beside the title,
 * the period and the choices that were made. Both take their formats by a column's kind, so a sum
 * is written on paper as its figures are on the screen.
 */
import { formatDate } from '@zarvo/values/format';
import { formatCount, formatFixedAmount, formatThreeDecimals } from '~/kit/figures/formats';
import type { ColumnTable } from '~/kit/report/list-columns';
import type { PrintedList, ReportPaper } from '~/kit/report/list-prints';
import { dateRangeLine } from '~/kit/report/print/print-model';
import { isGroupRow } from '~/kit/report/report-view';
import { gstr3bBasisOptions } from '../purchase-basis';
import { type GstReturnLine, isNumericReturnColumn, type ReturnColumn } from './return-column';
import { type GstReturnSearch, type GstReturnType, gstReturnHsnOptions, gstReturnViews } from './route';
import { sumReturnLines } from './section';

/**
 * Typed over every kind, so a new kind does not compile until it has a format here.
 */
const FORMATS: Record<ReturnColumn['kind'], (figure: number) => string> = {
  money: formatFixedAmount,
  rate: formatFixedAmount,
  qty: formatThreeDecimals,
  count: formatCount,
  text: String,
  code: String,
  date: String,
};

/**
 * Columns that may take the spare width. The first of them in the order of the table wins, not the
 * first in this list.
 */
const FILLING = ['party', 'description', 'product'];
const WIDTHS: Record<string, string> = {
  money: '7.5rem',
  qty: '6rem',
  rate: '4rem',
  count: '4.5rem',
  date: '5.75rem',
  text: '9rem',
  gstin: '10rem',
  invoice_number: '7.5rem',
};

/** The columns of a return's table on the screen, without those that are for the portal alone. */
export function returnColumns(columns: readonly ReturnColumn[]): ColumnTable<GstReturnLine> {
  // The `fixed` columns drop out here only; the portal's CSV still writes them.
  const seen = columns.filter(({ fixed }) => !fixed);
  // Without a column from FILLING the first text column takes the spare width; a table with
  // neither has no filling column.
  const filling = seen.find(({ key }) => FILLING.includes(key)) ?? seen.find(({ kind }) => kind === 'text');
  return Object.fromEntries(
    seen.map(column => {
      const { key, title, kind, total } = column;
      // A width by key goes before one by kind: a `gstin` column gets 10rem whatever its kind,
      // while a `code` column without a key of its own in WIDTHS falls through to 5.5rem.
      const width = WIDTHS[key] ?? WIDTHS[kind] ?? '5.5rem';
      if (isNumericReturnColumn(column)) {
        const figure = ({ cells }: GstReturnLine) => Number(cells[key]);
        const phone = key === 'taxable' ? 'main' : undefined;
        return [key, { title, width, figure, format: FORMATS[kind], summed: total, phone }];
      }
      const text = ({ cells }: GstReturnLine) =>
        kind === 'date' ? formatDate(String(cells[key])) : String(cells[key] ?? '');
      const fill = column === filling;
      const paper = kind === 'text' ? { minEm: 8, maxEm: fill ? 30 : 18 } : { kind: 'code' as const };
      return [key, { title, width: fill ? 'minmax(11rem, 1fr)' : width, text, fill, paper }];
    }),
  );
}

export function returnTitle(type: GstReturnType): string {
  return type === 'gstr1' ? 'GSTR-1' : 'GSTR-2';
}

/**
 * Gives an empty text for a view that this return does not have.
 */
export function viewLabel(type: GstReturnType, view: string): string {
  return gstReturnViews[type].find(({ value }) => value === view)?.label ?? '';
}

export function returnPaper(
  { rows, marked, find }: PrintedList<GstReturnLine>,
  columns: readonly ReturnColumn[],
  type: GstReturnType,
  search: GstReturnSearch,
): ReportPaper {
  const { start_date, end_date, view, hsn, hamali, exempted, order, basis } = search;
  const label = viewLabel(type, view);
  const isList = view === 'b2cs-list' || view === 'summary';
  // Summed from the rows handed over for this print, so the totals agree with the lines above
  // them. Group rows are dropped first, since they are not lines.
  const sums = sumReturnLines(
    columns,
    rows.filter((row): row is GstReturnLine => !isGroupRow(row)),
  );
  // Lets a sum find the format of its column: a quantity is written by formatThreeDecimals, and a
  // key without a column is written as money.
  const kindOf = new Map(columns.map(({ key, kind }) => [key, kind]));
  const leftOut = (isIn: boolean) => (isIn ? 'included' : 'left out');
  const choices =
    type === 'gstr1'
      ? [
          `HSN ${gstReturnHsnOptions.find(({ value }) => value === hsn)?.label.toLowerCase()}`,
          `Hamali ${leftOut(hamali)}`,
          `Exempted sales ${leftOut(exempted)}`,
        ]
      : [`By ${gstr3bBasisOptions.find(({ value }) => value === basis)?.label.toLowerCase()}`];
  return {
    title: PAPER_TITLES[view] ?? `[ GST - ${type === 'gstr1' ? 'GSTR 1' : 'GSTR 2'} ]`,
    footer: `${returnTitle(type)} ${label}`,
    lines: [{ label: dateRangeLine(start_date, end_date), value: isList ? '' : label }],
    choices: [...choices, order === 'gstin' ? 'GSTIN wise' : '', marked, find],
    totals: [
      {
        label: 'Totals :',
        values: Object.fromEntries(
          Object.entries(sums).map(([key, sum]) => [key, FORMATS[kindOf.get(key) ?? 'money'](sum)]),
        ),
      },
    ],
  };
}

/**
 * Views with a heading of their own. Every other view takes that of its return, such as "[ GST -
 * GSTR 1 ]", and has its label beside the dates.
 */
const PAPER_TITLES: Partial<Record<GstReturnSearch['view'], string>> = {
  'b2cs-list': '[ GST - B2CS LIST ]',
  summary: '[ GST PURCHASES - SUMMARY ]',
};
