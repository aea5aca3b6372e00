import type { GstTransactionLine } from '@zarvo/native-contract/books/reports/gst/gst-transaction-details';
import { roundToPaise } from '@zarvo/values/rounding';
import { type Filled, filledBy } from '~/kit/report/list-columns';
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
  /** How many different bills the lines are of. */
  bills: number;
  /** The taxes that some line has. */
  taxes: Record<Tax, Filled>;
  /** Some line came on another day than its own date. */
  received: Filled;
}

/**
 * A line of the list. It works out its texts and figures when they are asked for: of a year's 150,000 lines few are
 * ever in view.
 */
export class DetailLine implements ReportLine {
  readonly kind = 'line';

  constructor(readonly detail: GstTransactionLine) {}

  get id() {
    return this.detail.line_id;
  }
  /** The id that Enter opens, which is that of the bill. */
  get item() {
    return this.detail.invoice_id;
  }
  get name() {
    return this.detail.product;
  }
  get text() {
    const { date, invoice_number, category, gstin } = this.detail;
    const received = this.cameLater ? this.detail.posting_date : '';
    return { date, received, invoice: invoice_number, category: category.trim(), gstin: gstin.trim() };
  }
  get cameLater() {
    return this.detail.posting_date !== this.detail.date;
  }
  get figures() {
    const { quantity: qty, price, gross, discount, taxable, cgst, sgst, igst } = this.detail;
    const gst = roundToPaise(cgst + sgst + igst);
    const total = roundToPaise(taxable + gst);
    return { qty, price, gross, discount, taxable, cgst, sgst, igst, gst, total };
  }
}

export function buildSalesPurchaseDetailsLines(
  all: readonly DetailLine[],
  { q, sort }: Pick<SalesPurchaseDetailsSearch, 'q' | 'sort'>,
): SalesPurchaseDetails {
  const lines = all.filter(reportLineMatcher(q));
  const view = buildVariantView(lines, {
    sort,
    sortKeys: salesPurchaseDetailsSortKeys,
    figureKeys: salesPurchaseDetailsFigureKeys,
    sumKeys: salesPurchaseDetailsSumKeys,
  });
  const has = (tax: Tax) => filledBy(all, lines, ({ detail }) => detail[tax] !== 0);
  return {
    ...view,
    bills: new Set(lines.map(({ item }) => item)).size,
    taxes: { cgst: has('cgst'), sgst: has('sgst'), igst: has('igst') },
    received: filledBy(all, lines, ({ cameLater }) => cameLater),
  };
}
