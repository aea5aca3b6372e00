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

const ENTRY =
  'move.source_id = placed.source_id AND move.source_type = placed.source_type AND move.date < @before';

/**
 * Allocations carry no sign: the goods of their entry tell whether they came or went. A bill line has one row in the
 * journal; opening stock of several batches, and goods that bills took from, may have more. All stock of an item
 * stands under no godown first.
 */
const PARTS = `
  SELECT move.item, placed.location, iif(move.quantity > 0, placed.quantity, -placed.quantity) AS quantity,
    iif(move.quantity > 0, move.entry, 0) AS inward, iif(move.quantity < 0, move.entry, 0) AS outward
  FROM inventory_stock_allocations placed CROSS JOIN stock_moves move ON ${ENTRY}
  WHERE placed.source_type = 'invoice_item' AND placed.location IS NOT NULL AND move.invoice IS NOT @excluded
  UNION ALL
  SELECT (SELECT item FROM stock_moves move WHERE ${ENTRY}), location,
    quantity * (SELECT sign(total(quantity)) FROM stock_moves move WHERE ${ENTRY}), 0, 0
  FROM inventory_stock_allocations placed WHERE source_type <> 'invoice_item' AND location IS NOT NULL
  UNION ALL
  SELECT product, to_location, quantity, 0, 0 FROM inventory_stock_transfers
  WHERE to_location IS NOT NULL AND transfer_date < @before
  UNION ALL
  SELECT product, from_location, -quantity, 0, 0 FROM inventory_stock_transfers
  WHERE from_location IS NOT NULL AND transfer_date < @before
  UNION ALL
  SELECT * FROM (
    SELECT item, '', sum(quantity), 0, 0 FROM stock_moves INDEXED BY stock_moves_by_item
    WHERE date < @before GROUP BY item)
  UNION ALL
  SELECT item, '', -quantity, 0, 0 FROM stock_moves
  WHERE invoice = @excluded AND source_type = 'invoice_item' AND date < @before`;

const BALANCES = `
  SELECT item, location, sum(quantity), max(inward), max(outward) FROM (${PARTS})
  GROUP BY item, location HAVING item IS NOT NULL`;

type Tuple = [item: string, location: string, quantity: number, lastInward: number, lastOutward: number];

/** All stock by item and godown, each item's stock in no godown before the others. */
export function godownBalances(database: BooksDatabase, choice: BalanceChoice = {}): GodownBalance[] {
  const asked = { before: choice.before ?? '~', excluded: choice.excludedInvoice || null };
  const balances: GodownBalance[] = [];
  let unplaced: GodownBalance | undefined;
  for (const [item, location, quantity, lastInward, lastOutward] of tuples<Tuple>(
    database,
    BALANCES,
    asked,
  )) {
    const balance = { item, location, quantity, lastInward, lastOutward };
    if (unplaced?.item !== item) {
      // Goods that were only transferred have no stock of their own.
      unplaced = location ? { ...balance, location: '', quantity: 0 } : balance;
      balances.push(unplaced);
    }
    if (!location) continue;
    unplaced.quantity -= quantity;
    balances.push(balance);
  }
  return balances;
}
