import { createRoute } from '@tanstack/react-router';
import { AppRoute } from '~/runtime/routes/app-route';
import { screenSearch } from '~/runtime/routes/screen-search';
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

export const invoiceAmountColumns = [
  { key: 'taxable', title: 'Taxable' },
  { key: 'cgst', title: 'CGST' },
  { key: 'sgst', title: 'SGST' },
  { key: 'igst', title: 'IGST' },
  { key: 'other_additions', title: 'Add' },
  { key: 'other_deductions', title: 'Less' },
  { key: 'net', title: 'Net' },
] as const;

export const invoiceInfoColumns = [
  { key: 'received', title: 'Received' },
  { key: 'type', title: 'Type' },
  { key: 'book', title: 'Book' },
  { key: 'place', title: 'Place' },
  { key: 'gstin', title: 'GSTIN' },
  { key: 'mode', title: 'Mode' },
  { key: 'category', title: 'Category' },
  { key: 'irn', title: 'IRN' },
  { key: 'ewb', title: 'EWB' },
] as const;

/** What the user may hide and show. */
export const invoiceOptionalColumns = [...invoiceInfoColumns, ...invoiceAmountColumns].filter(
  ({ key }) => key !== 'net',
);
/** Shown only when asked for. */
export const invoiceOnRequestColumns: readonly string[] = [
  'book',
  'gstin',
  'other_additions',
  'other_deductions',
];
export const invoiceSortKeys = ['date', 'number', 'party', 'place', 'net'];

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

const NEWEST_FIRST = '-date,-number';

export function parseInvoiceRegisterSearch(search: RawSearch) {
  const [hide, show] = [searchList(search.hide), searchList(search.show)];
  const optional = invoiceOptionalColumns.map(({ key }): string => key);
  return {
    ...parsePeriodSearch(search),
    invoice_types: readTypes(search.invoice_types),
    book: searchText(search.book),
    mode: searchChoice(search.mode, paymentModes, ''),
    category: searchText(search.category),
    q: searchText(search.q),
    page_size: searchChoice(search.page_size, BILL_LAYOUTS, ''),
    list: searchChoice(search.list, checkListLayouts, ''),
    sel: searchList(search.sel),
    hide: optional.filter(key => hide.includes(key)),
    show: optional.filter(key => show.includes(key)),
    sort: formatSortSpec(parseSortSpec(search.sort, invoiceSortKeys)) || NEWEST_FIRST,
    at: searchText(search.at),
  };
}

export type InvoiceRegisterSearch = ReturnType<typeof parseInvoiceRegisterSearch>;

const { start_date: _, end_date: __, ...invoiceRegisterDefaults } = parseInvoiceRegisterSearch({});

function readTypes(types: unknown): string {
  return searchString(types)
    .split(',')
    .map(type => type.trim().toUpperCase())
    .filter(type => /^[A-Z]{2,3}$/.test(type))
    .join(',');
}

export const AppTransactionsInvoicesIndexRoute = createRoute({
  getParentRoute: () => AppRoute,
  path: '/transactions/invoices/',
  ...screenSearch(parseInvoiceRegisterSearch, invoiceRegisterDefaults),
});

/** The same list of what bills were before each change. */
export const AppTransactionsAlteredInvoicesIndexRoute = createRoute({
  getParentRoute: () => AppRoute,
  path: '/transactions/altered-invoices/',
  ...screenSearch(parseInvoiceRegisterSearch, invoiceRegisterDefaults),
});
