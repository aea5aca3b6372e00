/*
 * Builds the technical stock statement from cumulative stock rows. Rows are first filtered by
 * technical name and movement, then turned into lines, and the shared item-stock builder applies
 * the category, search text, sorting and grouping. The view picks one of two groupings: companies
 * within a technical name, or companies alone with their lines summed up. Groupings and the
 * fallback order read the text of the finished lines, so techLine has to fill in both names.
 */
import type { CumulativeStockRow } from '@zarvo/native-contract/books/reports/stock/cumulative-stock';
import { compareCodeOrder } from '@zarvo/values/text-order';
import type { ColumnTable } from '~/kit/report/list-columns';
import type { ReportLine, ReportModelResult } from '~/kit/report/report-view';
import type { VariantGrouping } from '~/kit/report/variant-view';
import { buildItemStock } from '../item-stock-view';
import { byNameAndId } from '../stock-fallback-order';
import { type StockItemInfo, technicalNameOf } from '../stock-statement-view';
import { type TechStockSearch, techStockSortKeys } from './route';

type TechChoices = Pick<TechStockSearch, 'category' | 'tech' | 'view' | 'zero' | 'sort' | 'q'>;

/**
 * A missing name counts as an empty string, so the comparisons and group keys below always have
 * text to work with.
 */
const companyOf = (line: ReportLine) => line.text.manufacturer ?? '';
const technicalOf = (line: ReportLine) => line.text.technical ?? '';
const unnamed = '(No manufacturer)';
const inCodeOrder: Pick<VariantGrouping, 'compare'> = {
  compare: (a, b) => compareCodeOrder(a.value, b.value),
};

/**
 * Typed by the views, so a view added to the route has to get a grouping here before the code
 * compiles.
 */
const GROUPINGS: Readonly<Record<TechStockSearch['view'], VariantGrouping>> = {
  /** Items stand under their company within a technical name, so that the companies of one follow each other. */
  item: {
    // The technical name leads the key, so sorting keys sorts by it first. The line break comes
    // before spaces and letters in code order, which keeps a shorter name ahead of a longer one
    // that begins with it: 'Neem', then 'Neem Oil', whatever the companies are.
    of: line => `${technicalOf(line)}\n${companyOf(line)}`,
    label: (_, first) => companyOf(first) || unnamed,
    note: (_, first) => technicalOf(first),
    ...inCodeOrder,
  },
  company: { of: companyOf, label: company => company || unnamed, ...inCodeOrder },
};

export function buildTechStockStatement(
  rows: readonly CumulativeStockRow[],
  items: ReadonlyMap<string, Pick<StockItemInfo, 'category'>>,
  { category, tech, view, zero, sort, q }: TechChoices,
  table: ColumnTable<ReportLine>,
): ReportModelResult {
  // An empty list of technical names lets every row through; otherwise the name must be in the
  // list. With zero set, movement isn't looked at.
  const isListed = (row: CumulativeStockRow) =>
    (!tech.length || tech.includes(technicalNameOf(row))) && (zero || hasMoved(row));
  return buildItemStock(
    rows.filter(isListed),
    items,
    { category, sort, q },
    {
      lineOf: techLine,
      sortKeys: techStockSortKeys,
      table,
      fallback: (a, b) =>
        compareCodeOrder(technicalOf(a), technicalOf(b)) ||
        compareCodeOrder(companyOf(a), companyOf(b)) ||
        byNameAndId(a, b),
      group: GROUPINGS[view],
      summary: view === 'company',
    },
  );
}

/** Whether the item has stock, or moved in the period. Sales before that don't make a line of it. */
function hasMoved({ opening_stock, inward, outward, closing_stock }: CumulativeStockRow): boolean {
  // Any of the four suffices, negative ones included. An item that opened at 0, took in 10 and
  // sent out 10 closes at 0 but is listed; one with four zeros isn't, even with cumulative sales
  // of 40.
  return [opening_stock, inward, outward, closing_stock].some(quantity => quantity !== 0);
}

/**
 * Purchase returns and damage have no column in the table; they are carried along for the notes
 * below the list.
 */
function techLine(row: CumulativeStockRow): ReportLine {
  return {
    kind: 'line',
    id: row.item_id,
    item: row.item_id,
    name: row.item_name,
    text: {
      manufacturer: row.company_name.trim(),
      technical: technicalNameOf(row),
    },
    figures: {
      opening: row.opening_stock,
      inward: row.inward,
      total: row.total,
      dealer: row.dealer_sales,
      cash: row.cash_sales,
      outward: row.outward,
      purchaseReturns: row.purchase_returns,
      damage: row.leakage,
      closing: row.closing_stock,
      cumulative: row.cumulative_sales,
      belowZero: Number(row.closing_stock < 0),
    },
  };
}
