/*
 * Turns the answer for GST details, which comes as columns of bills and columns of lines, into
 * rows that can be found, sorted, totalled and shown. Each row keeps only references to those
 * columns and its two places in them, and reads its values through getters. The rows are made once
 * from an answer; each change of find text or sort then filters them and builds a new view over
 * the same rows.
 */
import type { GstTransactionDetails } from '@zarvo/native-contract/books/reports/gst/gst-transaction-details';
import { placesOfBills } from '@zarvo/native-contract/books/reports/lines/bill-table';
import { wholeUnits } from '@zarvo/values/thousandths';
import { filledBy } from '~/kit/report/filled';
import type { ColumnTable } from '~/kit/report/list-columns';
import { type ReportLine, type ReportModelResult, reportLineMatcher } from '~/kit/report/report-view';
import { buildVariantView } from '~/kit/report/variant-view';
import { type SalesPurchaseDetailsSearch, salesPurchaseDetailsSortKeys } from './route';

type Tax = 'cgst' | 'sgst' | 'igst';

export interface SalesPurchaseDetails extends ReportModelResult {
  /** How many different bills the lines are of. */
  bills: number;
}

/**
 * A line of the list. It works out its texts and figures when they are asked for: of a year's 150,000 lines few are
 * ever in view.
 */
export class DetailLine implements ReportLine {
  readonly kind = 'line';

  /**
   * `bill` is a place in the columns of `bills`, and `place` one in the columns of `lines`. Mixing
   * them up would still give plausible values, but of another bill or product.
   */
  constructor(
    private readonly bills: GstTransactionDetails['bills'],
    private readonly bill: number,
    private readonly lines: GstTransactionDetails['lines'],
    private readonly place: number,
  ) {}

  get id() {
    return this.lines.line_id[this.place] ?? '';
  }
  /** The id that Enter opens, which is that of the bill. */
  get item() {
    return this.bills.invoice_id[this.bill] ?? '';
  }
  get name() {
    return this.lines.product[this.place] ?? '';
  }
  get text() {
    const { date, posting_date, invoice_number, gstin } = this.bills;
    return {
      date: date[this.bill] ?? '',
      received: this.cameLater ? (posting_date[this.bill] ?? '') : '',
      invoice: invoice_number[this.bill] ?? '',
      category: (this.lines.category[this.place] ?? '').trim(),
      gstin: (gstin[this.bill] ?? '').trim(),
    };
  }
  get cameLater() {
    // Compares the two days as they stand, so any difference counts. A bill dated 30 March and
    // posted on 2 April gets 2 April as its received text; one posted on its own date gets a
    // blank.
    return this.bills.posting_date[this.bill] !== this.bills.date[this.bill];
  }
  get figures() {
    const paise = (column: 'discount' | 'taxable' | Tax) => this.lines[column][this.place] ?? 0;
    const [discount, taxable] = [paise('discount'), paise('taxable')];
    const [cgst, sgst, igst] = [paise('cgst'), paise('sgst'), paise('igst')];
    // Sums are made before dividing by 100, which avoids fractions drifting: 10 and 20 paise give
    // 30 / 100 = 0.3, whereas 0.1 + 0.2 wouldn't be exactly 0.3. With taxable 10000, discount 500
    // and CGST and SGST of 900 each, gross is 105, GST 18 and total 118.
    const gst = cgst + sgst + igst;
    return {
      qty: wholeUnits(this.lines.units[this.place]),
      price: this.lines.price[this.place] ?? 0,
      gross: (taxable + discount) / 100,
      discount: discount / 100,
      taxable: taxable / 100,
      cgst: cgst / 100,
      sgst: sgst / 100,
      igst: igst / 100,
      gst: gst / 100,
      total: (taxable + gst) / 100,
    };
  }
  has(tax: Tax): boolean {
    return this.lines[tax][this.place] !== 0;
  }
}

export function detailLines(details: GstTransactionDetails): DetailLine[] {
  const { bills, lines } = details;
  // `placesOfBills` gives the bill's place for each line in turn, and the running index is the
  // line's own place.
  return Array.from(placesOfBills(details), (bill, place) => new DetailLine(bills, bill, lines, place));
}

export function buildSalesPurchaseDetailsLines(
  all: readonly DetailLine[],
  { q, sort }: Pick<SalesPurchaseDetailsSearch, 'q' | 'sort'>,
  table: ColumnTable<ReportLine>,
): SalesPurchaseDetails {
  // The find text is applied first, so the view and the count of bills cover the matching lines
  // alone. Five lines of two bills count as 2, since the set holds bill ids.
  const lines = all.filter(reportLineMatcher(q));
  const view = buildVariantView(lines, {
    sort,
    sortKeys: salesPurchaseDetailsSortKeys,
    table,
  });
  const has = (tax: Tax) => filledBy(all, lines, line => line.has(tax));
  return {
    ...view,
    bills: new Set(lines.map(({ item }) => item)).size,
    filled: {
      cgst: has('cgst'),
      sgst: has('sgst'),
      igst: has('igst'),
      received: filledBy(all, lines, ({ cameLater }) => cameLater),
    },
  };
}
