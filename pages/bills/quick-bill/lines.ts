import { addAmounts } from '@zarvo/bill-model/amounts';
import type { BillProblem } from '@zarvo/bill-model/bill-checks';
import {
  type BillLine,
  type BillTax,
  blankBillLine,
  lineUnits,
  roundQuantity,
} from '@zarvo/bill-model/bill-line';
import { lineForItem, salePrice } from '@zarvo/bill-model/item-line';
import { setLineBatch, sortBatches, splitLineByBatch } from '@zarvo/bill-model/line-batches';
import { setLineInclusiveRate, setLineUnits } from '@zarvo/bill-model/line-changes';
import type { StockItem } from '@zarvo/native-contract/books/items/items';
import { isExpired } from '@zarvo/values/batch-dates';
import { formatMoney } from '@zarvo/values/format';

/** An item of the set-up on the bill. */
export interface QuickBillEntry {
  /** The item's id. */
  product: string;
  units: number;
  /** The rate with GST. */
  rate: number;
}

type Masters = ReadonlyMap<string, StockItem>;

export function quickBillEntries(items: readonly string[], masters: Masters): QuickBillEntry[] {
  return items.flatMap(product => {
    const item = masters.get(product);
    return item?.entry_type === 'ITEM' ? { product, units: 0, rate: salePrice(item).included } : [];
  });
}

/** The units one step up or down, to the next whole number, and never below none. */
export function stepUnits(units: number, step: 1 | -1): number {
  const next = step > 0 ? Math.floor(units) + 1 : Math.ceil(units) - 1;
  return Math.max(0, next);
}

/** How much of the item can be sold on that day. */
export function quickStockAvailable(
  { batches, quantity_on_hand }: Pick<StockItem, 'batches' | 'quantity_on_hand'>,
  date: string,
): number {
  if (!batches.length) return quantity_on_hand;
  return batches
    .filter(batch => batch.closing_stock > 0 && !isExpired(batch.expiry_date, date))
    .reduce((sum, { closing_stock }) => roundQuantity(sum + closing_stock), 0);
}

/** The bill's lines, one for each batch: what expires first goes first. */
export function quickBillLines(
  entries: readonly QuickBillEntry[],
  masters: Masters,
  tax: BillTax,
  date: string,
): BillLine[] {
  const lines: BillLine[] = [];
  for (const { product, units, rate } of entries) {
    const item = masters.get(product);
    if (!item || units <= 0) continue;
    const blank = blankBillLine(String(lines.length + 1));
    const priced = setLineInclusiveRate(lineForItem(blank, item, 'SIN', tax), rate, tax);
    lines.push(...spreadOverBatches(setLineUnits(priced, units, tax), tax, date));
  }
  return lines;
}

/**
 * Spreads a line over the item's batches. The last one takes all that remains, stock or not: the screen tells what is
 * short. Expired ones are only sold where the item has no other, which it tells as well.
 */
function spreadOverBatches(line: BillLine, tax: BillTax, date: string): BillLine[] {
  // The line has a batch already, since there was only one to take, or its item has none.
  if (line.batch_id || !line.batches.length) return [line];
  const sorted = sortBatches(line.batches, date);
  const fresh = sorted.filter(batch => !isExpired(batch.expiry_date, date));
  // Where all batches have expired, the save asks about them.
  const sold = fresh.length ? fresh : sorted;
  const stocked = sold.filter(({ closing_stock }) => closing_stock > 0);
  if (!stocked.length) return [setLineBatch(line, sold[0]?.id ?? '')];

  const lines: BillLine[] = [];
  let rest = line;
  for (const [index, batch] of stocked.entries()) {
    const taken = setLineBatch(rest, batch.id);
    if (index === stocked.length - 1 || lineUnits(rest) <= batch.closing_stock) return [...lines, taken];
    const nextId = String(Number(rest.id) + 1);
    const [first, remaining] = splitLineByBatch(taken, batch.closing_stock, nextId, tax);
    lines.push(first);
    rest = remaining;
  }
  return lines;
}

/**
 * Items that have another rate than usual, but no units: after one Enter too many, the units were typed onto the rate,
 * and the goods would leave without being billed.
 */
export function findUnitsOnRates(entries: readonly QuickBillEntry[], masters: Masters): BillProblem[] {
  return entries.flatMap(({ product, units, rate }) => {
    const item = masters.get(product);
    const usual = item && salePrice(item).included;
    if (!item || usual === undefined || units > 0 || rate === usual) return [];
    const change = `its rate was changed from ${formatMoney(usual)} to ${formatMoney(rate)}`;
    const text = `${item.name} has no units, but ${change}. Correct both, or save again to leave it out.`;
    return { text, at: 'rate', line: product };
  });
}

export function sellsExpired(lines: readonly BillLine[], product: string, date: string): boolean {
  return lines.some(({ product_id, expiry }) => product_id === product && isExpired(expiry, date));
}

export function quickProductTotal(lines: readonly BillLine[], product: string): number {
  return lines
    .filter(({ product_id }) => product_id === product)
    .reduce((sum, { net_amount }) => addAmounts(sum, net_amount), 0);
}
