/*
 * Holds the columns of the stock statement with source and of the receipts behind it, and builds
 * the papers for both. The statement goes through printedReports, which calls back for the lines
 * around each list; the receipts are laid out here directly as a second paper. Both share the
 * period line, and the receipts follow the statement only if they are asked for and there are
 * some.
 */
import { formatDate } from '@zarvo/values/format';
import { formatReportQuantity } from '~/kit/figures/formats';
import {
  type ColumnTable,
  figureColumn,
  paperColumns,
  serialColumn,
  textColumn,
} from '~/kit/report/list-columns';
import { printedReports, type ReportPaper } from '~/kit/report/list-prints';
import { dateRangeLine, type ReportPrintModel } from '~/kit/report/print/print-model';
import {
  isGroupRow,
  type ReportLine,
  type ReportModelResult,
  type ReportRow,
} from '~/kit/report/report-view';
import { boldEnding } from '../bold-ending';
import { damageTotals } from '../damage-note';
import { type SourceStatementSearch, type sourceStatementHideable, sourceStatementSortKeys } from './route';

/**
 * Gives the same quantity format with one title for the screen and another for paper.
 */
const quantity = (title: string, paper: string) =>
  figureColumn(title, formatReportQuantity, { paper: { title: paper } });

/**
 * The closing column spreads the common quantity column first and then adds its flags, so it keeps
 * the format and paper title of the others.
 */
export const sourceStatementColumns: ColumnTable<
  ReportLine,
  (typeof sourceStatementHideable)[number] | 'item'
> = {
  serial: serialColumn(),
  item: {
    title: 'Item',
    width: 'minmax(16rem, 1fr)',
    fill: true,
    text: line => line.name,
    paper: { title: 'Item Name', minEm: 12, maxEm: 26 },
  },
  opening: quantity('Opening', 'Op.Stock'),
  inward: quantity('Receipts', 'Receipts'),
  total: quantity('Total', 'Total'),
  outward: quantity('Outward', 'Outward'),
  closing: { ...quantity('Closing', 'Cl.Stock'), bold: true, redBelowZero: true, phone: 'main' },
};

/**
 * On paper the first column serves two kinds of row: the group row with the product and below it
 * the lines with suppliers, hence its double title. The quantity is left blank on group rows
 * through groupText, and the date goes to the workbook only.
 */
export const sourceReceiptColumns: ColumnTable<ReportLine> = {
  item: {
    title: 'Supplier / customer',
    width: 'minmax(16rem, 1fr)',
    fill: true,
    text: line => line.name,
    paper: { title: 'Product Name / Supplier Name', minEm: 12, maxEm: 28 },
  },
  date: textColumn('Date', '7rem', {
    text: line => formatDate(line.text.date),
    paper: { kind: 'code', exportOnly: true },
  }),
  reference: textColumn('Inv. no', '9rem', { paper: { title: 'Inv.No', kind: 'code' } }),
  batch: textColumn('Batch no', '9rem', { muted: true, paper: { title: 'Batch No', minEm: 5, maxEm: 10 } }),
  quantity: figureColumn('Qty', formatReportQuantity, {
    phone: 'main',
    paper: { title: 'Qty.', groupText: () => '' },
  }),
};

interface SourcePapers {
  statement: ReportModelResult;
  /** The receipts of those items that are printed. */
  receipts: ReportModelResult;
  /**
   * Supplies the dates, the addressee and the choice whether receipts are printed.
   */
  search: SourceStatementSearch;
  /** The name of the category. */
  category: string;
}

/** The papers: the statement, whichever of both is on the screen, and after it the receipts behind what it lists. */
export function sourceStatementPapers({
  statement,
  receipts,
  search,
  category,
}: SourcePapers): ReportPaper[] {
  const period = dateRangeLine(search.start_date, search.end_date);
  // Blanks alone end up as an empty string, and then both 'To' lines are left out. ' north depot '
  // is printed as 'NORTH DEPOT'.
  const to = search.to.trim().toUpperCase();
  const title = 'Stock Statement with Source';
  const list = {
    title,
    things: 'items',
    table: sourceStatementColumns,
    view: statement,
    search,
    sortKeys: sourceStatementSortKeys,
    hasHeadings: false,
    emptyText: 'No items match these choices.',
  };
  // The callback gets the lines of the list being printed, so the damage totals are summed over
  // these and not over the whole statement.
  const papers = printedReports(list, ({ lines, total, marked, find }) => [
    {
      lines: [
        ...(to ? [{ label: 'To' }, { label: boldEnding('', to) }] : []),
        { label: `Category : ${category}` },
        { label: period, value: marked },
      ],
      choices: [find],
      totals: [total, ...damageTotals(lines)],
    },
  ]);
  // The footer repeats the statement's title, which ties these pages to the paper they follow.
  // Nothing is hidden here, as the choice of columns belongs to the statement.
  const details: ReportPrintModel<ReportRow> = {
    title: 'Details of Stock Receipts',
    footer: title,
    lines: [{ label: period }],
    columns: paperColumns(sourceReceiptColumns, { hide: [] }, receipts.rows),
    rows: receipts.rows,
    // A label marks a row as a group heading; for a receipt line it is undefined.
    groupLabel: row => (isGroupRow(row) ? row.label : undefined),
  };
  // Tests the lines and not the rows, so the paper is added only if there is at least one receipt
  // to print.
  const printed = search.receipts && receipts.lines.length > 0 ? [...papers, details] : papers;
  // The empty totals come before the spread, so they serve only a paper without totals of its own,
  // here the receipts. `isWhole` comes after it and is therefore set on every paper.
  return printed.map(paper => ({ totals: [], ...paper, isWhole: true }));
}
