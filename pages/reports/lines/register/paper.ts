/*
 * Builds what is printed around the lines of a register: title, heading lines, the choices made
 * and the grand total. The choices come from the same search as the screen, so the paper says what
 * narrowed its lines. Headings differ by kind, while the choices and the total are put together
 * alike for all three.
 */
import { counted } from '@zarvo/values/format';
import { saleBillFilterNotes } from '~/kit/filters/sale-bill-filters';
import type { PrintedList, ReportPaper } from '~/kit/report/list-prints';
import { dateRangeLine } from '~/kit/report/print/print-model';
import { isGroupRow, type ReportRow } from '~/kit/report/report-view';
import { registerGroupLabel } from './columns';
import type { RegisterLine } from './model';
import type { RegisterKind, RegisterSearch } from './search';

interface RegisterPaper {
  kind: RegisterKind;
  search: RegisterSearch;
  category: string;
  /** Finds the name of a product by its id. */
  nameOf: (item: string) => string;
}

export function registerPaper(
  { marked, find, order, count, rows, total }: Omit<PrintedList<RegisterLine>, 'totals'>,
  { kind, search, category, nameOf }: RegisterPaper,
): ReportPaper {
  const { start_date, end_date, area, mfr, item, rep, units, view } = search;
  const isSummary = view === 'products';
  const period = dateRangeLine(start_date, end_date);
  const notes = saleBillFilterNotes(search).join(' · ');
  const unit = `Quantities in ${units === 'ltkg' ? 'litres / kg' : 'units'}`;
  // All three headings are built and the one for `kind` is taken below. Where no bill filter
  // leaves a note, the sales heading says "Both bills".
  const heads = {
    sales: [{ label: period, value: `Category : ${category}` }, { label: notes || 'Both bills' }],
    purchases: [{ label: period }],
    representative: [
      { label: `Rep. : ${rep.toUpperCase() || '* All'}`, value: period },
      { label: [unit, notes].filter(Boolean).join(' · ') },
    ],
  };
  const titles = {
    sales: 'SALES REGISTER [PRODUCT WISE]',
    purchases: 'PURCHASE REGISTER [PRODUCT WISE]',
    representative: isSummary ? 'REP. WISE SALES SUMMARY' : 'REP. WISE SALES ANALYSIS',
  };
  // In a summary each row is a product, so the rows are counted; otherwise the count of lines is
  // given.
  const printedLines = isSummary ? counted(rows.length, 'product') : counted(count, 'line');
  return {
    title: titles[kind],
    lines: [...heads[kind], ...(marked ? [{ label: marked }] : [])],
    choices: [
      area.length > 0 ? `Area : ${area.join(', ')}` : '',
      mfr.length > 0 ? `Company : ${mfr.join(', ')}` : '',
      item.length > 0 ? `Product : ${item.map(nameOf).join(', ')}` : '',
      find,
      order,
    ],
    // A summary prints its product rows as plain rows, so they get no heading.
    groupLabel: (row: ReportRow<RegisterLine>) =>
      isGroupRow(row) && !isSummary ? registerGroupLabel(row) : undefined,
    totals: [{ ...total, label: `Grand Total · ${printedLines}` }],
    emptyText: 'Nothing recorded for these choices.',
  };
}
