import { DOC_NAMES, newInvoiceTarget, type PageTarget } from '@zarvo/bill-model/document-types';
import type {
  ChangedDocumentRow,
  DocumentRegisterRow,
} from '@zarvo/native-contract/books/documents/document-register';
import { roundToPaise } from '@zarvo/values/rounding';
import { compareCodeOrder, placeComparison } from '@zarvo/values/text-order';
import { rowMatcher } from '~/kit/choose/fuzzy-search';
import { linesAt } from '~/kit/report/report-view';
import { compareEmptyLast, parseSortSpec, type SortKey } from '~/runtime/search/sort-keys';
import { type InvoiceRegisterSearch, invoiceAmountColumns, invoiceSortKeys } from './route';

export type RegisterRow = DocumentRegisterRow | ChangedDocumentRow;
export type AmountKey = (typeof invoiceAmountColumns)[number];

export interface RegisterSummary {
  rows: RegisterRow[];
  /** The books that all rows name, also those that the choices leave out. */
  books: string[];
  categories: string[];
  totals: Record<AmountKey, number>;
  /** Keys of the columns that some row fills, also one that Find leaves out. */
  filled: ReadonlySet<string>;
  /** Of those the ones that some row found fills. */
  filledFound: ReadonlySet<string>;
}

export const invoiceTypeOptions = [
  { value: '', label: '* All bills', title: 'All Bills' },
  { value: 'SIN,PR', label: 'G S T Outward', title: 'G S T Outward' },
  { value: 'PIN,SR', label: 'G S T Inward', title: 'G S T Inward' },
  { value: 'SIN', label: 'Sales', title: 'Sales' },
  { value: 'PIN', label: 'Purchases', title: 'Purchases' },
  { value: 'SR', label: 'Sales returns', title: 'Sales Returns' },
  { value: 'PR', label: 'Purchase returns', title: 'Purchase Returns' },
  { value: 'CNI,CNR', label: 'Credit notes', title: 'Credit Notes' },
  { value: 'DNI,DNR', label: 'Debit notes', title: 'Debit Notes' },
  { value: 'CNI,CNR,DNI,DNR', label: 'Credit and debit notes', title: 'Credit and Debit Notes' },
  { value: 'OPN', label: 'Other purchases', title: 'Other Purchases' },
];

export function invoiceTypeName(type: string): string {
  return DOC_NAMES[type] ?? type;
}

export function invoiceRegisterTitle(types: string, changed = false): string {
  if (changed) return 'Changed Bills';
  const known = invoiceTypeOptions.find(({ value }) => value === types);
  return known?.title ?? types.split(',').map(invoiceTypeName).join(', ');
}

/** The screen that the key for a new record opens from a list of these types: that of the first one. */
export function newEntryRouteOfType(types: string): PageTarget | null {
  const [type = ''] = types.split(',');
  const target = newInvoiceTarget(type);
  return target?.to === '/transactions/notes/new' ? { ...target, search: { type } } : target;
}

type FilteredRegister = Pick<RegisterSummary, 'rows' | 'books' | 'categories' | 'filled'>;

export function filterInvoiceRegister(
  rows: readonly RegisterRow[],
  { book, mode, category, sort }: Pick<InvoiceRegisterSearch, 'book' | 'mode' | 'category' | 'sort'>,
): FilteredRegister {
  const kept = rows.filter(
    row =>
      (!book || row.book === book) &&
      (!mode || row.mode === mode) &&
      (!category || row.categories.includes(category)),
  );
  return {
    rows: sortRows(kept, parseSortSpec(sort, invoiceSortKeys)),
    books: [...new Set(rows.map(row => row.book).filter(Boolean))].sort(),
    categories: [...new Set(rows.flatMap(row => row.categories))].sort(),
    filled: filledColumns(kept),
  };
}

type PlaceComparison = (a: number, b: number) => number;

function sortRows(rows: readonly RegisterRow[], sort: readonly SortKey[]): RegisterRow[] {
  const direction = sort[0]?.desc ? -1 : 1;
  const numbers = Float64Array.from(rows, row => row.series_number);
  const comparisons: PlaceComparison[] = [
    ...sort.map(key => keyComparison(rows, key)),
    (a, b) => direction * ((numbers[a] ?? 0) - (numbers[b] ?? 0)),
    (a, b) => direction * compareCodeOrder(rows[a]?.id ?? '', rows[b]?.id ?? ''),
  ];
  const places = Uint32Array.from(rows, (_, place) => place).sort((a, b) => {
    let difference = 0;
    for (let key = 0; !difference && key < comparisons.length; key += 1) {
      difference = comparisons[key]?.(a, b) ?? 0;
    }
    return difference;
  });
  return linesAt(rows, places);
}

function keyComparison(rows: readonly RegisterRow[], { key, desc }: SortKey): PlaceComparison {
  const direction = desc ? -1 : 1;
  if (key === 'net') {
    const amounts = Float64Array.from(rows, row => row.net);
    return (a, b) => direction * ((amounts[a] ?? 0) - (amounts[b] ?? 0));
  }
  if (key === 'date') {
    const dates = rows.map(row => row.date);
    return (a, b) => direction * compareCodeOrder(dates[a] ?? '', dates[b] ?? '');
  }
  if (key === 'number') {
    const compare = placeComparison(rows.map(row => row.number));
    return (a, b) => direction * compare(a, b);
  }
  const texts = rows.map(row => (key === 'party' ? row.party : row.place));
  const compare = placeComparison(texts);
  return (a, b) => compareEmptyLast(texts[a] ?? '', texts[b] ?? '', () => compare(a, b), desc);
}

const matcher = rowMatcher((row: RegisterRow) => [
  row.number,
  row.date,
  row.party,
  row.place,
  row.gstin,
  row.phone,
  row.book,
]);

export function summariseInvoiceRegister(
  { rows, ...ofAll }: FilteredRegister,
  find: string,
): RegisterSummary {
  const kept = rows.filter(matcher(find));
  return { ...ofAll, rows: kept, totals: sumAmounts(kept), filledFound: filledColumns(kept) };
}

function sumAmounts(rows: readonly RegisterRow[]): Record<AmountKey, number> {
  const sum = (key: AmountKey) => roundToPaise(rows.reduce((total, row) => total + row[key], 0));
  return {
    taxable: sum('taxable'),
    cgst: sum('cgst'),
    sgst: sum('sgst'),
    igst: sum('igst'),
    other_additions: sum('other_additions'),
    other_deductions: sum('other_deductions'),
    net: sum('net'),
  };
}

function filledColumns(rows: readonly RegisterRow[]): ReadonlySet<string> {
  const isFilled: Record<string, (row: RegisterRow) => boolean> = {
    // The type is only worth a column where there are several.
    type: row => row.invoice_type !== rows[0]?.invoice_type,
    received: row => row.received !== '',
    book: row => row.book !== '',
    place: row => row.place !== '',
    gstin: row => row.gstin !== '',
    mode: row => Boolean(row.mode),
    category: row => row.categories.length > 0,
    irn: row => row.irn_status !== '',
    ewb: row => row.ewb_status !== '',
    ...Object.fromEntries(invoiceAmountColumns.map(key => [key, (row: RegisterRow) => row[key] !== 0])),
    net: () => true,
  };
  const filled = Object.entries(isFilled).filter(([, test]) => rows.some(test));
  return new Set(['net', ...filled.map(([key]) => key)]);
}

export const invoiceChangeNames = { M: 'Modified', D: 'Deleted', C: 'Cancelled' };

/** The change that a row of the changed bills records; nothing for a bill as it stands. */
export function changeOf(row: RegisterRow): { day: string; name: string; deleted: boolean } | null {
  if (!('changed_at' in row)) return null;
  const { changed_at, status } = row;
  return { day: changed_at, name: invoiceChangeNames[status] ?? status, deleted: status === 'D' };
}
