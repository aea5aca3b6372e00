import { type BillLine, type BillTax, isBlankLine, roundQuantity } from '@zarvo/bill-model/bill-line';
import { lineFromPayload } from '@zarvo/bill-model/bill-payload';
import { recomputeLine } from '@zarvo/bill-model/line-figures';
import { Refusal } from '@zarvo/service/refusal';
import { isTooLarge } from './amounts';

export type BillItem = Parameters<typeof lineFromPayload>[0];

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
  if (!figures.some(isTooLarge)) return;
  throw new Refusal(400, `Line ${index + 1} (${line.name}): a figure is too large.`);
}
