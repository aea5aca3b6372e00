/*
 * Turns the stock rows of a period into the lines, groups and totals of a statement. Rows are
 * first filtered by the choices, then converted to the chosen unit, then narrowed by the search
 * text and by the sign of their closing stock. What remains goes to `buildVariantView`, with a
 * grouping made here that supplies names and order. Families whose figures are all zero are taken
 * out last, once their sums are known. Nothing is kept between calls, and the incoming rows are
 * not changed.
 */
import type { StockRow } from '@zarvo/native-contract/books/reports/stock/stock-row';
import { compareText } from '@zarvo/values/text-order';
import { filledBy } from '~/kit/report/filled';
import type { ColumnTable } from '~/kit/report/list-columns';
import {
  isGroupRow,
  type ReportGroup,
  type ReportLine,
  type ReportModelResult,
  reportLineMatcher,
  undefinedGroupLabel,
} from '~/kit/report/report-view';
import { buildVariantView, type VariantGrouping } from '~/kit/report/variant-view';
import { parseSortSpec } from '~/runtime/search/sort-keys';
import { itemsWithoutSize } from './missing-size';
import { stockFigureKeys } from './stock-choices';
import { stockFiguresOf, stockUnitFactor } from './stock-figures';
import {
  type StockGrouping,
  type StockStatementSearch,
  stockStatementSortKeys,
} from './stock-statement-search';

/** The particulars of an item that its row lacks. */
export interface StockItemInfo {
  /**
   * An id, compared as it is with the chosen category.
   */
  category: string;
  tax_group: string;
}

export interface StockStatementView extends ReportModelResult {
  /** How many items below zero the other choices let through, also when they are left out of the list. */
  negatives: number;
  /** The names of items without a size, also of those whose groups are left out for it. */
  missingSize: readonly string[];
}

/**
 * Choices that bear only on columns, such as `returns`, are not among these; they arrive through
 * the table.
 */
type StatementChoices = Pick<
  StockStatementSearch,
  'category' | 'gst' | 'mfr' | 'tech' | 'group' | 'summary' | 'unit' | 'zero' | 'negative' | 'sort' | 'q'
>;

export function buildStockStatementView(
  rows: readonly StockRow[],
  items: ReadonlyMap<string, StockItemInfo>,
  search: StatementChoices,
  table: ColumnTable<ReportLine>,
): StockStatementView {
  const { unit, negative, group, summary, sort } = search;
  let negatives = 0;
  const chosen = rows.filter(row => isChosen(row, items.get(row.item_id), search));
  // Conversion comes before any adding, since packings of different sizes have no common sum in
  // units. `all` keeps the order and length of `chosen`, and the loop below pairs the two by
  // place.
  const all = chosen.map(row => stockLine(row, stockUnitFactor(unit, row.packing_factor)));
  // Holds the line objects themselves, so the loop can ask for a line by identity.
  const found = new Set(all.filter(reportLineMatcher(search.q)));
  const lines: ReportLine[] = [];
  for (const [place, row] of chosen.entries()) {
    const line = all[place];
    if (!line || !found.has(line)) continue;
    // Taken from the row, not from the converted figure: an item without a size converts to 0 and
    // would lose its sign.
    const isBelowZero = row.closing_stock < 0;
    // Must come before the next check, or "hide" would always report none. With Neem at -3 and
    // "hide", the count is 1 and the line is left out.
    negatives += Number(isBelowZero);
    // With "only" this skips lines that are not below zero, with "hide" those that are.
    if (negative !== 'show' && isBelowZero !== (negative === 'only')) continue;
    lines.push(line);
  }
  const view = buildVariantView(lines, {
    sort,
    sortKeys: stockStatementSortKeys,
    table,
    group: group ? stockGrouping(group, sort) : undefined,
    summary,
  });
  // `lines` itself stays whole, so the names without a size include those whose family is dropped
  // here.
  return {
    ...(group === 'family' && !search.zero ? withoutEmptyGroups(view) : view),
    negatives,
    missingSize: itemsWithoutSize(lines),
    filled: {
      damage: filledBy(all, lines, ({ figures }) => figures.damage !== 0),
      page: filledBy(all, lines, ({ text }) => text.page !== ''),
    },
  };
}

/**
 * An empty choice lets everything through. An item that is unknown to the map fails as soon as a
 * category or tax group is chosen.
 */
function isChosen(row: StockRow, info: StockItemInfo | undefined, search: StatementChoices): boolean {
  const { category, gst, mfr, tech, zero } = search;
  return (
    (!category || info?.category === category) &&
    (!gst || info?.tax_group === gst) &&
    (!mfr.length || mfr.includes(row.company_name.trim())) &&
    (!tech.length || tech.includes(row.technical_name.trim())) &&
    (zero || hasStock(row))
  );
}

const STOCK_FIELDS = [
  'opening_stock',
  'purchases',
  'sales_returns',
  'sales',
  'purchase_returns',
  'leakage',
  'closing_stock',
] as const;

/**
 * Looks at each movement, not just the balance: 9 bought and 9 sold close at 0 but still count.
 */
export function hasStock(row: StockRow): boolean {
  return STOCK_FIELDS.some(field => row[field] !== 0);
}

/** The technical name by which an item is chosen and grouped; items without one have a name in common. */
export function technicalNameOf(row: Pick<StockRow, 'technical_name'>): string {
  return row.technical_name.trim() || undefinedGroupLabel;
}

/** The line of an item, as all statements of stock have it; the factor turns its units into the chosen one. */
function stockLine(row: StockRow, factor: number): ReportLine {
  // The keys `manufacturer`, `technical` and `family` must match the values of `StockGrouping`,
  // which looks the group up by them. Trimming keeps "Agro " and "Agro" in one group.
  return {
    kind: 'line',
    id: row.item_id,
    item: row.item_id,
    name: row.item_name,
    text: {
      manufacturer: row.company_name.trim(),
      technical: row.technical_name.trim(),
      family: row.product_name.trim(),
      packing: row.packing_label.trim(),
      page: row.register_page.trim(),
    },
    figures: {
      ...stockFiguresOf(row, factor),
      belowZero: Number(row.closing_stock < 0),
      missingSize: Number(!factor),
    },
  };
}

const UNNAMED_GROUPS: Readonly<Record<Exclude<StockGrouping, ''>, string>> = {
  manufacturer: '(No manufacturer)',
  technical: undefinedGroupLabel,
  family: '* Undefined Group',
};

/**
 * The groups of the statement. They follow the sort as their lines do, but for the one without a name, which stays
 * last.
 */
function stockGrouping(by: Exclude<StockGrouping, ''>, sort: string): VariantGrouping {
  // A group has no register page, so that key is passed over. Of the rest, figures compare by sum,
  // and item or manufacturer by the group's label.
  const keys = parseSortSpec(sort, stockStatementSortKeys).filter(({ key }) => key !== 'page');
  const isFigure = (key: string) => stockFigureKeys.some(figure => figure === key);
  const byKey = (a: ReportGroup, b: ReportGroup, key: string) =>
    isFigure(key) ? (a.figures[key] ?? 0) - (b.figures[key] ?? 0) : compareText(a.label, b.label);
  return {
    of: line => line.text[by] ?? '',
    // Only the label is replaced; the value stays empty, which is how `compare` recognises the
    // group.
    label: value => value || UNNAMED_GROUPS[by],
    sort: [],
    compare: (a, b) => {
      // Comes ahead of the sort keys, so that a descending sort cannot turn it round and bring the
      // unnamed group to the top.
      const named = Number(!a.value) - Number(!b.value);
      if (named) return named;
      for (const { key, desc } of keys) {
        const difference = byKey(a, b, key);
        if (difference) return desc ? -difference : difference;
      }
      return compareText(a.label, b.label);
    },
  };
}

/**
 * Works for families only, as lines are matched by `text.family`. The totals can stay, because
 * each group taken out adds zero to every stock figure.
 */
function withoutEmptyGroups(view: ReportModelResult): ReportModelResult {
  const empty = new Set(
    view.rows.flatMap(row =>
      isGroupRow(row) && stockFigureKeys.every(key => !row.figures[key]) ? [row.value] : [],
    ),
  );
  if (!empty.size) return view;
  const isKept = (line: ReportLine) => !empty.has(line.text.family ?? '');
  const rows = view.rows.filter(row => (isGroupRow(row) ? !empty.has(row.value) : isKept(row)));
  return { ...view, rows, lines: view.lines.filter(isKept) };
}
