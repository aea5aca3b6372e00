/*
 * Turns the rows of the answer into the view that the party and product reports show. Rows are
 * first filtered by party type, billing and product, then made into detail or summary lines, then
 * searched, and at last grouped and sorted by `buildVariantView`. Filters on rows must come before
 * the summing, so that a sum holds only what was chosen; the find text works on the finished
 * lines.
 */
import type { PartyProductRow } from '@zarvo/native-contract/books/reports/analytics/party-product-analysis';
import { DEALER_TYPES, isTypeAmong } from '@zarvo/values/party-types';
import { compareCodeOrder, compareText } from '@zarvo/values/text-order';
import { filledBy } from '~/kit/report/filled';
import type { ColumnTable } from '~/kit/report/list-columns';
import { type ReportModelResult, reportLineMatcher } from '~/kit/report/report-view';
import { buildVariantView, type VariantGrouping } from '~/kit/report/variant-view';
import {
  type PartyProductKind,
  type PartyProductWho,
  partyProductKinds,
  partyProductSortKeys,
} from './choices';
import {
  isCash,
  isReturned,
  type PartyProductLine,
  partyDetailLine,
  partyOf,
  partySummaryLines,
  productDetailLine,
  productSummaryLines,
} from './lines';
import type { PartyProductSearch } from './route';

/**
 * `bills` counts the different bills among the lines found, and `unpriced` the entries without a
 * price.
 */
export interface PartyProductViewResult extends ReportModelResult<PartyProductLine> {
  bills: number;
  unpriced: number;
}

export type PartyProductChoices = Pick<
  PartyProductSearch,
  'party' | 'items' | 'view' | 'returns' | 'billed' | 'who' | 'order' | 'q' | 'sort'
>;

export function buildPartyProductView(
  kind: PartyProductKind,
  rows: readonly PartyProductRow[],
  choices: PartyProductChoices,
  table: ColumnTable<PartyProductLine>,
): PartyProductViewResult {
  const { items, billed, who, q, sort } = choices;
  const chosen = new Set(items);
  // No chosen product means all of them, so an empty set lets every row pass.
  const kept = rows.filter(
    row =>
      matchesWho(row, who) &&
      (!billed || row.invoice_id !== '') &&
      (!chosen.size || chosen.has(row.product_id)),
  );
  const lines = linesOf(kind, kept, choices);
  // With one buyer meant, his key decides instead of the find text, which would also bring in
  // others of the same name.
  const found = lines.filter(
    isOneBuyer(choices) ? line => line.partyKey === choices.party : reportLineMatcher(q),
  );
  const view = buildVariantView(found, {
    sort,
    sortKeys: partyProductSortKeys,
    table,
    group: groupingOf(kind, choices),
    fallback: fallbackOf(kind, choices),
  });
  const filledText = (key: string) => filledBy(lines, found, ({ text }) => Boolean(text[key]));
  // Summary lines have an empty `billId`, so `bills` is 0 for them. `unpriced` adds up the lines'
  // own counts: lines with 1, 0 and 3 give 4.
  return {
    ...view,
    filled: { type: filledText('type'), phone: filledText('phone'), batch: filledText('batch') },
    bills: new Set(found.map(line => line.billId).filter(Boolean)).size,
    unpriced: found.reduce((sum, line) => sum + line.unpriced, 0),
  };
}

function linesOf(
  kind: PartyProductKind,
  rows: readonly PartyProductRow[],
  { view, returns }: PartyProductChoices,
): PartyProductLine[] {
  const { side, trade } = partyProductKinds[kind];
  const isSale = trade === 'sales';
  if (side === 'party') {
    // `returns` matters in detail only. The summaries have columns for what went back and need
    // those rows.
    return view === 'detail'
      ? rows.filter(row => returns || !isReturned(row)).map(partyDetailLine)
      : partySummaryLines(rows, { byGroup: view === 'group', isSale });
  }
  // On the product's side returns are left out in both views, whatever `returns` says.
  const bills = rows.filter(row => !isReturned(row));
  return view === 'detail' ? bills.map(productDetailLine) : productSummaryLines(bills, isSale);
}

/**
 * Whether the report is about one buyer without an account. Find names him, and others of that name as well: he alone
 * is meant as long as nothing else is typed there.
 */
function isOneBuyer({ party, q }: PartyProductChoices): boolean {
  // An empty find text is ruled out first, as it would become the key of Cash Sales. The key made
  // here has no area, while the one in `party` was made with the buyer's, hence the test on its
  // beginning.
  return q !== '' && party.startsWith(partyOf({ party_id: '', party_name: q, area: '' }));
}

/** Whether a party is of the chosen kind. Whoever pays at once counts as a farmer, with an account or without. */
function matchesWho(row: PartyProductRow, who: PartyProductWho): boolean {
  if (who === 'both') return true;
  // A party without a type counts as a farmer.
  const type = isCash(row) ? 'Farmer' : row.party_type.trim() || 'Farmer';
  // Both choices work by leaving out: customers are all but farmers, farmers all but dealers. A
  // type that is in neither list therefore shows under both.
  return !isTypeAmong(who === 'customer' ? ['Farmer'] : DEALER_TYPES, type);
}

/** The products that the Products filter offers, whatever is chosen. */
export function productOptions(rows: readonly PartyProductRow[]): { value: string; label: string }[] {
  // The map keeps one entry for each id; where the name differs between rows, the last one stays.
  return [...new Map(rows.map(row => [row.product_id, row.product_name]))]
    .map(([value, label]) => ({ value, label }))
    .sort((a, b) => compareText(a.label, b.label));
}

/** The order that applies: a summary by party can't have that of a day's bills. */
export function orderInForce(view: PartyProductSearch['view'], order: PartyProductSearch['order']) {
  return view === 'summary' && order === 'date' ? 'area' : order;
}

type Shape = Pick<PartyProductSearch, 'view' | 'order'>;

/**
 * Gives the headings under which lines stand, or undefined for a plain list. A party's report has
 * them only in detail by product. A product's report has them by area in both views, and by party
 * in detail.
 */
function groupingOf(
  kind: PartyProductKind,
  { view, order }: Shape,
): VariantGrouping<PartyProductLine> | undefined {
  if (partyProductKinds[kind].side === 'party') {
    if (view !== 'detail' || order !== 'product') return undefined;
    return { of: line => line.item, label: (_, first) => first.name, sort: [] };
  }
  if (orderInForce(view, order) === 'area') {
    return {
      // Upper case brings differently typed spellings of a place under one heading, which then
      // reads as its first line has it.
      of: line => (line.text.area ?? '').toUpperCase(),
      label: (_, first) => first.text.area || '* City',
      sort: [],
    };
  }
  if (view !== 'detail' || order !== 'party') return undefined;
  return { of: line => line.partyKey, label: (_, first) => first.name, sort: [] };
}

type Comparison = (a: PartyProductLine, b: PartyProductLine) => number;

const byName: Comparison = (a, b) => compareText(a.name, b.name);
/**
 * Bills of one day go by number, not by text, so 9 comes before 10.
 */
const byBill: Comparison = (a, b) =>
  compareCodeOrder(a.text.date ?? '', b.text.date ?? '') || a.billNumber - b.billNumber;
const returnsLast: Comparison = (a, b) => Number(a.isReturn) - Number(b.isReturn);

/**
 * The order used when no sort is chosen. Each `||` asks the next comparison only on a tie: by
 * default a party's lines go by product, then sales before returns, then by bill.
 */
function fallbackOf(kind: PartyProductKind, { view, order }: Shape): Comparison {
  if (view !== 'detail') return byName;
  if (partyProductKinds[kind].side === 'product') {
    return order === 'date' ? byBill : (a, b) => byName(a, b) || byBill(a, b);
  }
  return order === 'invoice'
    ? (a, b) => byBill(a, b) || byName(a, b)
    : (a, b) => byName(a, b) || returnsLast(a, b) || byBill(a, b);
}
