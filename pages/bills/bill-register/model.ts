/*
 * Turns the rows read for a period into what the register shows: filtered, sorted, searched and
 * summed. `buildInvoiceRegister` first applies book, mode, category and sort, and remembers that
 * result per answer; then it narrows by the Find text and derives totals, best match and filled
 * columns from what is left. The work is written as generators that yield between parts, so the
 * caller can pause a long list. Titles, type names and the reading of a recorded change also live
 * here, for the screen and the prints alike.
 */
import { DOC_NAMES, newInvoiceTarget, type PageTarget } from '@zarvo/bill-model/document-types';
import type {
  ChangedDocumentRow,
  DocumentRegisterRow,
} from '@zarvo/native-contract/books/documents/document-register';
import { roundToPaise } from '@zarvo/values/rounding';
import { keepEach, type Steps } from '@zarvo/values/steps';
import { compareCodeOrder, type PlaceComparison, placeComparisonInSteps } from '@zarvo/values/text-order';
import { bestMatchInSteps } from '~/kit/choose/best-match';
import { rowMatcher } from '~/kit/choose/fuzzy-search';
import { sameFields } from '~/kit/keyboard/unchanged';
import type { FilledColumns } from '~/kit/report/filled';
import { placesInOrder } from '~/kit/report/line-order';
import { linesAt } from '~/kit/report/report-view';
import { compareEmptyLast, parseSortSpec, type SortKey } from '~/runtime/search/sort-keys';
import { type InvoiceRegisterSearch, invoiceAmountColumns, invoiceSortKeys } from './route';

/**
 * The two kinds are told apart at run time by the presence of `changed_at`; see `changeOf`.
 */
export type RegisterRow = DocumentRegisterRow | ChangedDocumentRow;
export type AmountKey = (typeof invoiceAmountColumns)[number];

export interface RegisterSummary {
  rows: RegisterRow[];
  /** The place of the bill that Find means; -1 for none. */
  meant: number;
  /** The books that all rows name, also those that the choices leave out. */
  books: string[];
  categories: string[];
  /**
   * Sums of the rows listed after Find, not of the whole period.
   */
  totals: Record<AmountKey, number>;
  /** Columns that no bill fills are left out: they would say nothing. */
  filled: FilledColumns;
}

/**
 * A value is compared as one whole string, so order counts: 'SIN,PR' finds its option, 'PR,SIN'
 * does not.
 */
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
  // An unknown code stands for itself.
  return DOC_NAMES[type] ?? type;
}

export function invoiceRegisterTitle(types: string, changed = false): string {
  if (changed) return 'Changed Bills';
  const known = invoiceTypeOptions.find(({ value }) => value === types);
  // A combination without an option, say 'SIN,OPN', is titled with the names of its types joined
  // by commas. Empty types match the first option and become 'All Bills'.
  return known?.title ?? types.split(',').map(invoiceTypeName).join(', ');
}

/** The screen that the key for a new record opens from a list of these types: that of the first one. */
export function newEntryRouteOfType(types: string): PageTarget | null {
  const [type = ''] = types.split(',');
  const target = newInvoiceTarget(type);
  // The notes screen is told in its search which type to start; other targets are passed on as
  // they are.
  return target?.to === '/transactions/notes/new' ? { ...target, search: { type } } : target;
}

/**
 * The choices that decide the remembered result. The Find text is kept out, so typing doesn't
 * discard it.
 */
type FilterChoices = Pick<InvoiceRegisterSearch, 'book' | 'mode' | 'category' | 'sort'>;
type FilteredRegister = Pick<RegisterSummary, 'rows' | 'books' | 'categories'> & {
  /** Whether some bill fills a column, by its key. */
  fills: ReadonlyMap<string, boolean>;
};

/** What the last choices left of each answer, in its order: every letter in Find chooses from the same bills. */
const lastFiltered = new WeakMap<readonly RegisterRow[], { by: FilterChoices; filtered: FilteredRegister }>();

export function* buildInvoiceRegister(
  rows: readonly RegisterRow[],
  { q, ...by }: FilterChoices & Pick<InvoiceRegisterSearch, 'q'>,
): Steps<RegisterSummary> {
  // The cache goes by the identity of the `rows` array and holds one set of choices for it. A new
  // answer is a new array and starts afresh; the old entry can be collected with its array.
  // Changing an array in place would leave a stale result here.
  const last = lastFiltered.get(rows);
  const filtered = last && sameFields(last.by, by) ? last.filtered : yield* filterRegister(rows, by);
  lastFiltered.set(rows, { by, filtered });
  const { rows: listed, fills, ...ofAll } = filtered;
  const kept = yield* matcher(q).inSteps(listed);
  // Filled columns are worked out twice: `fills` covers the bills before Find, `found` those after
  // it. A column can thus be listed yet not found, when the bills that fill it don't match the
  // text.
  const found = yield* filledColumns(kept);
  return {
    ...ofAll,
    rows: kept,
    meant: yield* bestMatchInSteps(kept, q, billNames),
    totals: yield* sumAmounts(kept),
    filled: Object.fromEntries(
      Array.from(fills, ([key, isFilled]) => [key, { listed: isFilled, found: found.get(key) === true }]),
    ),
  };
}

/**
 * An empty choice lets all rows through. Books and categories are gathered from the unfiltered
 * `rows`, so picking one book doesn't remove the others from the choices.
 */
function* filterRegister(
  rows: readonly RegisterRow[],
  { book, mode, category, sort }: FilterChoices,
): Steps<FilteredRegister> {
  const kept = yield* keepEach(
    rows,
    row =>
      (!book || row.book === book) &&
      (!mode || row.mode === mode) &&
      (!category || row.categories.includes(category)),
  );
  return {
    rows: yield* sortRows(kept, parseSortSpec(sort, invoiceSortKeys)),
    books: [...new Set(rows.map(row => row.book).filter(Boolean))].sort(),
    categories: [...new Set(rows.flatMap(row => row.categories))].sort(),
    fills: yield* filledColumns(kept),
  };
}

function* sortRows(rows: readonly RegisterRow[], sort: readonly SortKey[]): Steps<RegisterRow[]> {
  // The tie-breakers follow the first sort key. With '-date,-number' the direction is -1, so bills
  // that tie on both come with the higher series number first. With no sort key it is 1.
  const direction = sort[0]?.desc ? -1 : 1;
  const numbers = Float64Array.from(rows, row => row.series_number);
  const comparisons: PlaceComparison[] = [];
  for (const key of sort) comparisons.push(yield* keyComparison(rows, key));
  // Comparisons take places in `rows`, not the rows themselves, and run in order until one
  // decides. The id comes last so that bills equal in all else still have a fixed order.
  const places = yield* placesInOrder(rows.length, [
    ...comparisons,
    (a, b) => direction * ((numbers[a] ?? 0) - (numbers[b] ?? 0)),
    (a, b) => direction * compareCodeOrder(rows[a]?.id ?? '', rows[b]?.id ?? ''),
  ]);
  return linesAt(rows, places);
}

/**
 * Reads the needed values into an array once, before sorting, so that a comparison is just two
 * lookups by place.
 */
function* keyComparison(rows: readonly RegisterRow[], { key, desc }: SortKey): Steps<PlaceComparison> {
  const direction = desc ? -1 : 1;
  if (key === 'net') {
    const amounts = Float64Array.from(rows, row => row.net);
    return (a, b) => direction * ((amounts[a] ?? 0) - (amounts[b] ?? 0));
  }
  if (key === 'date') {
    const dates = rows.map(row => row.date);
    // Compares by character code, which is the order of time as long as dates are written year
    // first.
    return (a, b) => direction * compareCodeOrder(dates[a] ?? '', dates[b] ?? '');
  }
  if (key === 'number') {
    const compare = yield* placeComparisonInSteps(rows.map(row => row.number));
    return (a, b) => direction * compare(a, b);
  }
  // Any key not handled above ends here, and anything but 'party' is read as place. A new sort key
  // needs a branch of its own.
  const texts = rows.map(row => (key === 'party' ? row.party : row.place));
  const compare = yield* placeComparisonInSteps(texts);
  // `desc` is handed over instead of multiplying the result, since reversing everything would
  // bring the empty texts to the top.
  return (a, b) => compareEmptyLast(texts[a] ?? '', texts[b] ?? '', () => compare(a, b), desc);
}

/** The names by which Find means a bill. */
export function billNames({ number, book_reference, party }: RegisterRow): string[] {
  // Empty names are dropped, so a bill without a reference has just its number and party.
  return [number, book_reference, party].filter(Boolean);
}

/**
 * Wider than `billNames`: a phone or GSTIN lists a bill here but isn't one of the names that pick
 * out the bill meant.
 */
const matcher = rowMatcher((row: RegisterRow) => [
  row.number,
  row.book_reference,
  row.date,
  row.party,
  row.place,
  row.gstin,
  row.phone,
  row.book,
]);

function* sumAmounts(rows: readonly RegisterRow[]): Steps<Record<AmountKey, number>> {
  const totals = { taxable: 0, cgst: 0, sgst: 0, igst: 0, other_additions: 0, other_deductions: 0, net: 0 };
  for (const key of invoiceAmountColumns) {
    // Rounded once, after adding up, because binary fractions drift: 0.1 + 0.2 gives
    // 0.30000000000000004, which rounds to 0.3.
    totals[key] = roundToPaise(rows.reduce((total, row) => total + row[key], 0));
    yield;
  }
  return totals;
}

function* filledColumns(rows: readonly RegisterRow[]): Steps<ReadonlyMap<string, boolean>> {
  // One test per column key. For the type, each row is compared with the first: sales, sales,
  // return is filled by the third row, while a list of sales alone is not.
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
  };
  const filled = new Map<string, boolean>();
  for (const [key, test] of Object.entries(isFilled)) {
    // The net amount counts as filled even when the list is empty or all its amounts are zero; the
    // other columns need a row that passes the test.
    filled.set(key, key === 'net' || rows.some(test));
    yield;
  }
  return filled;
}

export const invoiceChangeNames = { M: 'Modified', D: 'Deleted', C: 'Cancelled' };

/** The change that a row of the changed bills records; nothing for a bill as it stands. */
export function changeOf(row: RegisterRow): { day: string; name: string; deleted: boolean } | null {
  if (!('changed_at' in row)) return null;
  const { changed_at, status } = row;
  // `day` carries the time as well. A status without a name is shown as its code, and a cancelled
  // bill doesn't count as deleted.
  return { day: changed_at, name: invoiceChangeNames[status] ?? status, deleted: status === 'D' };
}
