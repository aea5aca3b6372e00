import type { BillLine, BillLineKind } from '@zarvo/native-contract/books/reports/lines/bill-lines';
import { onceEach } from '@zarvo/values/once-each';
import { partyKey } from '@zarvo/values/party-key';
import { roundSixDecimals } from '@zarvo/values/rounding';
import { keepEach, type Steps, visitEach } from '@zarvo/values/steps';
import { compareCodeOrder } from '@zarvo/values/text-order';
import { bestMatchInSteps } from '~/kit/choose/best-match';
import { rowMatcher } from '~/kit/choose/fuzzy-search';
import type { Figures } from '~/kit/figures/sum-figures';
import type { Filled } from '~/kit/report/filled';
import type { ColumnTable } from '~/kit/report/list-columns';
import {
  isGroupRow,
  type ReportGroup,
  type ReportLine,
  type ReportModelResult,
  type ReportRow,
} from '~/kit/report/report-view';
import { type VariantGrouping, variantViewInSteps } from '~/kit/report/variant-view';
import type { StockUnit } from '~/reports/stock/stock-choices';
import { stockUnitFactor } from '~/reports/stock/stock-figures';
import { parseSortSpec, type SortKey } from '~/runtime/search/sort-keys';
import { partyNames } from '../party-names';
import type { BillLineGrouping } from './kinds';
import { type BillLineStatementSearch, billLineFigureKeys, billLineSortKeys } from './search';

/** What the masters know of an item. */
export interface BillLineItem {
  name: string;
  category: string;
  company_name: string;
  quantity_conversion_factor: number;
}

/**
 * A line as the statement shows it. It works out its texts and figures when they are asked for: few of 100,000 lines
 * are ever in view, and all of them at once would fill the memory. The figures `rate` and `price` are NaN where nobody
 * knows them.
 */
export class BillStatementLine implements ReportLine {
  readonly kind = 'line';

  constructor(
    private readonly line: BillLine,
    readonly lineKind: BillLineKind,
    /** What the masters know of the item. */
    private readonly master: BillLineItem | undefined,
    private readonly unit: StockUnit,
  ) {}

  get id() {
    return this.line.id;
  }
  get item() {
    return this.line.item_id;
  }
  get name() {
    return this.master?.name ?? this.line.item_id;
  }
  get text() {
    const { date, bill, ref, batch } = this.line;
    const { party, place, manufacturer } = this;
    return { date, bill, ref, party, place, manufacturer, batch };
  }
  get party() {
    return this.line.party;
  }
  get place() {
    return this.line.place.trim();
  }
  get accountPlace() {
    return this.line.party_id && this.place;
  }
  get manufacturer() {
    return this.master?.company_name.trim() ?? '';
  }
  /** The quantity in the unit that was chosen. */
  get quantity() {
    return roundSixDecimals(this.line.qty * this.factor);
  }
  get amount() {
    return this.line.amount ?? 0;
  }
  get value() {
    return this.line.value ?? 0;
  }
  quantityOf(kind: BillLineKind): number {
    return kind === this.lineKind ? this.quantity : 0;
  }
  get figures(): Readonly<Figures> {
    const { rate, price } = this.line;
    const { factor } = this;
    const perUnit = (known: number | null) =>
      known === null || !factor ? Number.NaN : roundSixDecimals(known / factor);
    return {
      qty: this.quantity,
      amount: this.amount,
      value: this.value,
      rate: perUnit(rate),
      price: perUnit(price),
      purchases: this.quantityOf('purchases'),
      salesReturns: this.quantityOf('sales-returns'),
      sales: this.quantityOf('sales'),
      purchaseReturns: this.quantityOf('purchase-returns'),
    };
  }
  /** Notes what the line tells of. */
  addTold(has: Told): void {
    has.ref ||= this.line.ref !== '';
    has.batch ||= this.line.batch !== '';
    has.place ||= this.place !== '';
    has.price ||= Boolean(this.figures.price);
  }
  get billId() {
    return this.line.bill_id;
  }
  get partyKey() {
    return partyKey(this.line.party_id, this.line.party);
  }
  get category() {
    return this.master?.category ?? '';
  }
  get amountKnown() {
    return this.line.amount !== null;
  }
  get valueKnown() {
    return this.line.value !== null;
  }
  /** Whether litres or kilograms are asked for and nobody says how many of them the item holds. */
  get missesSize() {
    return this.unit !== 'units' && !this.size;
  }
  get sale() {
    return this.line.sale;
  }

  private get factor() {
    return stockUnitFactor(this.unit, this.size);
  }
  private get size() {
    return this.master?.quantity_conversion_factor ?? 0;
  }
}

export interface BillStatementView extends ReportModelResult<BillStatementLine> {
  groups: number;
  /** How many lines have an amount that nobody knows. */
  unknown: number;
  missingSize: number;
}

export interface KindLines {
  lines: readonly BillLine[];
  /** The kind of bill that the line in this place is on. */
  kindAt: (place: number) => BillLineKind;
}

/** The lines of several kinds of bill by date; within a day the kinds stand as they are given. */
export function mergeBillLineKinds(
  answers: readonly (readonly [kind: BillLineKind, lines: readonly BillLine[]])[],
): KindLines {
  const [only, ...others] = answers;
  if (only && !others.length) return { lines: only[1], kindAt: () => only[0] };
  const merged = answers
    .flatMap(([kind, lines]) => lines.map(line => ({ kind, line })))
    .sort((a, b) => compareCodeOrder(a.line.date, b.line.date));
  const kinds = merged.map(({ kind }) => kind);
  return { lines: merged.map(({ line }) => line), kindAt: place => kinds[place] ?? 'sales' };
}

/** The lines of an answer, made once for it: whatever is then chosen, found or sorted only picks among them. */
export function billStatementLines(
  { lines, kindAt }: KindLines,
  items: ReadonlyMap<string, BillLineItem>,
  unit: StockUnit,
): BillStatementLine[] {
  return lines.map(
    (line, place) => new BillStatementLine(line, kindAt(place), items.get(line.item_id), unit),
  );
}

/** The names of the parties by their keys. */
export const billLineParties = onceEach((lines: readonly BillStatementLine[]) => partyNames(lines));

const matcher = rowMatcher(({ name, text, sale }: BillStatementLine) => {
  const { party, bill, date, ref, batch, place, manufacturer } = text;
  return [name, party, bill, date, ref, batch, place, manufacturer, sale?.bill ?? ''];
});

/** Stands for a manufacturer that nobody has entered, in the address, too. */
export const NO_MANUFACTURER = '(No manufacturer)';

export type StatementChoices = Pick<
  BillLineStatementSearch,
  'category' | 'item' | 'party' | 'place' | 'mfr' | 'billed' | 'group' | 'summary' | 'sort' | 'q'
>;

/** The statement of these lines. They come by date, and stay so where the sort doesn't tell them apart. */
export function* buildBillLineStatement(
  lines: readonly BillStatementLine[],
  { table, ...search }: StatementChoices & { table: ColumnTable<BillStatementLine> },
): Steps<BillStatementView> {
  const { group, summary, sort } = search;
  const listed = yield* keepEach(lines, choiceOf(search));
  const kept = search.q ? yield* matcher(search.q).inSteps(listed) : listed;
  const nameOf = (line: BillStatementLine) => billLineParties(lines).get(line.partyKey) ?? line.party;
  const view = yield* variantViewInSteps(kept, {
    sort: sort === 'date' ? '' : sort,
    sortKeys: billLineSortKeys,
    table,
    group: group ? billLineGrouping(group, parseSortSpec(sort, billLineSortKeys), nameOf) : undefined,
    summary,
  });
  const { has: found, ...counts } = yield* told(kept);
  const { has: all } = search.q ? yield* told(listed) : { has: found };
  const filled = (key: keyof Told): Filled => ({ listed: all[key], found: found[key] });
  return {
    ...view,
    listed: lines,
    meant: yield* bestMatchInSteps(view.rows, search.q, namesOfRow),
    groups: view.rows.filter(isGroupRow).length,
    ...counts,
    filled: {
      ref: filled('ref'),
      batch: filled('batch'),
      place: filled('place'),
      price: filled('price'),
      value: filled('price'),
    },
  };
}

/** The names by which Find means a line. */
export function billLineNames({ name, text: { party, bill } }: BillStatementLine): string[] {
  return [name, party, bill];
}

function namesOfRow(row: ReportRow<BillStatementLine>): string[] {
  return isGroupRow(row) ? [row.label] : billLineNames(row);
}

type Told = Record<'ref' | 'batch' | 'place' | 'price', boolean>;

/** In one pass: there may be 100,000 lines. */
function* told(lines: readonly BillStatementLine[]) {
  const has: Told = { ref: false, batch: false, place: false, price: false };
  let [unknown, missingSize] = [0, 0];
  yield* visitEach(lines, line => {
    unknown += Number(!line.amountKnown);
    missingSize += Number(line.missesSize);
    line.addTold(has);
  });
  return { unknown, missingSize, has };
}

function choiceOf(search: StatementChoices): (line: BillStatementLine) => boolean {
  const { category, billed } = search;
  const items = new Set(search.item);
  const parties = new Set(search.party);
  const places = new Set(search.place.map(place => place.toUpperCase()));
  const manufacturers = new Set(search.mfr);
  return line =>
    (!category || line.category === category) &&
    (!billed || line.billId !== '') &&
    (!items.size || items.has(line.item)) &&
    (!parties.size || parties.has(line.partyKey)) &&
    (!places.size || places.has(line.text.place.toUpperCase())) &&
    (!manufacturers.size || manufacturers.has(line.manufacturer || NO_MANUFACTURER));
}

/** The average rate or price over the lines whose amount or value is known; NaN when there are none. */
export function billLineAverageRate(sums: Readonly<Figures>, which: 'rate' | 'price'): number {
  const [amount = 0, quantity = 0] =
    which === 'rate' ? [sums.amount, sums.amountQty] : [sums.value, sums.valueQty];
  return quantity ? roundSixDecimals(amount / quantity) : Number.NaN;
}

function billLineGrouping(
  by: Exclude<BillLineGrouping, ''>,
  sort: readonly SortKey[],
  partyOf: (line: BillStatementLine) => string,
): VariantGrouping<BillStatementLine> {
  const keyOf = {
    item: (line: BillStatementLine) => line.item,
    party: (line: BillStatementLine) => line.partyKey,
    manufacturer: (line: BillStatementLine) => line.manufacturer,
  }[by];
  const labelOf = {
    item: (line: BillStatementLine) => line.name,
    party: partyOf,
    manufacturer: (line: BillStatementLine) => line.manufacturer || NO_MANUFACTURER,
  }[by];
  const keys = sort.filter(({ key }) => GROUP_SORT_KEYS.includes(key));
  return {
    of: keyOf,
    label: (_, first) => labelOf(first),
    sort: [],
    compare: compareBillLineGroups(keys),
    thenByLabel: true,
  };
}

const GROUP_SORT_KEYS: readonly string[] = [...billLineFigureKeys, 'rate', 'price'];

/**
 * The order of the groups. They follow the sort by figures alone; the one without a name, and those without an average,
 * stand last.
 */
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
    return 0;
  };
}
