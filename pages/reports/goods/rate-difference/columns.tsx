/*
 * Describes the columns of the rate difference statement and builds its printed form. The screen
 * and the paper share one column table, but the paper puts the product first and regroups the
 * lines. Its totals are worked out from the lines handed over for printing, so they match what is
 * on the sheet even when that is a part of the statement.
 */
import { counted, formatDate } from '@zarvo/values/format';
import { formatAmountOrBlank, formatFixedAmount, formatReportQuantity } from '~/kit/figures/formats';
import { type ColumnTable, figureColumn, paperColumns, textColumn } from '~/kit/report/list-columns';
import type { PrintedList, ReportPaper } from '~/kit/report/list-prints';
import { dateRangeLine } from '~/kit/report/print/print-model';
import { isGroupRow, type ReportLine, type ReportRow } from '~/kit/report/report-view';
import {
  rateDifferenceKinds,
  rateDifferenceKindTitles,
  rateDifferenceNets,
  rateDifferencePrintRows,
} from './model';
import type { RateDifferenceSearch, rateDifferenceSortKeys } from './route';
import styles from './screen.module.css';

/**
 * The three price columns aren't summed, since prices of 100 and 90 don't make a price of 190.
 * Units and the difference amount can be added up. Type and Rate Diff are marked `exportOnly` for
 * paper.
 */
export const rateDifferenceColumns: ColumnTable<ReportLine, (typeof rateDifferenceSortKeys)[number]> = {
  invoice: textColumn('Inv.No', '7.5rem', { paper: { kind: 'code' } }),
  date: textColumn('Date', '6.5rem', {
    // The screen shows `date` and the paper `printDate`, two separate texts of the line.
    text: ({ text }) => formatDate(text.date),
    paper: { kind: 'code', value: ({ text }) => formatDate(text.printDate) },
  }),
  kind: textColumn('Type', '3.25rem', { paper: { kind: 'code', exportOnly: true } }),
  item: {
    title: 'Product Name',
    width: 'minmax(13rem, 1fr)',
    fill: true,
    text: ({ name }) => name,
    paper: { minEm: 14, maxEm: 28 },
  },
  qty: figureColumn('Units', formatReportQuantity, {
    width: '5rem',
    summed: 'totals',
    paper: { title: 'Qty' },
  }),
  billed: figureColumn('Bill Price', formatFixedAmount, {
    width: '6.5rem',
    summed: false,
    paper: { title: 'Price' },
  }),
  agreed: figureColumn('Act.Price', formatAmountOrBlank, {
    width: '6.5rem',
    summed: false,
    paper: { title: 'Act.Pr.' },
    // Sets a price that was typed apart from the others by its style.
    cellClass: ({ hidden }) => (hidden?.typed ? styles.typed : undefined),
  }),
  rate: figureColumn('Rate Diff', formatAmountOrBlank, {
    width: '6.5rem',
    summed: false,
    paper: { exportOnly: true },
  }),
  diff: figureColumn('Diff.Amt', formatAmountOrBlank, {
    width: '7.5rem',
    redBelowZero: true,
    phone: 'main',
    formatTotal: formatFixedAmount,
  }),
};

/** Paper begins with the products, under whose column the headings stand. */
const { item, ...otherColumns } = rateDifferenceColumns;
/**
 * An object keeps its text keys in the order they were added, so `item` becomes the first column
 * here while the screen still begins with the invoice.
 */
const PAPER_TABLE = { item, ...otherColumns };

interface PaperFacts {
  search: RateDifferenceSearch;
  party: string;
  /**
   * Already formatted. When it is empty, the paper has no balance line.
   */
  balance: string;
  unsaved: number;
}

/**
 * A kind gets a total if it has a line, even when its differences come to 0. At most one net
 * follows: that of sales if `SIN` is above 0, otherwise that of purchases if `PIN` is. With 36 for
 * `SIN` and 50 for `PIN`, only the net of sales is printed.
 */
export function rateDifferencePaper(
  { rows, marked, find }: PrintedList<ReportLine>,
  { search, party, balance, unsaved }: PaperFacts,
): ReportPaper {
  const { start_date, end_date } = search;
  // The screen's headings are dropped, because `rateDifferencePrintRows` arranges the lines anew
  // for paper.
  const lines = rows.filter((row): row is ReportLine => !isGroupRow(row));
  const printed = rateDifferencePrintRows(lines);
  const { purchases, sales } = rateDifferenceNets(printed.byKind);
  const total = (label: string, diff: number) => ({ label, values: { diff: formatFixedAmount(diff) } });
  return {
    title: 'RATE DIFFERENCE STATEMENT [SUMMARY]',
    about: party,
    columns: paperColumns(PAPER_TABLE, search, printed.rows),
    rows: printed.rows,
    groupLabel: (row: ReportRow) => (isGroupRow(row) ? row.label : undefined),
    lines: [{ label: `Name : ${party}` }, { label: dateRangeLine(start_date, end_date), value: marked }],
    choices: [unsaved ? `${counted(unsaved, 'actual price')} not saved` : '', find],
    totals: [
      ...rateDifferenceKinds
        .filter(kind => lines.some(({ text }) => text.kind === kind))
        .map(kind => total(`Total Amount [${rateDifferenceKindTitles[kind]}] :`, printed.byKind[kind])),
      ...(printed.byKind.SIN > 0
        ? [total('Net Difference [ Sales - Returns ]', sales)]
        : printed.byKind.PIN > 0
          ? [total('Net Difference [ Purchases - Returns ]', purchases)]
          : []),
      ...(balance ? [{ label: 'Running Balance :', values: { diff: balance } }] : []),
    ],
    emptyText: 'No lines for this party in the period.',
  };
}
