/*
 * Turns the rows of a company's year into lines for the list and a balance of debit against
 * credit. Find narrows the lines before the view is built, while the summary is summed from the
 * lines as they were before that. So the view's totals can differ from the summary, and the two
 * must not be swapped.
 */
import type { CompanyAnalysisRow } from '@zarvo/native-contract/books/reports/analytics/company-analysis';
import { roundToPaise } from '@zarvo/values/rounding';
import type { Figures } from '~/kit/figures/sum-figures';
import { sumColumns } from '~/kit/report/column-sums';
import type { ColumnTable } from '~/kit/report/list-columns';
import { type ReportLine, type ReportModelResult, reportLineMatcher } from '~/kit/report/report-view';
import { buildVariantView } from '~/kit/report/variant-view';

/** A company's account of the year: what came from it on the debit side, what went and what is left on the other. */
export interface CompanyAnalysisSummary {
  /**
   * Holds the opening stock as well, because the line's purchase figure does.
   */
  purchases: number;
  purchaseReturns: number;
  debitReceived: number;
  creditIssued: number;
  sales: number;
  salesReturns: number;
  creditReceived: number;
  debitIssued: number;
  closing: number;
  debit: number;
  credit: number;
  net: number;
}

export interface CompanyAnalysisView extends ReportModelResult {
  /** The summary of all lines, whatever is found. */
  summary: CompanyAnalysisSummary;
}

export function buildCompanyAnalysisView(
  rows: readonly CompanyAnalysisRow[],
  { q }: { q: string },
  table: ColumnTable<ReportLine>,
): CompanyAnalysisView {
  const lines = rows.map(companyAnalysisLine);
  const view = buildVariantView(lines.filter(reportLineMatcher(q)), {
    sort: '',
    sortKeys: [],
    table,
  });
  return { ...view, summary: summaryOf(sumColumns(table, lines)) };
}

/**
 * A row without an id is known by its name behind 'row:', so such rows need different names to
 * keep their lines apart.
 */
function companyAnalysisLine(row: CompanyAnalysisRow): ReportLine {
  return {
    kind: 'line',
    id: row.id || `row:${row.party_name}`,
    item: '',
    name: row.party_name.trim(),
    text: {},
    figures: {
      purchase: roundToPaise(row.opening_stock + row.purchase_amount),
      purchaseReturns: row.purchase_returns,
      creditReceived: row.credit_notes_received,
      debitReceived: row.debit_notes_received,
      sales: row.sales_amount,
      salesReturns: row.return_amount,
      debitIssued: row.debit_notes_issued,
      creditIssued: row.credit_notes_issued,
      closing: row.closing_stock,
    },
  };
}

/**
 * A column without a sum counts as 0. Opening stock 100, purchases 50, returns 5, debit notes
 * received 1 and credit notes issued 4 make a debit of 150. Sales 90, returns 10, credit notes
 * received 3, debit notes issued 2 and closing stock 80 make a credit of 165, and the net is 15.
 */
function summaryOf(sums: Readonly<Figures>): CompanyAnalysisSummary {
  const { purchase: purchases = 0, purchaseReturns = 0, debitReceived = 0, debitIssued = 0 } = sums;
  const { sales = 0, salesReturns = 0, creditReceived = 0, creditIssued = 0, closing = 0 } = sums;
  const debit = roundToPaise(purchases - purchaseReturns + debitReceived + creditIssued);
  const credit = roundToPaise(sales - salesReturns + creditReceived + debitIssued + closing);
  return {
    purchases,
    purchaseReturns,
    debitReceived,
    creditIssued,
    sales,
    salesReturns,
    creditReceived,
    debitIssued,
    closing,
    debit,
    credit,
    net: roundToPaise(credit - debit),
  };
}
