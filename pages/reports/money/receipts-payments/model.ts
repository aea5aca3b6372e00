/*
 * Turns the account totals of the answer into the view of the receipts and payments list. The
 * minimum is applied first, so accounts under it are in neither the lines nor the count, and their
 * number is returned beside the view.
 */
import type { CashOfAccount } from '@zarvo/native-contract/books/reports/money/receipts-payments';
import { compareText } from '@zarvo/values/text-order';
import type { ColumnTable } from '~/kit/report/list-columns';
import type { ReportLine, ReportModelResult } from '~/kit/report/report-view';
import { buildVariantView } from '~/kit/report/variant-view';
import { type ReceiptsPaymentsSearch, receiptsPaymentsSortKeys } from './route';

export interface ReceiptsPayments extends ReportModelResult {
  /** How many accounts the minimum left out. */
  below: number;
}

export function buildReceiptsPayments(
  entries: readonly CashOfAccount[],
  { min, sort }: Pick<ReceiptsPaymentsSearch, 'min' | 'sort'>,
  table: ColumnTable<ReportLine>,
): ReceiptsPayments {
  // An empty minimum reads as 0. The comparison takes in the limit itself, so 1000.5 passes a
  // minimum of 1000.5.
  const kept = entries.filter(({ amount }) => amount >= Number(min));
  const lines = kept.map(({ account_id, account_name, amount }) => ({
    kind: 'line' as const,
    id: account_id,
    item: '',
    name: account_name,
    text: { account: account_name },
    figures: { amount },
  }));
  const view = buildVariantView(lines, {
    sort,
    sortKeys: receiptsPaymentsSortKeys,
    table,
    // Decides between lines that the chosen sort leaves equal, such as two accounts with the same
    // amount.
    fallback: (a, b) => compareText(a.name, b.name),
  });
  return { ...view, below: entries.length - kept.length };
}
