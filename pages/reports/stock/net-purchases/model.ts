/*
 * Turns the answer's rows into report lines with a net figure each, then leaves sorting to the
 * shared view, with name and id as the fallback order.
 */
import type { NetPurchasesRow } from '@zarvo/native-contract/books/reports/stock/net-purchases';
import { roundSixDecimals } from '@zarvo/values/rounding';
import type { ColumnTable } from '~/kit/report/list-columns';
import { type ReportLine, type ReportModelResult, reportLineMatcher } from '~/kit/report/report-view';
import { buildVariantView } from '~/kit/report/variant-view';
import { byNameAndId } from '../stock-fallback-order';
import { type NetPurchasesSearch, netPurchasesFigureKeys, netPurchasesSortKeys } from './route';

export function buildNetPurchases(
  rows: readonly NetPurchasesRow[],
  { opening, sort, q }: Pick<NetPurchasesSearch, 'opening' | 'sort' | 'q'>,
  table: ColumnTable<ReportLine>,
): ReportModelResult {
  // The opening is set to 0 before the empty lines are dropped, so a group with only 40 in opening
  // stock goes when openings are off. Purchases of 10 with returns of 10 stay, though their net is
  // 0.
  const lines = rows
    .map(row => netLine(row, opening ? row.opening_stock : 0))
    .filter(line => netPurchasesFigureKeys.some(key => line.figures[key]))
    .filter(reportLineMatcher(q));
  return buildVariantView(lines, {
    sort,
    sortKeys: netPurchasesSortKeys,
    table,
    fallback: byNameAndId,
  });
}

function netLine(row: NetPurchasesRow, opening: number): ReportLine {
  const { purchases, purchase_returns: purchaseReturns } = row;
  const name = row.group.trim() || row.item_name;
  // Rounding clears the binary remainders of decimal sums, such as 0.1 + 0.2.
  const net = roundSixDecimals(opening + purchases - purchaseReturns);
  return {
    kind: 'line',
    id: name,
    item: '',
    name,
    text: {},
    figures: { opening, purchases, purchaseReturns, net },
  };
}
