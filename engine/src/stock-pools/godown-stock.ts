import type { Godown, GodownStock } from '@zarvo/native-contract/books/stock-pools/stock-pools';
import { type BooksDatabase, rows, tuples } from '@zarvo/service/database';
import { units } from '../figures/amounts';

interface PlacedStock {
  product: string;
  location: string;
  incoming: number;
  quantity: number;
  /** The last bill that used the godown for the item; 0 for none. */
  last: number;
}

/** Allocations carry no sign: the moves of the entry that they place tell whether its goods came or went. */
const PLACED = `
  SELECT move.item AS product, placed.location, move.quantity > 0 AS incoming, sum(placed.quantity) AS quantity,
    max(iif(placed.source_type = 'invoice_item', move.entry, 0)) AS last
  FROM inventory_stock_allocations placed
  JOIN stock_moves move ON move.n = (
    SELECT n FROM stock_moves WHERE source_id = placed.source_id AND source_type = placed.source_type LIMIT 1)
  WHERE placed.location IS NOT NULL AND NOT (placed.source_type = 'invoice_item' AND move.invoice IS @exclude)
  GROUP BY move.item, placed.location, incoming`;

const TRANSFERRED = `
  SELECT product, to_location AS location, 1 AS incoming, sum(quantity) AS quantity, 0 AS last
  FROM inventory_stock_transfers WHERE to_location IS NOT NULL GROUP BY product, to_location
  UNION ALL
  SELECT product, from_location, 0, sum(quantity), 0
  FROM inventory_stock_transfers WHERE from_location IS NOT NULL GROUP BY product, from_location`;

/** What lies in each godown and in none, without the bill that is being changed. */
export function godownStock(database: BooksDatabase, excludedInvoice: string): GodownStock {
  const locations = rows<Godown>(database, 'SELECT id, code, name FROM godowns ORDER BY name, id');
  const answer: GodownStock = { locations, balances: [], last_inward: {}, last_outward: {} };
  if (!locations.length) return answer;

  const exclude = excludedInvoice || null;
  const placed = [
    ...rows<PlacedStock>(database, PLACED, { exclude }),
    ...rows<PlacedStock>(database, TRANSFERRED),
  ];
  const unplaced = new Map(
    tuples<[string, number]>(
      database,
      `SELECT item, sum(quantity) FROM stock_moves
       WHERE NOT (source_type = 'invoice_item' AND invoice IS ?) GROUP BY item`,
      exclude,
    ),
  );
  const balances = new Map<string, Map<string, number>>([['', unplaced]]);
  for (const { product, location, incoming, quantity } of placed) {
    const signed = incoming ? quantity : -quantity;
    const godown = balances.get(location) ?? new Map<string, number>();
    balances.set(location, godown);
    godown.set(product, (godown.get(product) ?? 0) + signed);
    unplaced.set(product, (unplaced.get(product) ?? 0) - signed);
  }
  for (const [location, products] of balances) {
    for (const [product, quantity] of products) {
      if (quantity) answer.balances.push({ product, location, quantity: units(quantity) });
    }
  }
  for (const { product, location, incoming, last } of placed.toSorted((a, b) => a.last - b.last)) {
    if (last) answer[incoming ? 'last_inward' : 'last_outward'][product] = location;
  }
  return answer;
}
