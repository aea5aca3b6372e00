/*
 * Makes the paper version of the price analysis from the list on the screen. The listed rows are
 * first rebuilt with headings and totals for paper, and the columns are then chosen and adapted
 * for those rows, so a total shows only what it sums and a product is named once. The search gives
 * the title its side and the notes on the choices made.
 */
import { counted } from '@zarvo/values/format';
import { formatReportAmount } from '~/kit/figures/formats';
import { saleBillFilterNotes } from '~/kit/filters/sale-bill-filters';
import { type ColumnTable, paperColumns } from '~/kit/report/list-columns';
import type { PrintedList, ReportPaper } from '~/kit/report/list-prints';
import { dateRangeLine } from '~/kit/report/print/print-model';
import { isGroupRow, type ReportRow, rowDepth } from '~/kit/report/report-view';
import type { PriceAnalysisLine, PriceReport } from './lines';
import { isHeading, priceAnalysisPrintRows } from './print-rows';
import type { PriceAnalysisSearch } from './route';

interface PriceAnalysisPaper {
  table: ColumnTable<PriceAnalysisLine>;
  search: PriceAnalysisSearch;
  trade: 'sales' | 'purchases';
  partyName: (key: string) => string;
}

export function priceAnalysisPaper(
  report: PriceReport,
  { rows, shown, filled, total, count, marked, find }: PrintedList<PriceAnalysisLine>,
  { table, search, trade, partyName }: PriceAnalysisPaper,
): ReportPaper {
  const { start_date, end_date, party, mfr, group, cash } = search;
  const isSale = trade === 'sales';
  // Fewer shown rows than listed ones means that something is folded. With nothing folded the set
  // is undefined, `open?.has(line)` is undefined rather than false, and no party folds. The set
  // compares by identity, so `shown` must hold the same row objects as `rows`.
  const open = shown.length < rows.length ? new Set<ReportRow>(shown) : undefined;
  const printed = priceAnalysisPrintRows(report, rows, table, line => open?.has(line) === false);
  const columns = paperColumns(table, { ...search, filled }, printed.rows).map(column => ({
    ...column,
    value: (row: ReportRow<PriceAnalysisLine>) => {
      // A row of totals says only the figures that it sums.
      if (isGroupRow(row)) {
        // A total can carry a `price` key whose value is undefined, which the `in` test below
        // would let through, so price is settled before it.
        const { price } = row.figures;
        if (column.key === 'price') return price === undefined ? '' : formatReportAmount(price);
        return column.key === 'item' || column.key in row.figures ? column.value(row) : '';
      }
      // A line without a label goes on with the product above and leaves its first cell blank.
      return column.key === 'item' ? (printed.labels.get(row.id) ?? '') : column.value(row);
    },
  }));
  const { amount = '', ltkg = '', diff = '' } = total.values;
  // The side is named in the title of the price report only, as in "( SALES )". Lines labelled
  // "Returns :" or not at all stand one step deeper than the line that names their product.
  return {
    title: `PARTY WISE COMPANY VS PRODUCT ANALYSIS STATEMENT${report === 'price' ? ` ( ${trade.toUpperCase()} )` : ''}`,
    lines: [{ label: dateRangeLine(start_date, end_date), value: marked }],
    choices: [
      report === 'price' && !isSale && !cash ? 'Without cash bills' : '',
      ...(report === 'price' && isSale ? saleBillFilterNotes(search) : []),
      party.length ? `${isSale ? 'Customer' : 'Supplier'} : ${party.map(partyName).join(', ')}` : '',
      mfr.length ? `Company : ${mfr.join(', ')}` : '',
      group.length ? `Group : ${group.join(', ')}` : '',
      find,
    ],
    columns,
    rows: printed.rows,
    groupLabel: (row: ReportRow<PriceAnalysisLine>) => (isGroupRow(row) ? row.label : undefined),
    groupWide: isHeading,
    // The first line of a product names it.
    depth: (row: ReportRow<PriceAnalysisLine>) =>
      rowDepth(row) + Number(!isGroupRow(row) && printed.labels.get(row.id) !== row.name),
    totals: [{ label: `Total · ${counted(count, 'line')}`, values: { amount, ltkg, diff } }],
    emptyText: 'No lines for these choices.',
  };
}
