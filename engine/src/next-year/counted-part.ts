import { type BooksDatabase, row } from '@zarvo/service/database';
import { groupBy } from '@zarvo/values/group-by';
import { unitPrice } from '../figures/amounts';
import type { TaxMode } from '../figures/line-cost';
import { type ClosedBooks, type ClosingChoice, closeBooks } from '../reports/financial/closed-books';
import { readSetting, writeSetting } from '../settings';
import type { Change } from '../writing/change';
import { type ClosedItem, type ClosedLot, joinLots } from './closed-stock';

/** A closing stock that the next year took over, in paise, with what the goods were valued at then. */
export interface CountedStock extends Record<TaxMode, number> {
  /** The amount that was counted; null where the next year took the valuation, in place of an amount before. */
  amount: number | null;
}

// The old year keeps the count, since copies of its books are opened without the new one.
const KEY = 'taken_closing_stock';

export function countedStock(old: BooksDatabase): CountedStock | null {
  return readSetting<CountedStock>(old, KEY);
}

export function keepCountedStock(change: Change, counted: CountedStock): void {
  writeSetting(change, KEY, counted);
}

/** Takes the count out of a new year, which got it with the settings of the one before. */
export function forgetCountedStock(change: Change): void {
  if (row(change.database, 'SELECT 1 FROM settings WHERE key = ?', KEY)) change.delete('settings', KEY);
}

/** How a year is closed for the next one. What is entered late counts at the same part of its cost as all else. */
export interface YearsClosing extends ClosingChoice {
  part?: number | undefined;
}

export function countedPart(counted: CountedStock, taxMode: TaxMode): number | undefined {
  return counted.amount === null || !counted[taxMode] ? undefined : counted.amount / counted[taxMode];
}

export function closeAccounts(database: BooksDatabase, { part, ...choice }: YearsClosing): ClosedBooks {
  const valued = closeBooks(database, choice);
  if (part === undefined) return valued;
  const closingStock = Math.round(valued.closingStock * part);
  const more = closingStock - valued.closingStock;
  return {
    ...valued,
    closingStock,
    grossResult: valued.grossResult + more,
    netResult: valued.netResult + more,
  };
}

/** Values the goods at a part of their cost: all together come to that part to the paisa. */
export function atPart(stock: readonly ClosedItem[], part: number): ClosedItem[] {
  const [exclusive, inclusive] = [shares(part), shares(part)];
  return stock.map(closed => {
    const lots = closed.lots.map(lot => ({
      ...lot,
      cost_exclusive: exclusive(lot.cost_exclusive),
      cost_inclusive: inclusive(lot.cost_inclusive),
    }));
    const valued = lots.filter((_, place) => closed.lots[place]?.cost_exclusive);
    const total = (figure: 'quantity' | 'cost_exclusive') =>
      valued.reduce((sum, lot) => sum + (lot[figure] ?? 0), 0);
    return {
      ...closed,
      lots: joinFree(lots),
      price: unitPrice(total('cost_exclusive'), total('quantity')) || null,
    };
  });
}

/**
 * Gives each amount its part by the running total, as its end there less its beginning: so no paisa is lost by
 * rounding.
 */
function shares(part: number) {
  let total = 0;
  return (cost: number | null): number | null => {
    if (cost === null) return null;
    const before = Math.round(total * part);
    total += cost;
    return Math.round(total * part) - before;
  };
}

/** Joins the lots of a batch that cost nothing: those that come to nothing now, and those that were free before. */
function joinFree(lots: readonly ClosedLot[]): ClosedLot[] {
  const kindOf = ({ batch, cost_exclusive }: ClosedLot) =>
    JSON.stringify([batch, cost_exclusive && 'valued']);
  return [...groupBy(lots, kindOf).values()].flatMap(alike => {
    const [first] = alike;
    const joined = joinLots(alike);
    return first && joined.quantity ? [{ batch: first.batch, ...joined }] : [];
  });
}
