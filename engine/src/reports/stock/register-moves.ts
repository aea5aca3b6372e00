import { type BooksDatabase, tuples, values } from '@zarvo/service/database';
import { groupBy } from '@zarvo/values/group-by';
import { compareCodeOrder } from '@zarvo/values/text-order';
import { goodsNumberInSql } from '../../figures/goods-number';
import { POOL_MOVES } from '../../figures/pool-period';
import type { Period } from '../../figures/year-bounds';

/** A movement of goods with what a register says of it. */
export interface RegisterMove {
  date: string;
  kind: 'purchases' | 'sales_returns' | 'sales' | 'purchase_returns' | 'leakage';
  /** In thousandths, above zero for what comes in. */
  quantity: number;
  /** The numbers of its document and of the movement itself, which tell what was saved first. */
  entry: number;
  n: number;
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
  /** What is told of a sale: registers that have all sales of a day in one row need not ask for any. */
  namesSales: false | 'bills' | 'buyers';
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

/**
 * Gives the movements of an item day by day: what came in stands before what went out, and this before damage. Those of
 * all items at once would hold up the memory for longer than the database takes.
 */
export function registerMoves(database: BooksDatabase, choice: MoveChoice): (item: string) => RegisterMove[] {
  const moves = groupBy(namedMoves(database, choice), move => move.item);
  const sales = choice.pool === 'all' ? salesOnBills(database, choice) : () => [];
  return item => [...(moves.get(item) ?? []), ...sales(item)].sort(compareMoves);
}

const RANKS = { purchases: 0, sales_returns: 0, sales: 1, purchase_returns: 1, leakage: 2 } as const;

function compareMoves(a: RegisterMove, b: RegisterMove): number {
  return compareCodeOrder(a.date, b.date) || RANKS[a.kind] - RANKS[b.kind] || a.entry - b.entry || a.n - b.n;
}

/** The plus takes the days one after the other: the bills of one day lie together, those of one item everywhere. */
const MOVES_BY_DAY = `move.date BETWEEN @start AND @end AND +move.${CHOSEN}`;

/** The index of the items tells which they are without reading any sale, and their numbers put them in order again. */
const MOVES_BUT_SALES = `
  SELECT n FROM stock_moves WHERE ${CHOSEN} AND date BETWEEN @start AND @end AND kind <> 'sales'`;

/** What was sold without a bill: the entries of goods are few beside all that moves in a year. */
const SALES_WITHOUT_BILL = `
  SELECT sale.n FROM inventory_movements goods
  CROSS JOIN stock_moves sale ON sale.source_id = goods.id AND sale.source_type = 'inventory_movement'
  WHERE sale.${CHOSEN} AND sale.date BETWEEN @start AND @end AND sale.kind = 'sales'`;

/** All but the sales on bills, where these come by another way. */
function namedMoves(
  database: BooksDatabase,
  { period, items, pool, namesSales }: MoveChoice,
): (RegisterMove & { item: string })[] {
  // Without an id to look for, the database doesn't look: a condition beside it would come after the search.
  const named = (id: string) => (namesSales ? id : `iif(move.kind = 'sales', NULL, ${id})`);
  const listed = namesSales ? [MOVES_BUT_SALES, SALES_WITHOUT_BILL] : [MOVES_BUT_SALES];
  const days = values<string>(
    database,
    `SELECT json_group_array(json_object(
       'item', move.item, 'date', move.date, 'kind', move.kind, 'quantity', move.quantity, 'entry', move.entry,
       'n', move.n, 'isTransfer', move.source_type = 'transfer', 'invoice_id', coalesce(bill.id, ''),
       'number', coalesce(bill.invoice_number, ${goodsNumberInSql('goods')}, ''),
       'document_date', coalesce(bill.invoice_date, move.date),
       'party', coalesce(nullif(party.name, ''),
         (SELECT display_name FROM accounts_master WHERE id = ${named('move.party_account')}),
         goods.party_name, ''),
       'place', coalesce(party.place, ''), 'batch', coalesce(batch.id, ''),
       'batch_number', coalesce(batch.number, ''), 'manufactured', coalesce(batch.manufacturing_date, ''),
       'expiry', coalesce(batch.expiry_date, '')))
     FROM ${journalOf(pool)} move
     LEFT JOIN stock_batches batch ON batch.id = ${named('move.batch')}
     LEFT JOIN invoice_master bill ON bill.id = ${named('move.invoice')}
     LEFT JOIN invoice_party_details party ON party.id = bill.party
     LEFT JOIN inventory_movements goods
       ON goods.id = ${named("iif(move.source_type = 'inventory_movement' AND move.invoice IS NULL, move.source_id, NULL)")}
     WHERE ${pool === 'all' ? `move.n IN (${listed.join(' UNION ALL ')})` : MOVES_BY_DAY}
     GROUP BY move.date`,
    { ...period, items: JSON.stringify(items) },
  );
  return days.flatMap(day => JSON.parse(day));
}

/**
 * Sales are nine of ten movements: they are read from their index alone, and their bills only where these are named. A
 * list for each item is read several times as fast as a hundred thousand rows.
 */
function salesOnBills(
  database: BooksDatabase,
  { period, items, namesSales }: MoveChoice,
): (item: string) => RegisterMove[] {
  const asked = { ...period, items: JSON.stringify(items) };
  const sales = new Map(tuples<[item: string, sales: string]>(database, SALES[namesSales || 'none'], asked));
  const batches = namesSales
    ? new Map(tuples<[item: string, batches: string]>(database, BATCHES, asked))
    : null;
  return item => {
    const sold: Sale[] = JSON.parse(sales.get(item) ?? '[]');
    const batchesOfItem: Record<string, BatchTexts> = JSON.parse(batches?.get(item) ?? '{}');
    return sold.map(
      ([date, quantity, entry, n, batch = '', invoice_id = '', number = '', party = '', place = '']) => {
        const [batch_number, manufactured, expiry] = batchesOfItem[batch] ?? NO_BATCH;
        return {
          date,
          kind: 'sales',
          quantity,
          entry,
          n,
          isTransfer: 0,
          invoice_id,
          number,
          document_date: date,
          party,
          place,
          batch,
          batch_number,
          manufactured,
          expiry,
        };
      },
    );
  };
}

type Sale = [
  date: string,
  quantity: number,
  entry: number,
  n: number,
  batch?: string,
  invoice_id?: string,
  number?: string,
  party?: string,
  place?: string,
];

const salesWith = (more: string, joins: string) => `
  SELECT move.item, json_group_array(json_array(move.date, move.quantity, move.entry, move.n ${more}))
  FROM stock_moves move INDEXED BY stock_moves_by_item ${joins}
  WHERE move.${CHOSEN} AND move.kind = 'sales' AND move.date BETWEEN @start AND @end GROUP BY move.item`;

const OF_BILL = ', move.batch, bill.id, bill.invoice_number';
const BILL = 'JOIN invoice_master bill ON bill.entry = move.entry';

const SALES = {
  none: salesWith('', ''),
  bills: salesWith(OF_BILL, BILL),
  buyers: salesWith(
    `${OF_BILL}, coalesce(nullif(party.name, ''),
       (SELECT display_name FROM accounts_master WHERE id = bill.party_account), ''), party.place`,
    `${BILL} JOIN invoice_party_details party ON party.id = bill.party`,
  ),
};

type BatchTexts = [number: string, manufactured: string, expiry: string];

const NO_BATCH: BatchTexts = ['', '', ''];

const BATCHES = `
  SELECT item, json_group_object(id, json_array(number, manufacturing_date, expiry_date))
  FROM stock_batches WHERE ${CHOSEN} GROUP BY item`;
