import type { ReturnBillLine } from '@zarvo/native-contract/books/bills/bill-lookups';
import { groupBy } from '@zarvo/values/group-by';
import { multiplyAmounts, priceForTotal, subtractAmounts } from './amounts';
import {
  type BillLine,
  type BillTax,
  isItemLine,
  lineUnits,
  nextLineId,
  roundQuantity,
  unitsOfLines,
} from './bill-line';
import { copiedLine, sameBatchNumber, splitLineByBatch } from './line-batches';
import { setLineDiscounts, setLineGstRate, setLineUnits } from './line-changes';
import { lineGross, lineRate, recomputeLine, taxableLeft } from './line-figures';
import { chooseOriginalBill, likeliestOriginals, originalKey, originalsOfBill } from './original-bills';
import type { SavedReturnLine } from './return-checks';

/** What comes back of one line of the bill. */
interface Part {
  original: ReturnBillLine;
  units: number;
}

/** In rupees: as much may be left of rounding where some of the goods have come back before. */
const ROUNDED = 0.05;

/**
 * The lines of a return as the books take them: no line of a bill gives back more than it has left. Units beyond that
 * come from the bill's other lines of the item, each at its own price and into its own batch; a price or a batch that was
 * changed by hand holds for all of them. A saved line stays as it is unless its units or its bill were changed. The very
 * same lines where nothing is to be divided.
 */
export function dividedReturn(
  lines: readonly BillLine[],
  tax: BillTax,
  saved: readonly SavedReturnLine[] = [],
): readonly BillLine[] {
  const naming = lines.filter(line => isItemLine(line) && lineUnits(line) > 0 && namedOriginal(line));
  const kept = naming.filter(line => isAsSaved(line, saved));
  const open = naming.filter(line => !kept.includes(line));
  const parts = sharedOut(kept, open);
  const ids = lines.map(({ id }) => ({ id }));
  const newId = () => {
    const id = nextLineId(ids);
    ids.push({ id });
    return id;
  };
  const whole = lines.flatMap(line =>
    open.includes(line) ? dividedLine(line, parts.get(line) ?? [], newId, tax) : line,
  );
  const divided = withRestOnLast(whole, kept, tax);
  return divided.every((line, place) => line === lines[place]) ? lines : divided;
}

/** What the bills' lines have left: first for the saved lines what they were divided into, then for the open ones. */
function sharedOut(kept: readonly BillLine[], open: readonly BillLine[]): ReadonlyMap<BillLine, Part[]> {
  const left = new Map<string, number>();
  const parts = new Map<BillLine, Part[]>();
  const take = (line: BillLine, original: ReturnBillLine) => {
    const taken = parts.get(line) ?? [];
    const open = left.get(original.key) ?? original.left;
    const units = Math.min(open, roundQuantity(lineUnits(line) - unitsOf(taken)));
    if (units <= 0) return;
    left.set(original.key, roundQuantity(open - units));
    parts.set(line, [...taken, { original, units }]);
  };
  for (const line of kept) {
    for (const original of likeliestOriginals(line)) take(line, original);
  }
  // What a line names comes back on it, whatever the lines above need beyond their own.
  for (const line of open) {
    const named = namedOriginal(line);
    if (named) take(line, named);
  }
  for (const line of open) {
    for (const original of originalsOfBill(line)) take(line, original);
  }
  return parts;
}

function namedOriginal(line: BillLine): ReturnBillLine | undefined {
  return line.ref_invoices.find(({ key }) => key === line.ref_key);
}

function unitsOf(parts: readonly Part[]): number {
  return parts.reduce((sum, { units }) => roundQuantity(sum + units), 0);
}

function isAsSaved(line: BillLine, saved: readonly SavedReturnLine[]): boolean {
  const before = saved.find(({ id }) => id === line.invoice_item_id);
  return before?.quantity === lineUnits(line) && originalKey(before) === originalKey(line);
}

function dividedLine(line: BillLine, parts: readonly Part[], newId: () => string, tax: BillTax): BillLine[] {
  const named = namedOriginal(line);
  const isWhole = parts.length === 1 && parts[0]?.original === named;
  // More than the bill has left is refused, unless it came back before the bill was cut.
  if (!named || isWhole || unitsOf(parts) < lineUnits(line)) return [line];
  const isOwnPrice = hasOwnPrice(line, named, tax);
  const isOwnBatch = hasOwnBatch(line, named, tax);
  const isOneBatch = parts.every(({ original }) => sameBatchNumber(original.batch, named.batch));
  if (isOwnPrice && (isOwnBatch || isOneBatch)) return [line];

  const split = isOwnPrice ? sharedByUnits : copiedByUnits;
  const divided = split(line, parts, newId, tax).map((part, place) => {
    const billed = chooseOriginalBill(part, parts[place]?.original.key ?? '', tax);
    const { batch_id, batch_number, manufactured, expiry } = line;
    return {
      ...billed,
      ...(isOwnPrice && { unit_price: part.unit_price, included_unit_price: part.included_unit_price }),
      ...(isOwnBatch && { batch_id, batch_number, manufactured, expiry }),
    };
  });
  const taxed = divided.map(part =>
    line.gst_rate === named.tax_rate ? recomputeLine(part, tax) : setLineGstRate(part, line.gst_rate, tax),
  );
  return isOwnPrice ? taxed : withDiscountOnce(taxed, tax);
}

/** Lines that together bring back all that a line of the bill has left come to what is left of it, to the paisa. */
function withRestOnLast(lines: readonly BillLine[], kept: readonly BillLine[], tax: BillTax): BillLine[] {
  const rests = new Map<BillLine, BillLine>();
  const back = lines.filter(line => lineUnits(line) > 0 && namedOriginal(line));
  for (const parts of groupBy(back, line => line.ref_key).values()) {
    const last = parts.findLast(line => !kept.includes(line));
    const original = last && namedOriginal(last);
    if (!original) continue;
    // The last line may have the rest already, which is the more off the price the more lines were rounded.
    const isAsBilled = (line: BillLine) =>
      !line.discounts.length && ((line === last && line.takes_gst_left) || !hasOwnPrice(line, original, tax));
    const isRest = parts.length > 1 && unitsOfLines(parts) === original.left && parts.every(isAsBilled);
    const others = parts.filter(line => line !== last);
    for (const line of parts) {
      if (line === last && isRest) rests.set(line, restLine(line, original, others, tax));
      else if (line.takes_gst_left && !kept.includes(line)) rests.set(line, asBilled(line, original, tax));
    }
  }
  return lines.map(line => rests.get(line) ?? line);
}

/** The line with what the others leave it of the billed line, its GST included. */
function restLine(
  line: BillLine,
  original: ReturnBillLine,
  others: readonly BillLine[],
  tax: BillTax,
): BillLine {
  const restOf = (price: number, figure: 'taxable_amount' | 'net_amount') =>
    others.reduce(
      (rest, other) => subtractAmounts(rest, other[figure]),
      multiplyAmounts(price, original.left),
    );
  const net = Math.max(0, restOf(original.included_unit_price, 'net_amount'));
  const open = Math.max(0, restOf(original.unit_price, 'taxable_amount'));
  const taxable = taxableLeft(net, open, line.gst_rate, tax.isIgst);
  if (line.net_amount === net && line.taxable_amount === taxable) return line;
  const unit_price = priceForTotal(taxable, lineUnits(line));
  const included_unit_price = priceForTotal(net, lineUnits(line));
  return recomputeLine({ ...line, unit_price, included_unit_price, takes_gst_left: true }, tax);
}

/** A line without the rest, since another one is the last: it has its own price, or that of the bill. */
function asBilled(line: BillLine, original: ReturnBillLine, tax: BillTax): BillLine {
  const { unit_price, included_unit_price } = hasOwnPrice(line, original, tax) ? line : original;
  return recomputeLine({ ...line, unit_price, included_unit_price, takes_gst_left: undefined }, tax);
}

function hasOwnPrice(line: BillLine, named: ReturnBillLine, tax: BillTax): boolean {
  const billed = tax.hasGstin ? named.unit_price : named.included_unit_price;
  const difference = Math.abs(lineRate(line, tax) - billed) * line.quantity;
  return line.calculation_mode !== 'quantity' || difference > ROUNDED;
}

function hasOwnBatch(line: BillLine, named: ReturnBillLine, tax: BillTax): boolean {
  const billed = chooseOriginalBill(line, named.key, tax);
  return billed.batch_id !== line.batch_id || !sameBatchNumber(billed.batch_number, line.batch_number);
}

/** What was agreed for all of the goods is shared among the parts, without losing a paisa. */
function sharedByUnits(
  line: BillLine,
  parts: readonly Part[],
  newId: () => string,
  tax: BillTax,
): BillLine[] {
  const shared: BillLine[] = [];
  let rest = line;
  for (const { units } of parts.slice(0, -1)) {
    const [part, other] = splitLineByBatch(rest, units, newId(), tax);
    shared.push(part);
    rest = other;
  }
  return [...shared, rest];
}

function copiedByUnits(
  line: BillLine,
  parts: readonly Part[],
  newId: () => string,
  tax: BillTax,
): BillLine[] {
  return parts.map(({ units }, place) => setLineUnits(place ? copiedLine(line, newId()) : line, units, tax));
}

/** An amount that was taken off stays on the part that is worth most. From free goods nothing can be taken off. */
function withDiscountOnce(parts: readonly BillLine[], tax: BillTax): BillLine[] {
  const gross = parts.map(part => lineGross(part, tax));
  const dearest = gross.indexOf(Math.max(...gross));
  return parts.map((part, place) => {
    if (place === dearest || !part.discounts.length) return part;
    const left = part.discounts.map(stage => (stage.basis === 'amount' ? { ...stage, value: 0 } : stage));
    return setLineDiscounts(part, gross[place] ? left : [], tax);
  });
}
