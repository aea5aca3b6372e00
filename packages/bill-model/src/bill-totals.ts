/*
 * Adds up a bill in one pass over its lines. The net amount comes from billNet, which handles
 * deductions itself. The loop in billTotals sorts the other figures by line type: LESS and ADD
 * lines leave it early, GST is added for what remains, and the line count, gross and discount come
 * last, for item lines.
 */
import { addAmounts, subtractAmounts } from './amounts';
import { type BillLine, type BillTax, isItemLine, lineUnits } from './bill-line';
import { lineGross } from './line-figures';

export interface BillTotals {
  /** Lines with an item. */
  lines: number;
  units: number;
  gross: number;
  discount: number;
  taxable: number;
  cgst: number;
  sgst: number;
  igst: number;
  /** Charges without GST, and deductions without their sign. */
  others: number;
  less: number;
  net: number;
}

/** What the bill comes to. */
export function billNet(lines: readonly Pick<BillLine, 'line_type' | 'net_amount'>[]): number {
  // The size of a LESS amount is deducted whichever sign it was stored with: 118, an ADD of 10 and
  // a LESS of 5 or -5 come to 123.
  return lines.reduce(
    (sum, { line_type, net_amount }) =>
      line_type === 'LESS' ? subtractAmounts(sum, Math.abs(net_amount)) : addAmounts(sum, net_amount),
    0,
  );
}

export function billTotals(lines: readonly BillLine[], tax: BillTax): BillTotals {
  const totals = {
    lines: 0,
    units: 0,
    gross: 0,
    discount: 0,
    taxable: 0,
    cgst: 0,
    sgst: 0,
    igst: 0,
    others: 0,
    less: 0,
    net: billNet(lines),
  };
  for (const line of lines) {
    totals.units += lineUnits(line);
    if (line.line_type === 'LESS') {
      totals.less = addAmounts(totals.less, Math.abs(line.net_amount));
      continue;
    }
    if (line.line_type === 'ADD') {
      totals.others = addAmounts(totals.others, line.net_amount);
      continue;
    }
    totals.cgst = addAmounts(totals.cgst, line.cgst_amount);
    totals.sgst = addAmounts(totals.sgst, line.sgst_amount);
    totals.igst = addAmounts(totals.igst, line.igst_amount);
    // An ITEM row that isItemLine rejects stops here, with its GST counted but no taxable value.
    // Other charges pass, add their taxable value and stop at the next check.
    if (line.line_type === 'ITEM' && !isItemLine(line)) continue;
    totals.taxable = addAmounts(totals.taxable, line.taxable_amount);
    if (!isItemLine(line)) continue;
    totals.lines++;
    totals.gross = addAmounts(totals.gross, lineGross(line, tax));
    totals.discount = addAmounts(totals.discount, line.discount_amount);
  }
  return totals;
}
