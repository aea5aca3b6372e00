/*
 * Describes the technical stock statement as a table and as a printed paper. Both depend on the
 * view: by item, the lines are products with their technical names and outward stock; by company,
 * they are companies with sales split into dealers and farmers. The table also feeds the model
 * that builds the lines, so its column keys have to match the figure names there. The paper adds
 * headings, the choices in force, and totals with notes on what the columns leave out.
 */
import { counted } from '@zarvo/values/format';
import { formatCount, formatReportQuantity } from '~/kit/figures/formats';
import {
  type ColumnTable,
  type FigureColumn,
  figureColumn,
  serialColumn,
  textColumn,
} from '~/kit/report/list-columns';
import type { PrintedList, ReportPaper } from '~/kit/report/list-prints';
import { dateRangeLine, notesBelow } from '~/kit/report/print/print-model';
import { isGroupRow, type ReportLine, type ReportRow } from '~/kit/report/report-view';
import { boldEnding } from '../bold-ending';
import { categoryLicenceLine } from '../licence-lines';
import type { TechStockSearch, techStockHideable } from './route';

/**
 * All columns are returned for both views and some merely have shown set to false, so the set of
 * keys is the same whichever view is open.
 */
export function techStockColumns(
  view: TechStockSearch['view'],
): ColumnTable<ReportLine, (typeof techStockHideable)[number] | 'item'> {
  const isCompanies = view === 'company';
  // The extra settings are spread last and replace whole properties. A column that passes its own
  // paper, as cumulative does, therefore has to repeat the title. False for the paper title keeps
  // the column off paper, as with Total.
  const quantity = (title: string, paper: string | false, more: Partial<FigureColumn<ReportLine>> = {}) =>
    figureColumn(title, formatReportQuantity, {
      width: '5.25rem',
      paper: paper === false ? false : { title: paper },
      ...more,
    });
  const ofCompanies = { shown: isCompanies };
  return {
    serial: serialColumn({ paper: { title: 'S.No.' } }),
    item: {
      title: isCompanies ? 'Company' : 'Product',
      width: 'minmax(16rem, 1fr)',
      fill: true,
      text: line => line.name,
      // The note is added only if there is one: a label 'Corax' with 3 lines and the note 'Neem'
      // reads 'Corax (3 · Neem)', without a note 'Corax (3)'.
      groupCell: ({ label, count, note }) => `${label} (${formatCount(count)}${note && ` · ${note}`})`,
      paper: { title: isCompanies ? 'Company Name' : 'Product Name', minEm: 12, maxEm: 26 },
    },
    technical: textColumn('Technical name', 'minmax(12rem, 0.4fr)', {
      shown: !isCompanies,
      muted: true,
      phone: 'late',
      paper: { title: 'Technical Name', exportOnly: true },
    }),
    opening: quantity('Opening', 'Op.Stock'),
    inward: quantity('Inward', 'Inward'),
    total: quantity('Total', false),
    dealer: quantity('To dealers', 'Sale to Dealers', ofCompanies),
    cash: quantity('To farmers', 'Sale to Farmers', ofCompanies),
    outward: quantity('Outward', 'Outward', { shown: !isCompanies }),
    closing: quantity('Closing', 'Cl.Stock', { bold: true, redBelowZero: true, phone: 'main' }),
    // The column for what an item has sold since the year began.
    cumulative: quantity('Cum. sales', 'Cum.Sales', {
      paper: { title: 'Cum.Sales', groupText: () => '' },
    }),
  };
}

interface TechStockPaper {
  search: TechStockSearch;
  /** The name of the category. */
  category: string;
  /**
   * Goes to the licence line together with the category. The companies listed in the statement are
   * counted in groups instead.
   */
  company: ReadonlyMap<string, string>;
  groups: number;
  /** What the columns leave out, in sentences. */
  notes: readonly string[];
}

/**
 * Joins what the print knows (marks, search text, total) with what the screen knows. By company
 * the total is copied with a new label, so the one passed in stays unchanged: 2 groups give 'Total
 * · 2 companies'. The notes follow as further entries below it.
 */
export function techStockPaper(
  { marked, find, total }: Pick<PrintedList<ReportLine>, 'marked' | 'find' | 'total'>,
  { search, category, company, groups, notes }: TechStockPaper,
): ReportPaper {
  // Technical names and zero balances change which lines are listed, so they are named among the
  // choices; an unused one leaves an empty string.
  const { start_date, end_date, view, tech, zero } = search;
  const isCompanies = view === 'company';
  return {
    title: isCompanies ? 'COMPANY WISE STOCK STATEMENT' : 'STOCK STATEMENT',
    lines: [
      { label: boldEnding('Category : ', category), value: categoryLicenceLine(category, company) },
      { label: dateRangeLine(start_date, end_date), value: marked },
    ],
    choices: [
      tech.length ? `Technical : ${tech.join(', ')}` : '',
      zero ? 'Items with zero balances included' : '',
      find,
    ],
    // A company's heading names its technical name, too: the statement is ordered by these, and the same company comes
    // again under others.
    ...(!isCompanies && {
      // Only headings get a label here; other rows return undefined. Three lines of Corax under
      // Neem give 'Corax (3) · Neem'.
      groupLabel: (row: ReportRow) =>
        isGroupRow(row) ? `${row.label} (${formatCount(row.count)}) · ${row.note}` : undefined,
    }),
    totals: [
      isCompanies ? { ...total, label: `Total · ${counted(groups, 'company')}` } : total,
      ...notesBelow(notes),
    ],
  };
}
