/*
 * Settles a read bill on its printed total by adjusting its round off charge, or adding one. It
 * measures how far the net is from the print, builds a new or changed entry for the gap, then
 * works out the net again and keeps the result only on an exact hit. In all other cases the caller
 * gets its own array back, so identity tells whether anything changed.
 */
import type { ReadCharge } from '@zarvo/native-contract/books/bill-reads/bill-reads';
import type { StockItem } from '@zarvo/native-contract/books/items/items';
import { addAmounts, subtractAmounts } from '../amounts';
import { type BillLine, type BillTax, blankBillLine, isChargeLine } from '../bill-line';
import { billTotals } from '../bill-totals';
import { isChargeItem, lineForItem } from '../item-line';
import { setChargeAmount } from '../line-changes';
import { lineRate } from '../line-figures';
import { isRoundOff, MOST_ROUNDING } from '../round-off';
import type { ReadChargeEntry, ReadLineEntry } from './read-entries';

interface RoundedBill {
  lines: readonly ReadLineEntry[];
  charges: readonly ReadChargeEntry[];
}

/**
 * The charges with a round off that takes up the few paise by which the bill would miss its printed total; the very
 * same ones where there is nothing to take up, or a figure is still missing.
 */
export function withPrintedTotal(
  { lines, charges }: RoundedBill,
  printedNet: number,
  items: readonly StockItem[],
  tax: BillTax,
): readonly ReadChargeEntry[] {
  // An entry with neither a line nor a skip is still undecided, and the gap would then be a
  // missing price, not rounding.
  const isOpen = [...lines, ...charges].some(({ line, skipped }) => !line && !skipped);
  // Written as a negation so that NaN is turned away along with zero and negative totals.
  if (isOpen || !(printedNet > 0)) return charges;
  // Positive where the bill falls short of the print, negative where it runs over.
  const missing = subtractAmounts(printedNet, netOf(lines, charges, tax));
  if (missing === 0 || Math.abs(missing) > MOST_ROUNDING) return charges;

  const rounded = charges.find(({ read }) => isRoundOff(read.label));
  // Goes on from the count of entries: one line and no charges gives '2'. This relies on ids being
  // numbered from 1 through lines and charges.
  const id = String(lines.length + charges.length + 1);
  const entry = rounded
    ? changedRoundOff(rounded, missing, items, tax)
    : newRoundOff(id, missing, items, tax);
  if (!entry) return charges;
  const settled = rounded
    ? charges.map(charge => (charge === rounded ? entry : charge))
    : [...charges, entry];
  // The gap alone doesn't prove the result, as the charge goes through the bill's own tax and
  // rounding, so the new net must equal the print exactly.
  return netOf(lines, settled, tax) === printedNet ? settled : charges;
}

function netOf(lines: RoundedBill['lines'], charges: RoundedBill['charges'], tax: BillTax): number {
  const kept = [...lines, ...charges].flatMap(({ line, skipped }) => (line && !skipped ? [line] : []));
  return billTotals(kept, tax).net;
}

/**
 * Gives undefined if the books have no fitting round off charge.
 */
function newRoundOff(
  id: string,
  amount: number,
  items: readonly StockItem[],
  tax: BillTax,
): ReadChargeEntry | undefined {
  const line = roundOffLine(id, amount, items, tax);
  return line && { id, read: unprinted(amount), line, skipped: false };
}

/** What the user typed, chose or left out stays. */
function changedRoundOff(
  entry: ReadChargeEntry,
  missing: number,
  items: readonly StockItem[],
  tax: BillTax,
): ReadChargeEntry | undefined {
  const { id, read, line, skipped } = entry;
  // The amount is the program's own while it equals the one last settled, or the printed one
  // before that. After 0.40 is settled to 0.42, a later call must compare with 0.42, or it would
  // take its own result for a typed amount.
  const isOwn =
    line && isChargeLine(line) && Math.abs(lineRate(line, tax)) === (entry.settled ?? read.amount);
  if (skipped || !isOwn) return undefined;
  const amount = addAmounts(signedAmount(line, tax), missing);
  const settled = Math.abs(amount);
  // The line can be kept if its type suits the sign of the new amount. From +0.01 with 0.03 to
  // take off, -0.02 doesn't suit an ADD line, so another is built.
  const goesOn = amount < 0 === (line.line_type === 'LESS');
  const changed = goesOn ? setChargeAmount(line, settled, tax) : roundOffLine(id, amount, items, tax);
  // A round off of zero is left out of the bill but stays in the list.
  return changed && { ...entry, line: changed, settled, skipped: settled === 0 };
}

/**
 * A LESS line counts as negative whichever sign its rate has; an ADD line keeps its sign, as it
 * may hold a negative amount.
 */
function signedAmount(line: BillLine, tax: BillTax): number {
  return line.line_type === 'LESS' ? -Math.abs(lineRate(line, tax)) : lineRate(line, tax);
}

/** Some books have one charge for both ways, others one for each. */
function roundOffLine(
  id: string,
  amount: number,
  items: readonly StockItem[],
  tax: BillTax,
): BillLine | undefined {
  const known = items.filter(item => isChargeItem(item) && isRoundOff(item.name));
  // A LESS charge is looked for only when the amount is negative; failing that, the ADD charge
  // serves.
  const less = amount < 0 ? known.find(({ entry_type }) => entry_type === 'LESS') : undefined;
  const charge = less ?? known.find(({ entry_type }) => entry_type === 'ADD');
  if (!charge) return undefined;
  const line = lineForItem(blankBillLine(id), charge, 'PIN', tax);
  // LESS already takes away, so it gets the plain size: -0.02 becomes 0.02 there but stays -0.02
  // on an ADD charge.
  return setChargeAmount(line, less ? Math.abs(amount) : amount, tax);
}

/**
 * Stands in for a printed charge. Its amount has no sign, so the new line still counts as the
 * program's own when the total is settled again.
 */
function unprinted(amount: number): ReadCharge {
  const printed = { label: 'Round off', kind: amount < 0 ? ('LESS' as const) : ('ADD' as const) };
  return { ...printed, amount: Math.abs(amount), gst_rate: 0, note: '', charge_id: '', item_id: '' };
}
