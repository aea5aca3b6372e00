import { type ColumnTable, labelWithCount, textColumn } from '~/kit/report/list-columns';
import type { PrintedList, ReportPaper } from '~/kit/report/list-prints';
import { dateRangeLine } from '~/kit/report/print/print-model';
import type { ReportLine } from '~/kit/report/report-view';
import { boldEnding } from '../bold-ending';
import { categoryLicenceLine } from '../licence-lines';
import { partClass, stockGroupCell, stockStatementColumns } from '../stock-columns';
import { stockUnitNotes } from '../stock-figures';
import type { StockStatementView } from '../stock-statement-view';
import type { DailyMovementSearch, dailyMovementHideable } from './route';

type ColumnKey = (typeof dailyMovementHideable)[number] | 'item';

export function dailyMovementColumns(
  { lines, hasPages, hasDamage }: Pick<StockStatementView, 'lines' | 'hasPages' | 'hasDamage'>,
  { group, unit, returns }: Pick<DailyMovementSearch, 'group' | 'unit' | 'returns'>,
): ColumnTable<ReportLine, ColumnKey> {
  const figures = stockStatementColumns({ unit, returns, hasDamage });
  return {
    page: textColumn('Page', '3.75rem', { shown: hasPages, phone: 'late', paper: { kind: 'code' } }),
    item: {
      title: 'Item',
      width: 'minmax(18rem, 1fr)',
      fill: true,
      text: line => line.name,
      cellClass: partClass,
      groupCell: stockGroupCell,
      paper: { title: 'Item Name', minEm: 14, groupText: labelWithCount },
    },
    ...figures,
    // A phone shows how much a receipt brought, too.
    purchases: { ...figures.purchases, phone: 'main' },
    inward: { ...figures.inward, phone: 'main' },
    technical: textColumn('Technical', '12rem', {
      shown: group !== 'technical' && lines.some(line => line.text.technical),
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
}

const GROUP_NOTES = { '': '', manufacturer: 'Company wise', technical: 'Technical wise' };
const NEGATIVE_NOTES = { show: '', only: 'Items below zero only', hide: 'Items below zero left out' };

export function dailyMovementPaper(
  { marked, find, order }: Pick<PrintedList<ReportLine>, 'marked' | 'find' | 'order'>,
  { search, category, company }: MovementPaper,
): ReportPaper {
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
  };
}
