/*
 * Defines the two register pages and what their address may hold. Both use the same parser, which
 * turns the raw search into complete, checked choices, and `InvoiceRegisterSearch` is its result
 * type. The key arrays are the common source for the model's sums and sorting and for the column
 * table.
 */
import { createRoute } from '@tanstack/react-router';
import { AppRoute } from '~/runtime/routes/app-route';
import { screenSearch } from '~/runtime/routes/screen-search';
import { searchMarks } from '~/runtime/search/marks';
import { parsePeriodSearch } from '~/runtime/search/period-search';
import {
  type RawSearch,
  searchChoice,
  searchList,
  searchString,
  searchText,
} from '~/runtime/search/search-readers';
import { formatSortSpec, parseSortSpec } from '~/runtime/search/sort-keys';
import { BILL_LAYOUTS } from '../print-choices';

/**
 * `as const` keeps the literal names, from which the amount types are made. Net is missing from
 * the optional columns below, so the address can't hide it.
 */
export const invoiceAmountColumns = [
  'taxable',
  'cgst',
  'sgst',
  'igst',
  'other_additions',
  'other_deductions',
  'net',
] as const;

/** The columns that the user may hide and show. */
export const invoiceOptionalColumns = [
  'received',
  'type',
  'book',
  'place',
  'gstin',
  'mode',
  'category',
  'irn',
  'ewb',
  'taxable',
  'cgst',
  'sgst',
  'igst',
  'other_additions',
  'other_deductions',
] as const;
/** The columns that are shown only when the user asks for them. */
export const invoiceOnRequestColumns: readonly string[] = [
  'book',
  'gstin',
  'other_additions',
  'other_deductions',
];
/**
 * A key added here is accepted from the address at once, so `keyComparison` in the model must know
 * it too.
 */
export const invoiceSortKeys = ['date', 'number', 'party', 'place', 'net'] as const;

export const checkListLayouts = [
  { value: '', label: 'A line per bill' },
  { value: 'gst', label: 'GST % wise' },
  { value: 'summary', label: 'Summary: day × GST %' },
] as const;

export const paymentModes = [
  { value: '', label: '* All' },
  { value: 'cash', label: 'Cash' },
  { value: 'credit', label: 'Credit' },
] as const;

/**
 * Used when the address names no valid sort key.
 */
const NEWEST_FIRST = '-date,-number';

export function parseInvoiceRegisterSearch(search: RawSearch) {
  const [hide, show] = [searchList(search.hide), searchList(search.show)];
  // Filtering this array, rather than what the address gives, drops unknown and repeated keys and
  // puts the rest in column order.
  const optional: readonly string[] = invoiceOptionalColumns;
  return {
    ...parsePeriodSearch(search),
    invoice_types: readTypes(search.invoice_types),
    book: searchText(search.book),
    mode: searchChoice(search.mode, paymentModes, ''),
    category: searchText(search.category),
    q: searchText(search.q),
    page_size: searchChoice(search.page_size, BILL_LAYOUTS, ''),
    list: searchChoice(search.list, checkListLayouts, ''),
    sel: searchMarks(search.sel),
    hide: optional.filter(key => hide.includes(key)),
    show: optional.filter(key => show.includes(key)),
    sort: formatSortSpec(parseSortSpec(search.sort, invoiceSortKeys)) || NEWEST_FIRST,
    at: searchText(search.at),
  };
}

export type InvoiceRegisterSearch = ReturnType<typeof parseInvoiceRegisterSearch>;

/**
 * Cleans the list of type codes: 'sin, pr,x1' becomes 'SIN,PR', since x1 is not two or three
 * letters. Order and repeats are kept, and the order matters for matching a title. Nothing usable
 * gives an empty string, which stands for all bills.
 */
function readTypes(types: unknown): string {
  return searchString(types)
    .split(',')
    .map(type => type.trim().toUpperCase())
    .filter(type => /^[A-Z]{2,3}$/.test(type))
    .join(',');
}

export const AppTransactionsInvoicesIndexRoute = createRoute({
  // Given as a function, so `AppRoute` is read when the router asks for it and not while the
  // modules are still loading.
  getParentRoute: () => AppRoute,
  path: '/transactions/invoices/',
  ...screenSearch(parseInvoiceRegisterSearch),
});

/** The register of what bills were before each change, with the same choices. */
export const AppTransactionsAlteredInvoicesIndexRoute = createRoute({
  getParentRoute: () => AppRoute,
  path: '/transactions/altered-invoices/',
  ...screenSearch(parseInvoiceRegisterSearch),
});
