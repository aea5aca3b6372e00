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

type Tuple = [item: string, location: string, quantity: number, lastInward: number, lastOutward: number];

/** Allocations carry no sign: the goods of their entry tell whether they came or went. A bill line moves them once. */
const BILLED = `
  SELECT move.item, placed.location, sum(iif(move.quantity > 0, placed.quantity, -placed.quantity)),
    max(iif(move.quantity > 0, move.entry, 0)), max(iif(move.quantity < 0, move.entry, 0))
  FROM inventory_stock_allocations placed
  CROSS JOIN stock_moves move ON move.source_id = placed.source_id AND move.source_type = placed.source_type
  WHERE placed.source_type = 'invoice_item' AND placed.location IS NOT NULL AND move.date < @before
    AND move.invoice IS NOT @excluded
  GROUP BY move.item, placed.location`;

/** Opening stock of several batches, and goods that bills took from, have several rows in the journal. */
const OTHERS = `
  SELECT item, location, sum(sign(moved) * quantity), 0, 0
  FROM (
    SELECT placed.location, placed.quantity, min(move.item) AS item, sum(move.quantity) AS moved
    FROM inventory_stock_allocations placed
    CROSS JOIN stock_moves move ON move.source_id = placed.source_id AND move.source_type = placed.source_type
    WHERE placed.source_type <> 'invoice_item' AND placed.location IS NOT NULL AND move.date < @before
    GROUP BY placed.id)
  GROUP BY item, location`;

const TRANSFERRED = `
  SELECT product, to_location, sum(quantity), 0, 0 FROM inventory_stock_transfers
  WHERE to_location IS NOT NULL AND transfer_date < @before GROUP BY product, to_location
  UNION ALL
  SELECT product, from_location, -sum(quantity), 0, 0 FROM inventory_stock_transfers
  WHERE from_location IS NOT NULL AND transfer_date < @before GROUP BY product, from_location`;

/** All stock by item and godown; what no godown holds makes up the item's total. */
export function godownBalances(database: BooksDatabase, choice: BalanceChoice = {}): GodownBalance[] {
  const before = choice.before ?? '~';
  const excluded = choice.excludedInvoice || null;
  const balances = new Map<string, GodownBalance>();
  const add = (item: string, location: string, quantity: number): GodownBalance => {
    const key = `${item} ${location}`;
    const known = balances.get(key);
    if (known) {
      known.quantity += quantity;
      return known;
    }
    const balance = { item, location, quantity, lastInward: 0, lastOutward: 0 };
    balances.set(key, balance);
    return balance;
  };

  for (const [item, quantity] of stockOf(database, before, excluded)) add(item, '', quantity);
  const placed = [
    ...tuples<Tuple>(database, BILLED, { before, excluded }),
    ...tuples<Tuple>(database, OTHERS, { before }),
    ...tuples<Tuple>(database, TRANSFERRED, { before }),
  ];
  for (const [item, location, quantity, lastInward, lastOutward] of placed) {
    const balance = add(item, location, quantity);
    balance.lastInward = Math.max(balance.lastInward, lastInward);
    balance.lastOutward = Math.max(balance.lastOutward, lastOutward);
    add(item, '', -quantity);
  }
  return [...balances.values()];
}

/** The bill is taken off afterwards: the sums of all items come from an index that doesn't know bills. */
function stockOf(database: BooksDatabase, before: string, excluded: string | null): [string, number][] {
  const sums = tuples<[string, number]>(
    database,
    'SELECT item, sum(quantity) FROM stock_moves INDEXED BY stock_moves_by_item WHERE date < ? GROUP BY item',
    before,
  );
  if (!excluded) return sums;
  const own = tuples<[string, number]>(
    database,
    `SELECT item, -sum(quantity) FROM stock_moves
     WHERE invoice = ? AND source_type = 'invoice_item' AND date < ? GROUP BY item`,
    excluded,
    before,
  );
  return [...sums, ...own];
}
