import { type BillLine, type BillTax, isBlankLine, roundQuantity } from '@zarvo/bill-model/bill-line';
import { lineFromPayload } from '@zarvo/bill-model/bill-payload';
import { recomputeLine } from '@zarvo/bill-model/line-figures';
import { Refusal } from '@zarvo/service/refusal';

export type BillItem = Parameters<typeof lineFromPayload>[0];

/** Beyond it a sum of paise would no longer be exact. */
const LARGEST = 1_000_000_000_000;

/** Works out every line with the code that the page shows it by; lines without an item or charge are left out. */
export function computeBill(items: readonly BillItem[], tax: BillTax): BillLine[] {
  const lines = items.map((item, index) => lineFromPayload(item, String(index + 1)));
  return lines
    .filter(line => !isBlankLine(line))
    .map((line, index) => {
      refuseTooLarge(line, index);
      const computed = recomputeLine(soundLine(line), tax);
      refuseTooLarge(computed, index);
      return computed;
    });
}

/** Quantities are kept in thousandths, and only one kind of charge carries GST. */
function soundLine(line: BillLine): BillLine {
  const isPlainCharge = line.line_type === 'ADD' || line.line_type === 'LESS';
  return {
    ...line,
    quantity: roundQuantity(line.quantity),
    case_quantity: roundQuantity(line.case_quantity),
    gst_rate: isPlainCharge ? 0 : line.gst_rate,
  };
}

export function refuseTooLarge(line: { name: string }, index: number): void {
  const figures = Object.values(line).filter(value => typeof value === 'number');
  if (figures.every(figure => Math.abs(figure) <= LARGEST)) return;
  throw new Refusal(400, `Line ${index + 1} (${line.name}): a figure is too large.`);
}

/** What adds up to a document's totals, in paise. */
export interface TotalledLine {
  line_type: BillLine['line_type'];
  gross_amount: number;
  discount_amount: number;
  taxable_amount: number;
  cgst_amount: number;
  sgst_amount: number;
  igst_amount: number;
  net_amount: number;
}

export interface InvoiceTotals extends Omit<TotalledLine, 'line_type'> {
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
    if (line.line_type === 'ADD') totals.other_additions += line.net_amount;
    else if (line.line_type === 'LESS') totals.other_deductions += Math.abs(line.net_amount);
    else for (const figure of TAXED_FIGURES) totals[figure] += line[figure];
  }
  const taxes = totals.cgst_amount + totals.sgst_amount + totals.igst_amount;
  const net_amount = totals.taxable_amount + taxes + totals.other_additions - totals.other_deductions;
  if (Math.abs(net_amount) > LARGEST * 100)
    throw new Refusal(400, 'The total of this document is too large.');
  return { ...totals, net_amount };
}

const TAXED_FIGURES = [
  'gross_amount',
  'discount_amount',
  'taxable_amount',
  'cgst_amount',
  'sgst_amount',
  'igst_amount',
] as const;
