/*
 * Turns the answer of the tax summary into the bills behind one line of the return, or into those
 * with a CGST difference. buildLineBills picks the bills by the choices in the address, makes each
 * a report line with billLine, applies Find, and leaves order, columns and totals to
 * buildVariantView. The title and account above the list follow from the same choices.
 */
import type {
  GstTaxSummary,
  TaxBill,
  TaxDifference,
} from '@zarvo/native-contract/books/reports/gst/gst-tax-summary';
import { roundToPaise } from '@zarvo/values/rounding';
import type { ColumnTable } from '~/kit/report/list-columns';
import { type ReportLine, type ReportModelResult, reportLineMatcher } from '~/kit/report/report-view';
import { buildVariantView } from '~/kit/report/variant-view';
import { type Gstr3bDetailsSearch, lineBillSortKeys } from './route';

export interface LineBills extends ReportModelResult {
  title: string;
  /** The trading account of the line. */
  account: string;
}

const gstr3bInvoiceTypeTitles: Readonly<Record<string, string>> = {
  PIN: 'Purchase Details',
  PR: 'Purchase Returns Details',
  SIN: 'Sales Details',
  SR: 'Sales Returns Details',
  CNI: 'Credit Notes Issued Details',
  CNR: 'Credit Notes Received Details',
  DNR: 'Debit Notes Received Details',
  DNI: 'Debit Notes Issued Details',
  OPN: 'Other Purchases Details',
  OSL: 'Other Sales Details',
};

type LineBillsAnswer = Pick<GstTaxSummary, 'details' | 'differences'>;

export function buildLineBills(
  { details, differences }: LineBillsAnswer,
  search: Omit<Gstr3bDetailsSearch, 'start_date' | 'end_date'>,
  table: ColumnTable<ReportLine>,
): LineBills {
  const { diff, type, account, cgst, sgst, igst, sort, q } = search;
  // Rates are compared as text, because the address holds them in their shortest form: a rate of 9
  // matches "9", and an empty rate matches no bill. With diff set, the kind, account and rates in
  // the address are not looked at.
  const bills: readonly (TaxBill | TaxDifference)[] = diff
    ? differences
    : details.filter(
        bill =>
          bill.invoice_type === type &&
          bill.account_id === account &&
          String(bill.cgst_rate) === cgst &&
          String(bill.sgst_rate) === sgst &&
          String(bill.igst_rate) === igst,
      );
  const lines = bills.map(billLine);
  const view = buildVariantView(lines.filter(reportLineMatcher(q)), {
    sort,
    sortKeys: lineBillSortKeys,
    table,
  });
  return {
    ...view,
    title: diff ? 'CGST Differences' : (gstr3bInvoiceTypeTitles[type] ?? type),
    account: diff ? '' : (bills[0]?.trading_account ?? ''),
  };
}

/**
 * The place is counted before Find and the sort, so a line keeps its id while these change. It
 * also keeps two ids apart where one invoice has two entries at the same rates.
 */
function billLine(bill: TaxBill | TaxDifference, place: number): ReportLine {
  const { invoice_id, invoice_type, invoice_number, date, party, gstin } = bill;
  const { cgst_rate, sgst_rate, igst_rate, taxable, cgst, sgst, igst, cgst_difference } = bill;
  // Only a difference has expected_cgst, and this check lets TypeScript read that field below.
  const isDifference = 'expected_cgst' in bill;
  return {
    kind: 'line',
    id: [invoice_id, cgst_rate, sgst_rate, igst_rate, place].join('|'),
    item: invoice_id,
    name: party,
    // The bills of one kind don't show it, so Find has nothing to look for there.
    text: { type: isDifference ? invoice_type : '', gstin, invoice: invoice_number, date, party },
    figures: {
      taxable,
      cgst,
      sgst,
      igst,
      total: roundToPaise(taxable + cgst + sgst + igst),
      cgstRate: cgst_rate,
      sgstRate: sgst_rate,
      igstRate: igst_rate,
      difference: cgst_difference,
      expected: isDifference ? bill.expected_cgst : 0,
    },
  };
}
