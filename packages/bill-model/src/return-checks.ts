import type { SavedInvoiceLine } from '@zarvo/native-contract/books/documents/saved-invoice';
import { type BillLine, isItemLine, lineUnits, roundQuantity } from './bill-line';
import { originalKey, originalUnitsLeft, savedOriginalKeys } from './original-bills';

export type Problem = string | false;

/** What the checks of a return read of a line that it was saved with. */
export type SavedReturnLine = Pick<
  SavedInvoiceLine,
  'id' | 'product_id' | 'quantity' | 'calculation_mode' | 'original_invoice_number' | 'original_invoice_date'
>;

/** Gives what is wrong with what a line says of its original bill. */
export function returnChecks(
  lines: readonly BillLine[],
  returnDate: string,
  saved: readonly SavedReturnLine[] = [],
): (line: BillLine) => Problem[] {
  const savedKeys = savedOriginalKeys(saved);
  const before = new Map<string, number>();
  for (const line of saved) {
    if (line.calculation_mode !== 'amount') addUnits(before, line, line.quantity);
  }
  const soFar = new Map<string, number>();
  const returned = new Map(lines.map(line => [line, addUnits(soFar, line, lineUnits(line))]));

  return line => {
    if (!isItemLine(line)) return [];
    const number = line.original_invoice_number.trim();
    const date = line.original_invoice_date.slice(0, 10);
    const isSaved = savedKeys.get(line.invoice_item_id) === originalKey(line);
    const left = originalUnitsLeft(line);
    // The original may have been cut since: what came back then came back, but no more can.
    const most = Math.max(left ?? Number.POSITIVE_INFINITY, before.get(returnedGoods(line)) ?? 0);
    return [
      !number !== !date && !isSaved && 'enter both the number and the date of the original bill.',
      date > returnDate.slice(0, 10) && 'the original bill is dated after this return.',
      lineUnits(line) > 0 &&
        (returned.get(line) ?? 0) > most &&
        `only ${left} ${left === 1 ? 'unit is' : 'units are'} left to return on bill ${number}.`,
    ];
  };
}

type Returned = Pick<BillLine, 'product_id' | 'original_invoice_number' | 'original_invoice_date'>;

/** All lines that take the same item back from the same bill share what it has left. */
function returnedGoods(line: Returned): string {
  return `${line.product_id}|${originalKey(line)}`;
}

/** The units of the same goods up to and with this line. */
function addUnits(sums: Map<string, number>, line: Returned, units: number): number {
  const goods = returnedGoods(line);
  const sum = roundQuantity((sums.get(goods) ?? 0) + units);
  sums.set(goods, sum);
  return sum;
}
