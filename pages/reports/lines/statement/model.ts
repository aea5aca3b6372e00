import type {
  BillLine,
  BillLineKind,
  ReturnedSale,
} from '@zarvo/native-contract/books/reports/lines/bill-lines';
import { roundSixDecimals } from '@zarvo/values/rounding';
import { compareText } from '@zarvo/values/text-order';
import { rowMatcher } from '~/kit/choose/fuzzy-search';
import type { Figures } from '~/kit/figures/sum-figures';
import {
  buildVariantView,
  compareCodeOrder,
  isGroupRow,
  type ReportGroup,
  type ReportLine,
  type ReportModelResult,
  type VariantGrouping,
} from '~/kit/report/report-view';
import type { StockUnit } from '~/reports/stock/stock-choices';
import { stockUnitFactor } from '~/reports/stock/stock-figures';
import { parseSortSpec, type SortKey } from '~/runtime/search/sort-keys';
import type { BillLineGrouping } from './kinds';
import { type BillLineStatementSearch, billLineFigureKeys, billLineSortKeys } from './search';

export const billLineKindFigure = {
  purchases: 'purchases',
  'sales-returns': 'salesReturns',
  sales: 'sales',
  'purchase-returns': 'purchaseReturns',
} as const satisfies Record<BillLineKind, string>;

/** What the masters know of an item. */
export interface BillLineItem {
  name: string;
  category: string;
  company_name: string;
  quantity_conversion_factor: number;
}

/** The figures `rate` and `price` are NaN where nobody knows them. */
export interface BillStatementLine extends ReportLine {
  lineKind: BillLineKind;
  billId: string;
  partyKey: string;
  category: string;
  /** Goods without a bill. */
  receipt: boolean;
  amountKnown: boolean;
  valueKnown: boolean;
  /** Nobody says how many litres or kilograms the item holds, and these are asked for. */
  missesSize: boolean;
  sale: ReturnedSale | null;
}

export interface BillStatementView extends ReportModelResult<BillStatementLine> {
  groups: number;
  /** Lines whose amount nobody knows. */
  unknown: number;
  missingSize: number;
  hasRefs: boolean;
  hasBatches: boolean;
  hasPlaces: boolean;
  hasPrices: boolean;
}

type KindLine = BillLine & { kind: BillLineKind };

/** The lines of several kinds of bill by date; within a day the kinds stand as they are given. */
export function mergeBillLineKinds(
  answers: readonly (readonly [kind: BillLineKind, lines: readonly BillLine[]])[],
): KindLine[] {
  return answers
    .flatMap(([kind, lines]) => lines.map(line => ({ ...line, id: `${kind}:${line.id}`, kind })))
    .sort((a, b) => compareCodeOrder(a.date, b.date));
}

/** Parties without an account are told apart by their names. */
export function billLinePartyKey({ party_id, party }: Pick<BillLine, 'party_id' | 'party'>): string {
  return party_id || `name:${party.trim().toUpperCase()}`;
}

/** Made once for an answer: whatever is then chosen, found or sorted only picks among these lines. */
export function billStatementLines(
  rows: readonly (BillLine & { kind?: BillLineKind })[],
  usualKind: BillLineKind,
  items: ReadonlyMap<string, BillLineItem>,
  unit: StockUnit,
): BillStatementLine[] {
  return rows.map(row => {
    const item = items.get(row.item_id);
    const size = item?.quantity_conversion_factor ?? 0;
    const factor = stockUnitFactor(unit, size);
    const perUnit = (price: number | null) =>
      price === null || !factor ? Number.NaN : roundSixDecimals(price / factor);
    const qty = roundSixDecimals(row.qty * factor);
    const lineKind = row.kind ?? usualKind;
    return {
      kind: 'line',
      id: row.id,
      item: row.item_id,
      name: item?.name ?? row.item_id,
      text: {
        date: row.date,
        bill: row.bill,
        ref: row.ref,
        party: row.party,
        place: row.place.trim(),
        manufacturer: item?.company_name.trim() ?? '',
        batch: row.batch,
      },
      figures: {
        qty,
        amount: row.amount ?? 0,
        value: row.value ?? 0,
        amountQty: row.amount === null ? 0 : qty,
        valueQty: row.value === null ? 0 : qty,
        rate: perUnit(row.rate),
        price: perUnit(row.price),
        [billLineKindFigure[lineKind]]: qty,
      },
      lineKind,
      billId: row.bill_id,
      partyKey: billLinePartyKey(row),
      category: item?.category ?? '',
      receipt: row.receipt,
      amountKnown: row.amount !== null,
      valueKnown: row.value !== null,
      missesSize: unit !== 'units' && !size,
      sale: row.sale,
    };
  });
}

const matcher = rowMatcher(({ name, text }: BillStatementLine) => {
  const { party = '', bill = '', ref = '', batch = '', place = '', manufacturer = '' } = text;
  return [name, party, bill, ref, batch, place, manufacturer];
});

export type StatementChoices = Pick<
  BillLineStatementSearch,
  'category' | 'item' | 'party' | 'place' | 'mfr' | 'group' | 'summary' | 'sort' | 'q'
>;

const SUM_KEYS = [...billLineFigureKeys, 'amountQty', 'valueQty'];

/** The lines come by date, and stay so where the sort doesn't tell them apart. */
export function buildBillLineStatement(
  lines: readonly BillStatementLine[],
  search: StatementChoices,
): BillStatementView {
  const { group, summary, sort } = search;
  const kept = lines.filter(choiceOf(search));
  const view = buildVariantView(kept, {
    sort: sort === 'date' ? '' : sort,
    sortKeys: billLineSortKeys,
    figureKeys: [...billLineFigureKeys, 'rate', 'price'],
    sumKeys: SUM_KEYS,
    group: group ? billLineGrouping(group, parseSortSpec(sort, billLineSortKeys)) : undefined,
    summary,
  });
  const count = (test: (line: BillStatementLine) => boolean) =>
    kept.reduce((sum, line) => sum + Number(test(line)), 0);
  return {
    ...view,
    groups: view.rows.filter(isGroupRow).length,
    unknown: count(line => !line.amountKnown),
    missingSize: count(line => line.missesSize),
    hasRefs: kept.some(line => line.text.ref !== ''),
    hasBatches: kept.some(line => line.text.batch !== ''),
    hasPlaces: kept.some(line => line.text.place !== ''),
    hasPrices: kept.some(line => Boolean(line.figures.price)),
  };
}

function choiceOf(search: StatementChoices): (line: BillStatementLine) => boolean {
  const { category, q } = search;
  const items = new Set(search.item);
  const parties = new Set(search.party);
  const places = new Set(search.place.map(place => place.toUpperCase()));
  const manufacturers = new Set(search.mfr);
  const isFound = q ? matcher(q) : () => true;
  return line =>
    (!category || line.category === category) &&
    (!items.size || items.has(line.item)) &&
    (!parties.size || parties.has(line.partyKey)) &&
    (!places.size || places.has((line.text.place ?? '').toUpperCase())) &&
    (!manufacturers.size || manufacturers.has(line.text.manufacturer ?? '')) &&
    isFound(line);
}

/** Over the lines whose amount or value is known; NaN when there are none. */
export function billLineAverageRate(sums: Readonly<Figures>, which: 'rate' | 'price'): number {
  const [amount = 0, quantity = 0] =
    which === 'rate' ? [sums.amount, sums.amountQty] : [sums.value, sums.valueQty];
  return quantity ? roundSixDecimals(amount / quantity) : Number.NaN;
}

function billLineGrouping(
  by: Exclude<BillLineGrouping, ''>,
  sort: readonly SortKey[],
): VariantGrouping<BillStatementLine> {
  const keyOf = {
    item: (line: BillStatementLine) => line.item,
    party: (line: BillStatementLine) => line.partyKey,
    manufacturer: (line: BillStatementLine) => line.text.manufacturer ?? '',
  }[by];
  const labelOf = {
    item: (line: BillStatementLine) => line.name,
    party: (line: BillStatementLine) => line.text.party ?? '',
    manufacturer: (line: BillStatementLine) => line.text.manufacturer || '(No manufacturer)',
  }[by];
  const keys = sort.filter(({ key }) => GROUP_SORT_KEYS.includes(key));
  return { of: keyOf, label: (_, first) => labelOf(first), sort: [], compare: compareBillLineGroups(keys) };
}

const GROUP_SORT_KEYS: readonly string[] = [...billLineFigureKeys, 'rate', 'price'];

/** Groups follow the sort by figures alone; the one without a name, and those without an average, stand last. */
function compareBillLineGroups(sort: readonly SortKey[]): (a: ReportGroup, b: ReportGroup) => number {
  const figure = ({ figures }: ReportGroup, key: string) =>
    key === 'rate' || key === 'price' ? billLineAverageRate(figures, key) : (figures[key] ?? 0);
  return (a, b) => {
    const named = Number(!a.value) - Number(!b.value);
    if (named) return named;
    for (const { key, desc } of sort) {
      const [left, right] = [figure(a, key), figure(b, key)];
      const known = Number(Number.isNaN(left)) - Number(Number.isNaN(right));
      if (known) return known;
      const difference = left - right;
      if (difference) return desc ? -difference : difference;
    }
    return compareText(a.label, b.label);
  };
}
