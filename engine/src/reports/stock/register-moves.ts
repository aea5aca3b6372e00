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
  const { period, items, pool, namesSales } = choice;
  // Without an id to look for, the database doesn't look: a condition beside it would come after the search.
  const named = (id: string) => (namesSales ? id : `iif(move.kind = 'sales', NULL, ${id})`);
  // The plus takes the days one after the other: the bills of one day lie together, those of one item everywhere.
  return rows<RegisterMove>(
    database,
    `SELECT move.item, move.date, move.kind, move.quantity, move.source_type = 'transfer' AS isTransfer,
       coalesce(bill.id, '') AS invoice_id,
       coalesce(bill.invoice_number, nullif(goods.document_reference, ''), goods.reference, '') AS number,
       coalesce(bill.invoice_date, move.date) AS document_date,
       coalesce(nullif(party.name, ''),
         (SELECT display_name FROM accounts_master WHERE id = ${named('move.party_account')}),
         goods.party_name, '') AS party,
       coalesce(party.place, '') AS place, coalesce(batch.id, '') AS batch, coalesce(batch.number, '') AS batch_number,
       coalesce(batch.manufacturing_date, '') AS manufactured, coalesce(batch.expiry_date, '') AS expiry
     FROM ${journalOf(pool)} move
     LEFT JOIN stock_batches batch ON batch.id = ${named('move.batch')}
     LEFT JOIN invoice_master bill ON bill.id = ${named('move.invoice')}
     LEFT JOIN invoice_party_details party ON party.id = bill.party
     LEFT JOIN inventory_movements goods
       ON goods.id = ${named("iif(move.source_type = 'inventory_movement' AND move.invoice IS NULL, move.source_id, NULL)")}
     WHERE move.date BETWEEN @start AND @end AND +move.${CHOSEN}
     ORDER BY move.item, move.date,
       CASE move.kind WHEN 'leakage' THEN 2 WHEN 'sales' THEN 1 WHEN 'purchase_returns' THEN 1 ELSE 0 END,
       move.entry, move.n`,
    { ...period, items: JSON.stringify(items) },
  );
}
