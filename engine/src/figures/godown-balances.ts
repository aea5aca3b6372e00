import { type BooksDatabase, tuples } from '@zarvo/service/database';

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

/**
 * Allocations carry no sign: the goods of their entry tell whether they came or went. A bill line has one row in the
 * journal; opening stock of several batches, and goods that bills took from, may have more. `way` is the bill's entry,
 * below zero where the goods went: most of the time goes into sorting these rows, so that each column counts.
 */
const PARTS = `
  SELECT move.item, placed.location, placed.quantity * sign(move.quantity) AS quantity,
    move.entry * sign(move.quantity) AS way
  FROM inventory_stock_allocations placed
  CROSS JOIN stock_moves move ON move.source_id = placed.source_id AND move.source_type = 'invoice_item'
  WHERE placed.source_type = 'invoice_item' AND placed.location IS NOT NULL AND move.date < @before
    AND move.invoice IS NOT @excluded
  UNION ALL
  SELECT move.item, placed.location, placed.quantity * sign(sum(move.quantity)), 0
  FROM inventory_stock_allocations placed
  CROSS JOIN stock_moves move ON move.source_id = placed.source_id AND move.source_type = placed.source_type
  WHERE placed.source_type <> 'invoice_item' AND placed.location IS NOT NULL AND move.date < @before
  GROUP BY placed.rowid
  UNION ALL
  SELECT product, to_location, quantity, 0 FROM inventory_stock_transfers
  WHERE to_location IS NOT NULL AND transfer_date < @before
  UNION ALL
  SELECT product, from_location, -quantity, 0 FROM inventory_stock_transfers
  WHERE from_location IS NOT NULL AND transfer_date < @before`;

const PLACED = `
  SELECT item, location, sum(quantity), max(0, max(way)), max(0, -min(way)) FROM (${PARTS}) GROUP BY item, location`;

/** All stock, wherever it lies, without the lines of the excluded bill. */
const HELD = `
  SELECT item, sum(quantity) - coalesce((
    SELECT sum(quantity) FROM stock_moves own INDEXED BY stock_moves_by_invoice
    WHERE own.invoice = @excluded AND own.source_type = 'invoice_item' AND own.item = move.item AND own.date < @before), 0)
  FROM stock_moves move INDEXED BY stock_moves_by_item WHERE date < @before GROUP BY item`;

type Tuple = [item: string, location: string, quantity: number, lastInward: number, lastOutward: number];

/** All stock by item and godown; first what lies in none. */
export function godownBalances(database: BooksDatabase, choice: BalanceChoice = {}): GodownBalance[] {
  const asked = { before: choice.before ?? '~', excluded: choice.excludedInvoice || null };
  const unplaced = new Map(
    tuples<[string, number]>(database, HELD, asked).map(([item, quantity]) => [
      item,
      { item, location: '', quantity, lastInward: 0, lastOutward: 0 },
    ]),
  );
  const placed = tuples<Tuple>(database, PLACED, asked).map(
    ([item, location, quantity, lastInward, lastOutward]) => {
      // Goods that were only transferred have no stock of their own.
      const rest = unplaced.get(item) ?? { item, location: '', quantity: 0, lastInward: 0, lastOutward: 0 };
      unplaced.set(item, rest);
      rest.quantity -= quantity;
      return { item, location, quantity, lastInward, lastOutward };
    },
  );
  return [...unplaced.values(), ...placed];
}
