/*
 * Defines how the quantities per party and pack size are shown and printed. The pack columns are
 * not fixed: their keys come from the data, and a column is made for each key beside the serial
 * number, party and phone. Format and note both follow the unit, so the figures and the words
 * about them agree. The paper adds the group, period, areas, bill filters and grand totals.
 */
import { counted } from '@zarvo/values/format';
import { blankZero } from '~/kit/figures/formats';
import { saleBillFilterNotes } from '~/kit/filters/sale-bill-filters';
import {
  type ColumnTable,
  figureColumn,
  type ListColumn,
  serialColumn,
  textColumn,
} from '~/kit/report/list-columns';
import type { PrintedList, ReportPaper } from '~/kit/report/list-prints';
import { dateRangeLine, notesBelow } from '~/kit/report/print/print-model';
import type { ReportLine } from '~/kit/report/report-view';
import { boldEnding } from '../bold-ending';
import { missingSizeNote } from '../missing-size';
import { formatStockQuantity } from '../stock-figures';
import { packColumnTitle } from './model';
import type { ProductGroupSearch } from './route';

/**
 * Returns a formatter for one unit, which the columns and the net total in the status share: 'kg'
 * uses the bulk form, any other unit the form for units.
 */
export function formatGroupQuantity(unit: ProductGroupSearch['unit']): (quantity: number) => string {
  return quantity => formatStockQuantity(quantity, unit === 'kg' ? 'bulk' : 'units');
}

/**
 * `figures` must hold the keys under which the model stores the quantities of a line. A key equal
 * to 'serial', 'item' or 'phone' would replace that column, as the packs are spread last.
 */
export function productGroupColumns(
  figures: readonly string[],
  party: string,
  { unit, hasPhones }: Pick<ProductGroupSearch, 'unit'> & { hasPhones: boolean },
): ColumnTable<ReportLine> {
  // A party that took nothing of a pack gets an empty cell, which keeps a wide table readable.
  const format = blankZero(formatGroupQuantity(unit));
  const packs = figures.map((key): [string, ListColumn<ReportLine>] => [key, quantityColumn(key, format)]);
  return {
    serial: serialColumn(),
    item: {
      title: party,
      width: 'minmax(14rem, 1fr)',
      fill: true,
      text: line => line.name,
      paper: { title: 'Party Name', minEm: 12, maxEm: 24 },
    },
    phone: textColumn('Mobile', '7.5rem', {
      shown: hasPhones,
      phone: 'late',
      paper: { kind: 'code' },
    }),
    ...Object.fromEntries(packs),
  };
}

function quantityColumn(key: string, format: (quantity: number) => string): ListColumn<ReportLine> {
  // The total is net of returns and can fall below zero: 5 sold and 8 returned leave -3, shown in
  // red.
  if (key === 'total') {
    return figureColumn('Total', format, { bold: true, redBelowZero: true, phone: 'main' });
  }
  // 'total' and 'returns' are fixed keys. Any other key belongs to a pack, and the model knows its
  // title.
  return figureColumn(key === 'returns' ? 'Returns' : packColumnTitle(key), format);
}

interface ProductGroupPaper {
  title: string;
  search: ProductGroupSearch;
  group: string;
  areas: string;
  /** The names of packings without a size. */
  missingSize: readonly string[];
}

export function productGroupPaper(
  { marked, find, total, count }: Pick<PrintedList<ReportLine>, 'marked' | 'find' | 'total' | 'count'>,
  { title, search, group, areas, missingSize }: ProductGroupPaper,
): ReportPaper {
  // The grand total keeps its figures and gets a label with the number of parties. The note on
  // packings without a size follows it, so it prints below the totals. With no area chosen the
  // area entry is left empty.
  return {
    title,
    about: group,
    lines: [
      {
        label: boldEnding('Product Group : ', group.toUpperCase()),
        value: dateRangeLine(search.start_date, search.end_date),
      },
      { label: quantityNote(search.unit), value: marked },
    ],
    choices: [areas && `Area : ${areas}`, ...saleBillFilterNotes(search), find],
    totals: [
      { ...total, label: `Grand Totals · ${counted(count, 'party')}` },
      ...notesBelow([missingSizeNote(missingSize)]),
    ],
  };
}

/**
 * Used in the page head and in the status line. It tests for 'kg' just as formatGroupQuantity
 * does, so a new unit needs a change in both.
 */
export function quantityNote(unit: ProductGroupSearch['unit']): string {
  return `Quantities in ${unit === 'kg' ? 'kg / litres' : 'units'}`;
}
