import type {
  StockLedgerEntry,
  StockLedgerMeta,
} from '@zarvo/native-contract/books/reports/stock/stock-ledger';
import { type BooksDatabase, rows, value } from '@zarvo/service/database';
import { Refusal } from '@zarvo/service/refusal';
import { units } from '../../figures/amounts';
import type { Period } from '../../figures/year-bounds';
import type { GoodsMove } from '../../journals/goods-moves';

interface Move extends Pick<StockLedgerEntry, 'date' | 'particulars' | 'invoice_number' | 'invoice_id'> {
  kind: GoodsMove['kind'];
  /** In thousandths, above zero for what comes in. */
  quantity: number;
  batch_number: string;
  manufactured: string;
  expiry: string;
}

/** Asked for only where a bill doesn't name the party. */
const OTHER_PARTICULARS = `
  (SELECT nullif(display_name, '') FROM accounts_master WHERE id = move.party_account),
  (SELECT nullif(party_name, '') FROM inventory_movements
   WHERE move.source_type = 'inventory_movement' AND id = move.source_id),
  (SELECT nullif(reason, '') FROM stock_adjustments
   WHERE move.source_type = 'adjustment' AND id = move.source_id),
  CASE WHEN move.invoice IS NOT NULL THEN 'Cash'
    WHEN move.source_type = 'adjustment' THEN iif(move.quantity < 0, 'Damage', 'Stock added')
    ELSE iif(move.quantity > 0, 'Goods received', 'Goods delivered') END`;

/** Within a day, what comes in stands before what goes out: no balance falls below zero that never was there. */
const MOVES = `
  SELECT move.date, move.kind, move.quantity, coalesce(bill.id, '') AS invoice_id,
    coalesce(bill.invoice_number, '') AS invoice_number, batch.number AS batch_number,
    batch.manufacturing_date AS manufactured, batch.expiry_date AS expiry,
    coalesce(nullif(party.name, ''), ${OTHER_PARTICULARS}) AS particulars
  FROM stock_moves move
  JOIN stock_batches batch ON batch.id = move.batch
  LEFT JOIN invoice_master bill ON bill.id = move.invoice
  LEFT JOIN invoice_party_details party ON party.id = bill.party
  WHERE move.item = @item AND move.date BETWEEN @start AND @end
  ORDER BY move.date, CASE WHEN move.kind = 'leakage' THEN 2 WHEN move.quantity < 0 THEN 1 ELSE 0 END,
    move.entry, move.n`;

export function stockLedger(
  database: BooksDatabase,
  item: string,
  period: Period,
  type: 'bill_wise' | 'summary',
): { data: StockLedgerEntry[]; meta: StockLedgerMeta } {
  if (!value(database, 'SELECT 1 FROM stock WHERE id = ?', item)) {
    throw new Refusal(404, 'This item is no longer there.');
  }
  const moves = rows<Move>(database, MOVES, { ...period, item });
  const before = 'SELECT coalesce(sum(quantity), 0) FROM stock_moves WHERE item = ? AND date < ?';
  const opening = value<number>(database, before, item, period.start) ?? 0;
  let balance = opening;
  const data = (type === 'summary' ? withDaysOfSales(moves) : moves).map(move => {
    const entry = ledgerEntry(move, balance);
    balance += move.quantity;
    return entry;
  });
  return { data, meta: { opening_stock: units(opening), closing_stock: units(balance) } };
}

/** The sales of a day stand where its first one did. */
function withDaysOfSales(moves: readonly Move[]): Move[] {
  const days = new Map<string, Move>();
  const list: Move[] = [];
  for (const move of moves) {
    const day = move.kind === 'sales' ? days.get(move.date) : undefined;
    if (day) {
      day.quantity += move.quantity;
    } else if (move.kind === 'sales') {
      const sales = { ...move, ...NO_BILL, particulars: 'Sales of the day' };
      days.set(move.date, sales);
      list.push(sales);
    } else {
      list.push(move);
    }
  }
  return list;
}

const NO_BILL = { invoice_id: '', invoice_number: '', batch_number: '', manufactured: '', expiry: '' };

function ledgerEntry(move: Move, balance: number): StockLedgerEntry {
  const { kind, quantity } = move;
  const of = (wanted: Move['kind'], moved: number) => (kind === wanted ? units(moved) : 0);
  const received = kind === 'purchases' || kind === 'sales_returns' ? quantity : 0;
  return {
    date: move.date,
    particulars: move.particulars,
    invoice_number: move.invoice_number,
    invoice_id: move.invoice_id,
    batch_number: move.batch_number,
    manufactured: move.manufactured,
    expiry: move.expiry,
    opening_stock: units(balance),
    purchase_quantity: of('purchases', quantity),
    sale_return_quantity: of('sales_returns', quantity),
    sale_quantity: of('sales', -quantity),
    purchase_return_quantity: of('purchase_returns', -quantity),
    leakage: of('leakage', -quantity),
    total: units(balance + received),
    closing_stock: units(balance + quantity),
  };
}
