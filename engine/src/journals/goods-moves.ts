/*
 * Works out the rows of the goods journal that a bill, a goods entry, an adjustment or an item's
 * opening stock gives rise to, without writing them. A bill line and the goods entries it took
 * from divide the line's count between them: each allocation covers its own stretch, and the bill
 * moves what is left. Both sides use the same helper for sign, kind and cost, so they must keep to
 * the same stretches or units would be counted twice or lost.
 */
import { type BooksDatabase, row, rows } from '@zarvo/service/database';
import { type CostedLine, costPart, lineCost, UNKNOWN_COST } from '../figures/line-cost';
import { isReceived } from '../schema/invoice-type';
import type { STOCK_KINDS } from '../schema/stock-tables';

type StockKind = (typeof STOCK_KINDS)[number];

/** One row of the journal of goods: quantities in thousandths, above zero for what comes in. */
export interface GoodsMove {
  entry: number;
  item: string;
  /** None: the item's stock without a batch. */
  batch: string | null;
  date: string;
  kind: StockKind;
  quantity: number;
  source_type: 'opening_balance' | 'invoice_item' | 'inventory_movement' | 'adjustment';
  source_id: string;
  invoice: string | null;
  party_account: string | null;
  trade_channel: string;
  /**
   * Both costs are null where the cost is unknown, which is not the same as a cost of zero.
   */
  cost_exclusive: number | null;
  cost_inclusive: number | null;
}

type StockBill = 'SIN' | 'PIN' | 'SR' | 'PR';

/**
 * The bill type alone settles the kind of a billed move, even when the goods moved earlier through
 * a goods entry.
 */
const BILL_KINDS: Record<StockBill, StockKind> = {
  SIN: 'sales',
  PIN: 'purchases',
  SR: 'sales_returns',
  PR: 'purchase_returns',
};

interface BilledLine extends CostedLine {
  line: string;
  invoice: string;
  invoice_type: StockBill;
  entry: number;
  date: string;
  party_account: string | null;
  trade_channel: string;
  item: string;
  batch: string | null;
  quantity: number;
}

/**
 * Shared by both queries on bill lines, so each must name its tables line and bill. The amounts,
 * tax accounts and charge shares are there for the costing of purchase lines.
 */
const LINE = `line.id AS line, line.invoice, bill.invoice_type, bill.entry, bill.date, bill.party_account,
  bill.trade_channel, line.product_id AS item, line.batch_id AS batch, line.quantity, line.taxable_amount,
  line.net_amount, line.cgst_amount, line.sgst_amount, line.igst_amount, line.cgst_account, line.sgst_account,
  line.igst_account, line.added, line.added_tax, line.deducted`;

/** Units of a line that moved on the day of the goods entries it bills, and not on the bill's. */
const TAKEN = 'SELECT total(quantity) FROM invoice_goods_allocations WHERE invoice_item = line.id';

/** What a bill moves itself: lines without goods, charges and notes move nothing. */
export function invoiceMoves(database: BooksDatabase, invoice: string): GoodsMove[] {
  // A line's own stretch starts where its allocations end: with 7000 billed and 4000 taken, it
  // runs from 4000 to 7000 and the bill moves 3000. A line taken in full yields a row of zero.
  const lines = rows<BilledLine & { taken: number }>(
    database,
    `SELECT ${LINE}, (${TAKEN}) AS taken
     FROM invoice_items line JOIN invoice_master bill ON bill.id = line.invoice
     WHERE line.invoice = ? AND bill.invoice_type IN ('SIN', 'PIN', 'SR', 'PR')
       AND line.line_type = 'ITEM' AND line.product_id IS NOT NULL AND line.calculation_mode <> 'amount'
     ORDER BY line.position`,
    invoice,
  );
  return lines.map(line => ({
    ...billedMove(line, line.taken, line.quantity),
    entry: line.entry,
    date: line.date,
    source_type: 'invoice_item',
    source_id: line.line,
  }));
}

interface StoredMovement {
  entry: number;
  item: string;
  batch: string;
  party_account: string | null;
  business_purpose: string;
  date: string;
  quantity: number;
}

/**
 * Goods in or out move on their own day: one row for each bill line that took from them, with that bill's kind,
 * party and share of its cost, and one for what no bill has taken yet.
 */
export function movementMoves(
  database: BooksDatabase,
  id: string,
  deletedInvoice: string | null,
): GoodsMove[] {
  const goods = row<StoredMovement>(
    database,
    `SELECT entry, product AS item, stock_batch AS batch, party_account, business_purpose, movement_date AS date,
       quantity_change AS quantity
     FROM inventory_movements WHERE id = ?`,
    id,
  );
  // An entry that is no longer stored moves nothing, so replacing its rows with this result clears
  // them.
  if (!goods) return [];
  // IS NOT also works with null: with no deleted bill every taking counts, where <> would match
  // none. taken_before adds up the line's earlier allocations by id, so takings of 4000 and then
  // 2000 cover 0 to 4000 and 4000 to 6000.
  const takings = rows<BilledLine & { taken: number; taken_before: number }>(
    database,
    `SELECT ${LINE}, taken.quantity AS taken,
       (SELECT total(quantity) FROM invoice_goods_allocations
        WHERE invoice_item = line.id AND id < taken.id) AS taken_before
     FROM invoice_goods_allocations taken
     JOIN invoice_items line ON line.id = taken.invoice_item
     JOIN invoice_master bill ON bill.id = line.invoice
     WHERE taken.movement = ? AND line.invoice IS NOT ?
     ORDER BY bill.entry, line.position, taken.id`,
    id,
    deletedInvoice,
  );

  const own = {
    entry: goods.entry,
    item: goods.item,
    batch: goods.batch,
    date: goods.date,
    source_type: 'inventory_movement',
    source_id: id,
  } as const;
  // The order of the spreads matters: the entry's own item, batch and date must win over those of
  // the bill line, because these goods moved with the entry.
  const billed = takings.map(line => ({
    ...billedMove(line, line.taken_before, line.taken_before + line.taken),
    ...own,
  }));
  // Takings carry the sign of their bill, so this works both ways: 10000 in with 4000 billed
  // leaves 6000, and -10000 with -4000 billed leaves -6000.
  const rest = goods.quantity - billed.reduce((sum, move) => sum + move.quantity, 0);
  return [
    ...billed,
    {
      ...own,
      kind: unbilledKind(goods),
      quantity: rest,
      invoice: null,
      party_account: goods.party_account,
      trade_channel: '',
      ...UNKNOWN_COST,
    },
  ];
}

export function adjustmentMoves(database: BooksDatabase, id: string): GoodsMove[] {
  const found = rows<Pick<GoodsMove, 'entry' | 'item' | 'batch' | 'date' | 'quantity'>>(
    database,
    `SELECT entry, product AS item, stock_batch AS batch, adjustment_date AS date, quantity_change AS quantity
     FROM stock_adjustments WHERE id = ?`,
    id,
  );
  // An adjustment is leakage whatever its sign, and its quantity is passed on as stored.
  return found.map(row => ({
    ...row,
    ...UNKNOWN_COST,
    kind: 'leakage',
    source_type: 'adjustment',
    source_id: id,
    invoice: null,
    party_account: null,
    trade_channel: '',
  }));
}

export function openingMoves(database: BooksDatabase, item: string): GoodsMove[] {
  const lots = rows<Pick<GoodsMove, 'batch' | 'quantity' | 'cost_exclusive' | 'cost_inclusive'>>(
    database,
    `SELECT batch, quantity, cost_exclusive, cost_inclusive FROM inventory_opening_lots
     WHERE item = ? ORDER BY id`,
    item,
  );
  // Entry 0 and an empty date sort ahead of dated moves. All lots share the item as their source,
  // so they can only be replaced together.
  return lots.map(lot => ({
    ...lot,
    entry: 0,
    item,
    date: '',
    kind: 'opening',
    source_type: 'opening_balance',
    source_id: item,
    invoice: null,
    party_account: null,
    trade_channel: '',
  }));
}

/** The units of a bill line from one to another of its count, with the part of its cost that falls to them. */
function billedMove(line: BilledLine, from: number, to: number) {
  // Received goods count upwards and the others downwards: the stretch 0 to 4000 gives 4000 on a
  // purchase and -4000 on a sale. Only purchase bills bring a cost.
  const incoming = isReceived(line.invoice_type);
  return {
    item: line.item,
    batch: line.batch,
    kind: BILL_KINDS[line.invoice_type],
    quantity: incoming ? to - from : from - to,
    invoice: line.invoice,
    party_account: line.party_account,
    trade_channel: line.trade_channel,
    ...(line.invoice_type === 'PIN' ? costPart(lineCost(line), from, to, line.quantity) : UNKNOWN_COST),
  };
}

/**
 * With no bill to go by, the direction and the word 'return' in the purpose decide: goods that
 * come in as a return are a sales return, and goods that go out as one a purchase return.
 */
function unbilledKind(goods: StoredMovement): StockKind {
  const returned = goods.business_purpose.includes('return');
  if (goods.quantity > 0) return returned ? 'sales_returns' : 'purchases';
  return returned ? 'purchase_returns' : 'sales';
}
