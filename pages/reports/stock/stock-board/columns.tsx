/*
 * Lays out the stock board as a table and as a printed report. One table serves both forms of the
 * board: the summary keeps the name and the bulk quantity and switches the other columns off.
 * `stockBoardPaper` turns the same choices into a title, heading lines and a list of the filters
 * in force, so that a printed sheet tells what was left out. Both read `summary` from the search,
 * which keeps the columns and the unit note in step.
 */
import { counted } from '@zarvo/values/format';
import { blankZero, formatReportAmount } from '~/kit/figures/formats';
import { type ColumnTable, figureColumn, serialColumn, textColumn } from '~/kit/report/list-columns';
import type { PrintedList, ReportPaper } from '~/kit/report/list-prints';
import { dateRangeLine } from '~/kit/report/print/print-model';
import type { ReportLine } from '~/kit/report/report-view';
import { licenceNumbersLine } from '../licence-lines';
import { belowZeroSum, manufacturerColumn, stockGroupCell } from '../stock-columns';
import { formatStockQuantity, stockUnitNotes } from '../stock-figures';
import {
  type StockBoardSearch,
  type stockBoardHideable,
  stockBoardOrders,
  type stockBoardSortKeys,
} from './route';

/**
 * Columns that can be hidden and columns that can be sorted overlap or differ as the route
 * decides; the table takes the keys of both lists.
 */
type ColumnKey = (typeof stockBoardHideable)[number] | (typeof stockBoardSortKeys)[number];

export function stockBoardColumns({
  order,
  summary,
}: Pick<StockBoardSearch, 'order' | 'summary'>): ColumnTable<ReportLine, ColumnKey> {
  // Switched-off columns stay in the table with `shown` false, so the keys are the same in both
  // forms. Opening stock is written in units and the bulk column in litres or kilograms. MRP is
  // not summed, since a sum of prices of different items says nothing.
  return {
    serial: serialColumn({ shown: !summary }),
    item: {
      title: summary ? 'Technical name' : 'Item',
      width: 'minmax(14rem, 1fr)',
      fill: true,
      // In a summary the line's name is shown under the title of a technical name, so one column
      // serves both forms.
      text: line => line.name,
      groupCell: stockGroupCell,
      sums: belowZeroSum,
      paper: summary
        ? { title: 'Technical Name', minEm: 14, maxEm: 30 }
        : { title: 'Item Name', minEm: 12, maxEm: 26 },
    },
    manufacturer: manufacturerColumn(order !== 'company' && !summary),
    opening: figureColumn('Opening', quantity => formatStockQuantity(quantity, 'units'), {
      shown: !summary,
      bold: true,
      redBelowZero: true,
      phone: 'main',
      paper: { title: 'Opening Stock' },
    }),
    bulk: figureColumn('Lt / kg', quantity => formatStockQuantity(quantity, 'bulk'), {
      width: '7.5rem',
      paper: { title: 'Lts/Kgs' },
    }),
    mrp: figureColumn('MRP', blankZero(formatReportAmount), {
      shown: !summary,
      summed: false,
      paper: { title: 'M.R.P.' },
    }),
    technical: textColumn('Technical name', '14rem', {
      shown: order !== 'technical' && !summary,
      muted: true,
      phone: 'late',
      paper: { title: 'Technical Name', minEm: 8, maxEm: 16 },
    }),
  };
}

/**
 * What the paper needs beyond the printed list itself.
 */
interface BoardPaper {
  search: StockBoardSearch;
  /** The names of the chosen categories. */
  categories: readonly string[];
  company: ReadonlyMap<string, string>;
  /**
   * The number of technical names, used just for the total of a summary.
   */
  groups: number;
}

/**
 * Texts that do not apply are left empty in `choices`, while an empty licence line is dropped
 * altogether. The unit note and the note on marked lines share one place, joined by a dot when
 * both are there.
 */
export function stockBoardPaper(
  { marked, find, total }: Pick<PrintedList<ReportLine>, 'marked' | 'find' | 'total'>,
  { search, categories, company, groups }: BoardPaper,
): ReportPaper {
  const { as_on, order, summary, mfr, tech, zero, negative } = search;
  const licences = licenceNumbersLine(categories, company);
  // Taking two entries is enough to tell none, one and several apart. One category goes into the
  // title, so "Seeds" gives "STOCK - BOARD [SEEDS]". Several are listed among the choices instead,
  // and none leaves the plain title.
  const [only, second] = categories;
  // The label is looked up in the options of the order field, so paper and screen use the same
  // words.
  const orderLabel = stockBoardOrders.find(({ value }) => value === order)?.label ?? '';
  return {
    title: only && !second ? `STOCK - BOARD [${only.toUpperCase()}]` : 'STOCK - BOARD',
    lines: [
      ...(licences ? [{ label: licences }] : []),
      {
        label: dateRangeLine(undefined, as_on),
        value: [stockUnitNotes[summary ? 'bulk' : 'units'], marked].filter(Boolean).join(' · '),
      },
    ],
    choices: [
      second ? `Categories : ${categories.join(', ')}` : '',
      summary ? `${orderLabel} (summary in litres / kg)` : orderLabel,
      mfr.length ? `Manufacturer : ${mfr.join(', ')}` : '',
      tech.length ? `Technical : ${tech.join(', ')}` : '',
      zero ? 'Zero balances included' : '',
      negative === 'only' ? 'Items below zero only' : '',
      negative === 'hide' ? 'Items below zero left out' : '',
      find,
    ],
    totals: [summary ? { ...total, label: boardTotalLabel(groups) } : total],
  };
}

/** The label of a summary's total. */
export function boardTotalLabel(groups: number): string {
  return `Total · ${counted(groups, 'technical name')}`;
}
