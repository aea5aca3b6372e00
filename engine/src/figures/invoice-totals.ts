/*
 * Adds up a document's lines in one pass. ADD and LESS lines count by their net amount, others by
 * their taxed figures, and the net amount is derived from those sums at the end. An empty list
 * gives zeros.
 */
import type { BillLine } from '@zarvo/bill-model/bill-line';
import { Refusal } from '@zarvo/service/refusal';
import { LARGEST_RUPEES, paise } from './amounts';

const TAXED_FIGURES = [
  'gross_amount',
  'discount_amount',
  'taxable_amount',
  'cgst_amount',
  'sgst_amount',
  'igst_amount',
] as const;

type TaxedFigure = (typeof TAXED_FIGURES)[number];

/** What adds up to a document's totals, in paise. */
interface TotalledLine extends Record<TaxedFigure, number> {
  line_type: BillLine['line_type'];
  net_amount: number;
}

interface InvoiceTotals extends Omit<TotalledLine, 'line_type'> {
  other_additions: number;
  other_deductions: number;
  round_off: number;
}

/** The totals of bills and notes alike; what is rounded off is a charge of the document. */
export function invoiceTotals(lines: readonly TotalledLine[]): InvoiceTotals {
  const totals = {
    gross_amount: 0,
    discount_amount: 0,
    taxable_amount: 0,
    cgst_amount: 0,
    sgst_amount: 0,
    igst_amount: 0,
    other_additions: 0,
    other_deductions: 0,
    round_off: 0,
  };
  for (const line of lines) {
    // A deduction counts by its size, so -500 and 500 both lower the total by 500.
    if (line.line_type === 'ADD') totals.other_additions += line.net_amount;
    else if (line.line_type === 'LESS') totals.other_deductions += Math.abs(line.net_amount);
    else for (const figure of TAXED_FIGURES) totals[figure] += line[figure];
  }
  const taxes = totals.cgst_amount + totals.sgst_amount + totals.igst_amount;
  // Discounts are not taken off again here: taxable 10000, taxes 1800, additions 200 and
  // deductions 500 give 11500.
  const net_amount = totals.taxable_amount + taxes + totals.other_additions - totals.other_deductions;
  // By size, so that a large negative total is refused too; the limit itself passes.
  if (Math.abs(net_amount) > paise(LARGEST_RUPEES))
    throw new Refusal(400, 'The total of this document is too large.');
  return { ...totals, net_amount };
}
