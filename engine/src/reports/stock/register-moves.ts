import { type BooksDatabase, rows, tuples } from '@zarvo/service/database';
import { POOL_MOVES } from '../../figures/pool-period';
import type { Period } from '../../figures/year-bounds';

/** A movement of goods with what a register says of it. */
export interface RegisterMove {
  item: string;
  date: string;
  kind: 'purchases' | 'sales_returns' | 'sales' | 'purchase_returns' | 'leakage';
  /** In thousandths, above zero for what comes in. */
  quantity: number;
  isTransfer: 0 | 1;
  invoice_id: string;
  number: string;
  document_date: string;
  party: string;
  place: string;
  batch: string;
  batch_number: string;
  manufactured: string;
  expiry: string;
}

/** The retail pool's part of the journal: a transfer comes like a purchase and goes like one that is returned. */
const RETAIL_MOVES = `(
  SELECT item, date, quantity, entry, n, source_type, source_id, invoice, party_account, batch,
    CASE kind WHEN 'transfer_in' THEN 'purchases' WHEN 'transfer_out' THEN 'purchase_returns' ELSE kind END AS kind
  FROM ${POOL_MOVES} WHERE pool = 'retail')`;

export interface MoveChoice {
  period: Period;
  items: readonly string[];
  pool: 'all' | 'retail';
  /** Registers that have all sales of a day in one row need not ask who bought. */
  namesSales: boolean;
}

const CHOSEN = 'item IN (SELECT value FROM json_each(@items))';
const journalOf = (pool: MoveChoice['pool']) => (pool === 'retail' ? RETAIL_MOVES : 'stock_moves');

/** What there was of each item before the period, in thousandths. */
export function openingStock(
  database: BooksDatabase,
  { period, items, pool }: MoveChoice,
): ReadonlyMap<string, number> {
  const sql = `SELECT item, sum(quantity) FROM ${journalOf(pool)} WHERE date < @start AND ${CHOSEN} GROUP BY item`;
  const chosen = { start: period.start, items: JSON.stringify(items) };
  return new Map(tuples<[string, number]>(database, sql, chosen));
}

/** Item by item and day by day; what came in stands before what went out, and this before damage. */
export function registerMoves(database: BooksDatabase, choice: MoveChoice): RegisterMove[] {
  const { pool, namesSales } = choice;
  if (namesSales || pool === 'retail') return namedMoves(database, choice, 'all');
  // Sales are nine of ten movements: where nothing is said of them, their days are enough.
  return merged(namedMoves(database, choice, 'unsold'), dailySales(database, choice));
}

interface OrderedMove extends RegisterMove {
  /** Movements of a day by kind, and then by the order in which their documents were first saved. */
  rank: number;
  entry: number;
}

const RANKS = { purchases: 0, sales_returns: 0, sales: 1, purchase_returns: 1, leakage: 2 } as const;
const RANK = `CASE move.kind ${Object.entries(RANKS)
  .map(([kind, rank]) => `WHEN '${kind}' THEN ${rank}`)
  .join(' ')} END`;

function namedMoves(
  database: BooksDatabase,
  { period, items, pool, namesSales }: MoveChoice,
  kinds: 'all' | 'unsold',
): OrderedMove[] {
  // Without an id to look for, the database doesn't look: a condition beside it would come after the search.
  const named = (id: string) => (namesSales ? id : `iif(move.kind = 'sales', NULL, ${id})`);
  // The plus takes the days one after the other: the bills of one day lie together, those of one item everywhere.
  return rows<OrderedMove>(
    database,
    `SELECT move.item, move.date, move.kind, move.quantity, move.source_type = 'transfer' AS isTransfer,
       coalesce(bill.id, '') AS invoice_id,
       coalesce(bill.invoice_number, nullif(goods.document_reference, ''), goods.reference, '') AS number,
       coalesce(bill.invoice_date, move.date) AS document_date,
       coalesce(nullif(party.name, ''),
         (SELECT display_name FROM accounts_master WHERE id = ${named('move.party_account')}),
         goods.party_name, '') AS party,
       coalesce(party.place, '') AS place, coalesce(batch.id, '') AS batch, coalesce(batch.number, '') AS batch_number,
       coalesce(batch.manufacturing_date, '') AS manufactured, coalesce(batch.expiry_date, '') AS expiry,
       ${RANK} AS rank, move.entry
     FROM ${journalOf(pool)} move
     LEFT JOIN stock_batches batch ON batch.id = ${named('move.batch')}
     LEFT JOIN invoice_master bill ON bill.id = ${named('move.invoice')}
     LEFT JOIN invoice_party_details party ON party.id = bill.party
     LEFT JOIN inventory_movements goods
       ON goods.id = ${named("iif(move.source_type = 'inventory_movement' AND move.invoice IS NULL, move.source_id, NULL)")}
     WHERE move.date BETWEEN @start AND @end AND +move.${CHOSEN} ${kinds === 'unsold' ? "AND move.kind <> 'sales'" : ''}
     ORDER BY move.item, move.date, rank, move.entry, move.n`,
    { ...period, items: JSON.stringify(items) },
  );
}

/** What was sold of each item on each day, in the place of the day's first sale. */
function dailySales(database: BooksDatabase, { period, items }: MoveChoice): OrderedMove[] {
  // A list for each item is read several times as fast as a hundred thousand rows.
  const sold = tuples<[item: string, sales: string]>(
    database,
    `SELECT item, json_group_array(json_array(date, quantity, entry)) FROM stock_moves INDEXED BY stock_moves_by_item
     WHERE kind = 'sales' AND date BETWEEN @start AND @end GROUP BY item ORDER BY item`,
    period,
  );
  const chosen = new Set(items);
  const days: OrderedMove[] = [];
  for (const [item, sales] of sold) {
    if (!chosen.has(item)) continue;
    let day: OrderedMove | undefined;
    for (const [date, quantity, entry] of JSON.parse(sales) as [string, number, number][]) {
      if (day?.date === date) {
        day.quantity += quantity;
        day.entry = Math.min(day.entry, entry);
      } else {
        day = namelessSale(item, date, quantity, entry);
        days.push(day);
      }
    }
  }
  return days;
}

function namelessSale(item: string, date: string, quantity: number, entry: number): OrderedMove {
  return {
    item,
    date,
    kind: 'sales',
    quantity,
    isTransfer: 0,
    invoice_id: '',
    number: '',
    document_date: date,
    party: '',
    place: '',
    batch: '',
    batch_number: '',
    manufactured: '',
    expiry: '',
    rank: RANKS.sales,
    entry,
  };
}

/** Two lists in this order as one. */
function merged(some: readonly OrderedMove[], others: readonly OrderedMove[]): OrderedMove[] {
  const list: OrderedMove[] = [];
  let next = 0;
  for (const move of some) {
    for (let other = others[next]; other && isBefore(other, move); other = others[next]) {
      list.push(other);
      next += 1;
    }
    list.push(move);
  }
  return list.concat(others.slice(next));
}

function isBefore(a: OrderedMove, b: OrderedMove): boolean {
  if (a.item !== b.item) return a.item < b.item;
  if (a.date !== b.date) return a.date < b.date;
  return a.rank === b.rank ? a.entry < b.entry : a.rank < b.rank;
}
