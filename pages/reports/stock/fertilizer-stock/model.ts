/*
 * Turns the answered stock rows into the lines, groups and totals of the statement.
 * buildFertilizerStock filters the rows, has buildItemStock do the category, find and sort work on
 * lines made by fertilizerLine, and in the technical view rounds the outcome with
 * addingUpAsPrinted. The view decides the unit: units per item, or tonnes summed for each
 * technical name.
 */
import type { FertilizerStockRow } from '@zarvo/native-contract/books/reports/stock/inspected-stock';
import { roundSixDecimals, roundToKilograms } from '@zarvo/values/rounding';
import { compareCodeOrder } from '@zarvo/values/text-order';
import { withChanges } from '@zarvo/values/with-changes';
import { type Figures, sumFigures } from '~/kit/figures/sum-figures';
import type { ColumnTable } from '~/kit/report/list-columns';
import { isGroupRow, type ReportLine, type ReportModelResult } from '~/kit/report/report-view';
import type { VariantGrouping } from '~/kit/report/variant-view';
import { buildItemStock } from '../item-stock-view';
import { byNameAndId } from '../stock-fallback-order';
import { technicalNameOf } from '../stock-statement-view';
import { type FertilizerStockSearch, fertilizerStockSortKeys } from './route';

type FertilizerChoices = Pick<FertilizerStockSearch, 'category' | 'tech' | 'view' | 'zero' | 'q' | 'sort'>;

/**
 * Label and key are both the technical name, so two items with the same name fall into one group
 * whatever their manufacturer.
 */
const BY_TECHNICAL_NAME: VariantGrouping = {
  of: line => line.text.technical ?? '',
  label: name => name,
  compare: (a, b) => compareCodeOrder(a.label, b.label),
};

export function buildFertilizerStock(
  rows: readonly FertilizerStockRow[],
  items: ReadonlyMap<string, { category: string }>,
  { category, tech, view, zero, q, sort }: FertilizerChoices,
  table: ColumnTable<ReportLine>,
): ReportModelResult {
  const isSummary = view === 'technical';
  // No chosen names means all of them. Names are compared through technicalNameOf, so items
  // without one can be picked by its label for them. An item whose stock only lies there has no
  // receipts or issues, but its closing stock keeps it listed.
  const isListed = (row: FertilizerStockRow) =>
    (!tech.length || tech.includes(technicalNameOf(row))) &&
    (zero || row.total_receipts !== 0 || row.total_issues !== 0 || row.closing_stock !== 0);
  // In the summary the factor is the pack size in tonnes: a packing_factor of 50 gives 0.05, and
  // 20 packs become 1 tonne. The fallback order ends in name and id, so that lines with equal
  // texts still have a fixed place.
  const result = buildItemStock(
    rows.filter(isListed),
    items,
    { category, sort, q },
    {
      lineOf: row => fertilizerLine(row, isSummary ? row.packing_factor / 1000 : 1),
      sortKeys: fertilizerStockSortKeys,
      table,
      summary: isSummary,
      group: isSummary ? BY_TECHNICAL_NAME : undefined,
      fallback: (a, b) =>
        compareCodeOrder(a.text.technical ?? '', b.text.technical ?? '') ||
        compareCodeOrder(a.text.manufacturer ?? '', b.text.manufacturer ?? '') ||
        byNameAndId(a, b),
    },
  );
  return isSummary ? addingUpAsPrinted(result) : result;
}

/**
 * Rounds each group to three decimals first and then adds up the rounded groups, so that the
 * printed column sums to its printed total. Two groups of 0.0005 tonnes print as 0.001 each and
 * total 0.002, where the exact sum would print 0.001.
 */
function addingUpAsPrinted(result: ReportModelResult): ReportModelResult {
  const rounded = (figures: Readonly<Figures>) =>
    Object.fromEntries(Object.entries(figures).map(([key, tonnes]) => [key, roundToKilograms(tonnes)]));
  const rows = result.rows.map(row =>
    isGroupRow(row) ? withChanges(row, { figures: rounded(row.figures) }) : row,
  );
  // The sum is rounded once more, because adding decimals in binary can leave a tiny remainder.
  return { ...result, rows, totals: rounded(sumFigures(rows, Object.keys(result.totals))) };
}

/**
 * A factor of zero, from an item without a pack size, makes its tonnes zero and sets missingSize
 * to 1. The item view passes 1, so missingSize stays 0 there.
 */
function fertilizerLine(row: FertilizerStockRow, factor: number): ReportLine {
  const figures = {
    yearOpening: row.standing_opening,
    receivedBefore: row.before_inward,
    received: row.inward,
    totalReceived: row.total_receipts,
    issuedBefore: row.before_outward,
    issued: row.outward,
    totalIssued: row.total_issues,
    closing: row.closing_stock,
  };
  return {
    kind: 'line',
    id: row.item_id,
    item: row.item_id,
    name: row.item_name,
    text: {
      technical: technicalNameOf(row),
      manufacturer: row.company_name.trim(),
    },
    figures: {
      ...Object.fromEntries(
        Object.entries(figures).map(([key, units]) => [key, roundSixDecimals(units * factor)]),
      ),
      missingSize: Number(!factor),
    },
  };
}
