import type { GstTransactionLine } from '@zarvo/native-contract/books/reports/gst/gst-transaction-details';
import { roundToPaise } from '@zarvo/values/rounding';
import {
  buildVariantView,
  type ReportLine,
  type ReportModelResult,
  reportLineMatcher,
} from '~/kit/report/report-view';
import {
  type SalesPurchaseDetailsSearch,
  salesPurchaseDetailsFigureKeys,
  salesPurchaseDetailsSortKeys,
  salesPurchaseDetailsSumKeys,
} from './route';

type Tax = 'cgst' | 'sgst' | 'igst';

export interface SalesPurchaseDetails extends ReportModelResult {
  /** Different bills among the lines. */
  bills: number;
  /** The taxes that some line has. */
  taxes: Record<Tax, boolean>;
  /** Some line came on another day than its own date. */
  received: boolean;
}

export function buildSalesPurchaseDetailsLines(
  answer: readonly GstTransactionLine[],
  { q, sort }: Pick<SalesPurchaseDetailsSearch, 'q' | 'sort'>,
): SalesPurchaseDetails {
  const all = answer.map(detailLine);
  const lines = q ? all.filter(reportLineMatcher(q)) : all;
  const view = buildVariantView(lines, {
    sort,
    sortKeys: salesPurchaseDetailsSortKeys,
    figureKeys: salesPurchaseDetailsFigureKeys,
    sumKeys: salesPurchaseDetailsSumKeys,
  });
  const has = (tax: Tax) => lines.some(({ figures }) => figures[tax] !== 0);
  return {
    ...view,
    bills: new Set(lines.map(({ item }) => item)).size,
    taxes: { cgst: has('cgst'), sgst: has('sgst'), igst: has('igst') },
    received: lines.some(({ text }) => text.received),
  };
}

function detailLine(line: GstTransactionLine): ReportLine {
  const { date, posting_date, quantity: qty, price, gross, discount, taxable, cgst, sgst, igst } = line;
  const gst = roundToPaise(cgst + sgst + igst);
  return {
    kind: 'line',
    id: line.line_id,
    item: line.invoice_id,
    name: line.product,
    text: {
      date,
      received: posting_date === date ? '' : posting_date,
      invoice: line.invoice_number,
      category: line.category.trim(),
      gstin: line.gstin.trim(),
    },
    figures: {
      ...{ qty, price, gross, discount, taxable },
      ...{ cgst, sgst, igst, gst, total: roundToPaise(taxable + gst) },
    },
  };
}
