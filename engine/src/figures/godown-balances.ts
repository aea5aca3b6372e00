import { type BooksDatabase, tuples, value } from '@zarvo/service/database';

/** What lies of an item in one godown, in thousandths of a unit. */
export interface GodownBalance {
  item: string;
  /** Empty for stock in no godown. */
  location: string;
  quantity: number;
  /** The last bills that brought the item there and took it away; 0 for none. */
  lastInward: number;
  lastOutward: number;
}

interface BalanceChoice {
  /** Only what is dated earlier; all of the year without it. */
  before?: string;
  /** A bill under edit, whose own lines don't count. */
  excludedInvoice?: string;
}

/** Sums of the placements in the order of their index; together with the transfers they would have to be sorted. */
const PLACED = `
  SELECT item, location, sum(moved), max(0, max(way)), max(0, -min(way))
  FROM inventory_stock_allocations INDEXED BY allocations_by_item
  WHERE location IS NOT NULL AND date < @before AND way NOT IN (@entry, -@entry) GROUP BY item, location`;

const TRANSFERRED = `
  SELECT product, to_location, quantity, 0, 0 FROM inventory_stock_transfers
  WHERE to_location IS NOT NULL AND transfer_date < @before
  UNION ALL
  SELECT product, from_location, -quantity, 0, 0 FROM inventory_stock_transfers
  WHERE from_location IS NOT NULL AND transfer_date < @before`;

/** All stock, wherever it lies, without the lines of the excluded bill. */
const HELD = `
  SELECT item, sum(quantity) - coalesce((
    SELECT sum(quantity) FROM stock_moves own INDEXED BY stock_moves_by_invoice
    WHERE own.invoice = @excluded AND own.source_type = 'invoice_item' AND own.item = move.item AND own.date < @before), 0)
  FROM stock_moves move INDEXED BY stock_moves_by_item WHERE date < @before GROUP BY item`;

type Tuple = [item: string, location: string, quantity: number, lastInward: number, lastOutward: number];

/** All stock by item and godown; first what lies in none. */
export function godownBalances(database: BooksDatabase, choice: BalanceChoice = {}): GodownBalance[] {
  const excluded = choice.excludedInvoice || null;
  const entry =
    value<number>(database, 'SELECT entry FROM invoice_master WHERE id = ?', excluded) ??
    Number.MAX_SAFE_INTEGER;
  const before = choice.before ?? '~';
  const unplaced = new Map<string, GodownBalance>();
  const placed = new Map<string, GodownBalance>();
  for (const [item, quantity] of tuples<[string, number]>(database, HELD, { before, excluded })) {
    unplaced.set(item, { item, location: '', quantity, lastInward: 0, lastOutward: 0 });
  }
  for (const [item, location, quantity, lastInward, lastOutward] of [
    ...tuples<Tuple>(database, PLACED, { before, entry }),
    ...tuples<Tuple>(database, TRANSFERRED, { before }),
  ]) {
    // Goods that were only transferred have no stock of their own.
    const rest = unplaced.get(item) ?? { item, location: '', quantity: 0, lastInward: 0, lastOutward: 0 };
    unplaced.set(item, rest);
    rest.quantity -= quantity;
    const place = `${item} ${location}`;
    const known = placed.get(place);
    if (known) known.quantity += quantity;
    else placed.set(place, { item, location, quantity, lastInward, lastOutward });
  }
  return [...unplaced.values(), ...placed.values()];
}
