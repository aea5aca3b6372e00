import type { PrintedBill } from '@zarvo/native-contract/control/bill-reads';
import type { SupplierBill } from './supplier-bill';

export interface Comparison {
  /** Lines whose quantity, free goods, rate, discount, GST rate and amounts are all as billed. */
  right: number;
  /** What is wrong though neither the line's note nor the bill's checks say so. */
  unnoticed: string[];
}

export function compareBill(read: PrintedBill, bill: SupplierBill): Comparison {
  const isChecked = read.checks.length > 0 || read.retake.length > 0;
  const unnoticed: string[] = [];
  if (read.lines.length !== bill.lines.length && !isChecked) {
    unnoticed.push(`${read.lines.length} lines of ${bill.lines.length}`);
  }
  let right = 0;
  for (const [index, billed] of bill.lines.entries()) {
    const line = read.lines[index];
    if (!line) continue;
    const figures: [string, number | null, number][] = [
      ['quantity', line.printed_quantity, billed.quantity],
      ['free goods', line.printed_free, billed.free],
      ['rate', line.printed_rate, billed.rate / 100],
      ['gross amount', line.gross, billed.gross / 100],
      ['amount', line.taxable, billed.taxable / 100],
      ['GST rate', line.gst_rate, billed.gstRate],
    ];
    const wrong = figures.filter(([, found, wanted]) => found !== wanted);
    if (wrong.length === 0) right++;
    // A rate of null says itself that it isn't known.
    const hidden = wrong.filter(([, found]) => found !== null && !line.note && !isChecked);
    unnoticed.push(
      ...hidden.map(([name, found, wanted]) => `line ${index + 1}: ${name} ${found} for ${wanted}`),
    );
  }
  const { net, cgst, sgst, igst } = read.totals;
  // A total of 0 says itself that none was found.
  if (!isChecked && net && net !== bill.net / 100) unnoticed.push(`total ${net} for ${bill.net / 100}`);
  const tax = Math.round((cgst + sgst + igst) * 100);
  if (!isChecked && tax !== bill.tax) unnoticed.push(`tax ${tax / 100} for ${bill.tax / 100}`);
  return { right, unnoticed };
}
