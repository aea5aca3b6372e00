import { run, values } from '@zarvo/service/database';
import { yearBounds } from '../figures/year-bounds';
import type { Change } from '../writing/change';
import { adjustmentMoves, type GoodsMove, invoiceMoves, movementMoves, openingMoves } from './goods-moves';
import { plainBatch } from './plain-batch';

/** What moves goods: a bill or return, goods in or out, damage, and an item's opening stock. */
type StockDocument =
  | { kind: 'invoice'; id: string }
  | { kind: 'inventory_movement'; id: string }
  | { kind: 'adjustment'; id: string }
  /** The id is the item's. */
  | { kind: 'opening_balance'; id: string };

/** Writes the goods that a stored document moves, in place of all that it moved before. */
export function moveStock(change: Change, document: StockDocument): void {
  const { database } = change;
  switch (document.kind) {
    case 'invoice': {
      const entries = new Set([...movedEntries(change, document.id), ...takenEntries(change, document.id)]);
      removeInvoiceMoves(change, document.id);
      insertMoves(change, invoiceMoves(database, document.id));
      for (const id of entries) replaceMovement(change, id, null);
      break;
    }
    case 'inventory_movement':
      replaceMovement(change, document.id, null);
      break;
    case 'adjustment':
      replaceSource(change, document, adjustmentMoves(database, document.id));
      break;
    case 'opening_balance':
      replaceSource(change, document, openingMoves(database, document.id));
  }
}

/**
 * Takes a document's goods out of the journal, before the document itself is deleted. Goods in or out that a
 * deleted bill had taken stand unbilled again.
 */
export function unmoveStock(change: Change, document: StockDocument): void {
  if (document.kind !== 'invoice') {
    replaceSource(change, document, []);
    return;
  }
  const entries = movedEntries(change, document.id);
  removeInvoiceMoves(change, document.id);
  for (const id of entries) replaceMovement(change, id, document.id);
}

function removeInvoiceMoves(change: Change, invoice: string): void {
  run(change.database, 'DELETE FROM stock_moves WHERE invoice = ?', invoice);
}

/** Goods entries from which the bill took at its last save. */
function movedEntries(change: Change, invoice: string): string[] {
  return values<string>(
    change.database,
    `SELECT DISTINCT source_id FROM stock_moves WHERE invoice = ? AND source_type = 'inventory_movement'`,
    invoice,
  );
}

function takenEntries(change: Change, invoice: string): string[] {
  return values<string>(
    change.database,
    `SELECT DISTINCT taken.movement FROM invoice_items line
     JOIN invoice_goods_allocations taken ON taken.invoice_item = line.id WHERE line.invoice = ?`,
    invoice,
  );
}

/** Goods that came or went before the year are in its opening stock, and can only be billed. */
function replaceMovement(change: Change, id: string, deletedInvoice: string | null): void {
  const start = yearBounds(change.database).start;
  const moves = movementMoves(change.database, id, deletedInvoice).filter(move => move.date >= start);
  replaceSource(change, { kind: 'inventory_movement', id }, moves);
}

function replaceSource(change: Change, source: StockDocument, moves: GoodsMove[]): void {
  run(
    change.database,
    'DELETE FROM stock_moves WHERE source_id = ? AND source_type = ?',
    source.id,
    source.kind,
  );
  insertMoves(change, moves);
}

const COLUMNS = [
  'entry',
  'item',
  'batch',
  'date',
  'kind',
  'quantity',
  'source_type',
  'source_id',
  'invoice',
  'party_account',
  'trade_channel',
  'cost_exclusive',
  'cost_inclusive',
] as const satisfies readonly (keyof GoodsMove)[];

const INSERT = `INSERT INTO stock_moves (${COLUMNS.join(', ')}) VALUES (${COLUMNS.map(() => '?').join(', ')})`;

function insertMoves(change: Change, moves: GoodsMove[]): void {
  for (const move of moves) {
    if (move.quantity === 0) continue;
    const full = { ...move, batch: move.batch ?? plainBatch(change, move.item) };
    run(
      change.database,
      INSERT,
      COLUMNS.map(column => full[column]),
    );
  }
}
