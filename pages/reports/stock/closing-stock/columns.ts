/*
 * Sets out the columns of the closing stock and the words around its printed list. The chosen
 * categories shape both: exactly one hides the category column and goes into the title, while
 * several move from the head of the paper to its choices. The screen builds the table from them
 * and passes it to the model; paper is put together from the same search along with the day, the
 * tax and the notes.
 */
import { blankZero, formatReportAmount, formatReportQuantity } from '~/kit/figures/formats';
import { type ColumnTable, figureColumn, serialColumn, textColumn } from '~/kit/report/list-columns';
import type { PrintedList, ReportPaper } from '~/kit/report/list-prints';
import { dateRangeLine } from '~/kit/report/print/print-model';
import type { ReportLine } from '~/kit/report/report-view';
import { licenceNumbersLine } from '../licence-lines';
import { manufacturerColumn } from '../stock-columns';
import {
  type ClosingStockChoices,
  type ClosingStockTax,
  type closingStockHideable,
  type closingStockSortKeys,
  closingStockTaxOptions,
} from './search';

/**
 * Takes the keys from the lists of the search module, so table and address can't drift apart
 * unnoticed; `unknown` is added by name.
 */
type ColumnKey = (typeof closingStockHideable)[number] | (typeof closingStockSortKeys)[number] | 'unknown';

/**
 * With one category its column would repeat the same word on every line, so it is hidden; with
 * none or several it is shown. GST and rate are left out of the totals, because a sum of rates
 * means nothing.
 */
export function closingStockColumns(categories: readonly string[]): ColumnTable<ReportLine, ColumnKey> {
  return {
    serial: serialColumn(),
    item: {
      title: 'Item',
      width: 'minmax(16rem, 1fr)',
      fill: true,
      text: line => line.name,
      paper: { title: 'Product Name', minEm: 12, maxEm: 24 },
    },
    manufacturer: {
      ...manufacturerColumn(true),
      paper: { title: 'Mnfg.Name', minEm: 6, maxEm: 10 },
    },
    category: textColumn('Category', '7rem', {
      shown: categories.length !== 1,
      muted: true,
      phone: 'late',
      paper: { exportOnly: true },
    }),
    gst: figureColumn('GST %', String, {
      width: '4.5rem',
      summed: false,
    }),
    quantity: figureColumn('Closing', formatReportQuantity, {
      width: '5.25rem',
      redBelowZero: true,
      paper: { title: 'Cl.Stock' },
    }),
    rate: figureColumn('Rate', formatReportAmount, { width: '6rem', summed: false }),
    value: figureColumn('Value', formatReportAmount, {
      width: '8.5rem',
      bold: true,
      phone: 'main',
      paper: { title: 'Stk.Value' },
    }),
    unknown: figureColumn('No cost', blankZero(formatReportQuantity), {
      width: '4.5rem',
      paper: { exportOnly: true },
    }),
    layers: textColumn('Cost layers (qty × rate)', 'minmax(9rem, 0.5fr)', {
      muted: true,
      phone: 'late',
      paper: { title: 'Description', minEm: 10, maxEm: 22 },
    }),
  };
}

interface ClosingStockPaper {
  day: string;
  tax: ClosingStockTax;
  search: ClosingStockChoices;
  /**
   * Particulars of the company, used here for the licence numbers beside the category line.
   */
  company: ReadonlyMap<string, string>;
  /** The name of the chosen report. */
  report: string;
  /** Sentences on why some units add nothing to the value. */
  notes: readonly string[];
}

/**
 * Entries that don't apply stay in `choices` as empty strings. The total keeps its printed values
 * and gets a label of its own, which must come after the spread to win.
 */
export function closingStockPaper(
  { marked, find, total }: Pick<PrintedList<ReportLine>, 'marked' | 'find' | 'total'>,
  { day, tax, search, company, report, notes }: ClosingStockPaper,
): ReportPaper {
  const { categories, mfr, zero } = search;
  // `second` tells several categories from one or none: it is undefined for [] and for ["Seeds"],
  // and "Tools" for ["Seeds", "Tools"].
  const [category, second] = categories;
  // The filter drops the part that is missing: ["Seeds"] gives "SEEDS CLOSING STOCK STATEMENT",
  // while no category or two give "CLOSING STOCK STATEMENT" without a stray space.
  return {
    title: [!second && category?.toUpperCase(), 'CLOSING STOCK STATEMENT'].filter(Boolean).join(' '),
    lines: [
      ...(second
        ? []
        : [{ label: `Category : ${category ?? '* All'}`, value: licenceNumbersLine(categories, company) }]),
      { label: dateRangeLine(undefined, day), value: marked },
    ],
    choices: [
      report && `Report : ${report}`,
      `Tax Calculation : ${closingStockTaxOptions.find(({ value }) => value === tax)?.label}`,
      second ? `Categories : ${categories.join(', ')}` : '',
      mfr.length ? `Manufacturer : ${mfr.join(', ')}` : '',
      zero ? 'Zero balances included' : '',
      find,
      ...notes,
    ],
    totals: [{ ...total, label: 'Closing Stock Value' }],
  };
}
