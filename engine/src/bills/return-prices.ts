import { priceForTotal } from '@zarvo/bill-model/amounts';
import { taxableLeft } from '@zarvo/bill-model/line-figures';
import type { ReturnBillLine } from '@zarvo/native-contract/books/bills/bill-lookups';
import { paise, rupees, units } from '../figures/amounts';

/** Goods on a line, in thousandths and paise. */
export interface BilledGoods {
  batch_id: string;
  quantity: number;
  taxable_amount: number;
  net_amount: number;
}

export interface OriginalGoods extends BilledGoods {
  tax_rate: number;
  is_igst: number;
}

type ReturnPrices = Pick<ReturnBillLine, 'left' | 'unit_price' | 'included_unit_price'>;

/** What of a billed line has not come back yet. */
interface OpenGoods {
  readonly billed: OriginalGoods;
  quantity: number;
  taxable: number;
  net: number;
  /** How many returns took from it. */
  parts: number;
}

/** Each rounds its taxable value and two taxes. */
const ROUNDED_PAISE = 2;

/**
 * What each line has left, and at what a unit of it comes back. All that is left gives back what is left of the bill: a
 * return in several parts then never gives back more than was billed, nor keeps a paisa that was only rounded.
 */
export function withReturnPrices<Line extends OriginalGoods>(
  lines: readonly Line[],
  returned: readonly BilledGoods[],
): (Line & ReturnPrices)[] {
  const open = lines.map(billed => ({
    billed,
    quantity: billed.quantity,
    taxable: billed.taxable_amount,
    net: billed.net_amount,
    parts: 0,
  }));
  for (const goods of returned) takeBack(open, goods);
  // A good customer has thousands of lines: copies of them would take longer than the prices.
  return open.map(line => Object.assign(line.billed, priceLeft(line)));
}

/** A return names only the bill, so its goods are looked for in their batch first, then at the nearest price. */
function takeBack(open: readonly OpenGoods[], goods: BilledGoods): void {
  const distance = ({ billed }: OpenGoods) =>
    Math.abs(billed.net_amount / billed.quantity - goods.net_amount / goods.quantity);
  const nearest = open.toSorted(
    (a, b) =>
      Number(b.billed.batch_id === goods.batch_id) - Number(a.billed.batch_id === goods.batch_id) ||
      distance(a) - distance(b),
  );
  let { quantity, taxable_amount: taxable, net_amount: net } = goods;
  for (const line of nearest) {
    const taken = Math.min(line.quantity, quantity);
    if (taken === 0) continue;
    const part = taken / quantity;
    const [taxablePart, netPart] = [Math.round(taxable * part), Math.round(net * part)];
    line.quantity -= taken;
    line.taxable -= taxablePart;
    line.net -= netPart;
    line.parts += 1;
    quantity -= taken;
    taxable -= taxablePart;
    net -= netPart;
    if (line.quantity === 0) passRoundedOn(line, nearest);
  }
}

/**
 * Which of several lines at one price goods came back from isn't known. What was rounded on one of them that is back whole
 * belongs to the next: so they all give back what was billed.
 */
function passRoundedOn(whole: OpenGoods, lines: readonly OpenGoods[]): void {
  const unitPrice = ({ billed }: OpenGoods) => billed.net_amount / billed.quantity;
  const isRounded = [whole.taxable, whole.net].every(rest => Math.abs(rest) <= whole.parts * ROUNDED_PAISE);
  const next = lines.find(
    line =>
      line.quantity > 0 &&
      line.billed.batch_id === whole.billed.batch_id &&
      Math.abs(unitPrice(line) - unitPrice(whole)) * 1000 < 1,
  );
  if (!isRounded || !next) return;
  next.taxable += whole.taxable;
  next.net += whole.net;
  whole.taxable = 0;
  whole.net = 0;
}

function priceLeft({ billed, ...open }: OpenGoods): ReturnPrices {
  const { quantity, taxable_amount, net_amount } = billed;
  if (open.quantity === 0) {
    return {
      left: 0,
      unit_price: priceForAll(taxable_amount, quantity),
      included_unit_price: priceForAll(net_amount, quantity),
    };
  }
  // Goods that came back for less, as was agreed, don't make the others dearer.
  const left = (billedPaise: number, openPaise: number) => {
    const share = (billedPaise * open.quantity) / quantity;
    return Math.max(0, openPaise - share > open.parts * ROUNDED_PAISE ? Math.round(share) : openPaise);
  };
  const net = left(net_amount, open.net);
  const openTaxable = rupees(left(taxable_amount, open.taxable));
  const taxable = paise(taxableLeft(rupees(net), openTaxable, billed.tax_rate, billed.is_igst === 1));
  return {
    left: units(open.quantity),
    unit_price: priceForAll(taxable, open.quantity),
    included_unit_price: priceForAll(net, open.quantity),
  };
}

/** All of the goods together come back at the amount to the paisa. */
function priceForAll(amountPaise: number, quantityMilli: number): number {
  return priceForTotal(rupees(amountPaise), units(quantityMilli));
}
