/*
 * Lays out the daily movement statement, as columns for screen, paper and workbook and as the
 * headings of its printed page. The columns start from those of the stock statement and change
 * where receipts stand under their items. A receipt is known by its partOf, which holds the id of
 * its item, and the workbook puts its quantity into a column of its own.
 */
import { type ColumnTable, type FigureColumn, labelWithCount, textColumn } from '~/kit/report/list-columns';
import type { PrintedList, ReportPaper } from '~/kit/report/list-prints';
import { dateRangeLine, notesBelow } from '~/kit/report/print/print-model';
import type { ReportLine } from '~/kit/report/report-view';
import { boldEnding } from '../bold-ending';
import { categoryLicenceLine } from '../licence-lines';
import { missingSizeNote } from '../missing-size';
import type { StockFigureKey } from '../stock-choices';
import { belowZeroSum, partClass, stockGroupCell, stockStatementColumns } from '../stock-columns';
import { stockUnitNotes } from '../stock-figures';
import type { DailyMovementSearch, dailyMovementHideable } from './route';

/**
 * Item and receipt columns are named here by hand because the user can't hide them, so they aren't
 * in the hideable list.
 */
type ColumnKey = (typeof dailyMovementHideable)[number] | 'item' | 'received';

export function dailyMovementColumns({
  group,
  unit,
  returns,
  sources,
}: Pick<DailyMovementSearch, 'group' | 'unit' | 'returns' | 'sources'>): ColumnTable<ReportLine, ColumnKey> {
  const figures = stockStatementColumns({ unit, returns });
  /** In the workbook a receipt stands beside these columns, whose sums would otherwise count it twice. */
  const withoutReceipts = (key: StockFigureKey): FigureColumn<ReportLine> => {
    // The paper settings are taken out and put back with another exportValue, so the column of the
    // stock statement itself stays unchanged.
    const { paper, ...column } = figures[key];
    // An item's own line exports its formatted figure, a receipt an empty text. With 2,005 units
    // from receipts of 500, 1,500 and 5, the column holds 2,005 once and not 4,010 in sum.
    const exportValue = (line: ReportLine) =>
      line.partOf === undefined ? column.format(column.figure(line, key)) : '';
    return { ...column, paper: { ...paper, exportValue } };
  };
  // The order of the keys matters. Spreading the figures first fixes their places, and the entries
  // for purchases, salesReturns and inward after it replace the columns without moving them.
  return {
    page: textColumn('Page', '3.25rem', { phone: 'late', paper: { kind: 'code' } }),
    item: {
      title: 'Item',
      // With a large text, too, the dates of a receipt are to be read to their end.
      width: sources ? 'minmax(23rem, 1fr)' : 'minmax(18rem, 1fr)',
      fill: true,
      // For a receipt this is its mark, party, reference and dates, which is why the column is
      // wider with sources on.
      text: line => line.name,
      cellClass: partClass,
      groupCell: stockGroupCell,
      sums: belowZeroSum,
      paper: { title: 'Item Name', minEm: 14, groupText: labelWithCount },
    },
    ...figures,
    // On a phone, too, a receipt tells how much it brought.
    purchases: { ...withoutReceipts('purchases'), phone: 'main' },
    salesReturns: withoutReceipts('salesReturns'),
    inward: { ...withoutReceipts('inward'), phone: 'main' },
    received: {
      ...figures.inward,
      title: 'Receipt',
      shown: sources,
      screen: false,
      summed: false,
      // The opposite of withoutReceipts: here the items' own lines are blank and the receipts have
      // their quantity.
      isBlank: line => line.partOf === undefined,
      figure: line => line.figures.inward ?? 0,
      paper: { title: 'Receipt', exportOnly: true },
    },
    technical: textColumn('Technical', sources ? 'minmax(7rem, 12rem)' : '12rem', {
      shown: group !== 'technical',
      muted: true,
      phone: 'late',
      paper: { minEm: 6, maxEm: 12 },
    }),
  };
}

interface MovementPaper {
  search: DailyMovementSearch;
  /** The name of the chosen category. */
  category: string;
  company: ReadonlyMap<string, string>;
  /** The names of items without a size. */
  missingSize: readonly string[];
}

/**
 * The keys are the values of the choices themselves; those that change nothing in the list have an
 * empty note.
 */
const GROUP_NOTES = { '': '', manufacturer: 'Company wise', technical: 'Technical wise' };
const NEGATIVE_NOTES = { show: '', only: 'Items below zero only', hide: 'Items below zero left out' };

export function dailyMovementPaper(
  { total, marked, find, order }: Pick<PrintedList<ReportLine>, 'total' | 'marked' | 'find' | 'order'>,
  { search, category, company, missingSize }: MovementPaper,
): ReportPaper {
  // The unit's note and the note on marked items are joined only where they have text, so no dot
  // is left over when one is empty.
  const { start_date, end_date, unit, group, negative } = search;
  return {
    title: 'STOCK DAILY MOVEMENT STATEMENT',
    lines: [
      { label: boldEnding('Category : ', category), value: categoryLicenceLine(category, company) },
      {
        label: dateRangeLine(start_date, end_date),
        value: [stockUnitNotes[unit], marked].filter(Boolean).join(' · '),
      },
    ],
    choices: [GROUP_NOTES[group], NEGATIVE_NOTES[negative], find, order],
    totals: [total, ...notesBelow([missingSizeNote(missingSize)])],
  };
}
