import { type BooksDatabase, rows } from '@zarvo/service/database';
import { formatDate } from '@zarvo/values/format';
import type { Change, Row } from '../change';
import { removeUnusedBatches } from '../documents/item-batch';
import { units } from '../figures/amounts';
import { takeEntry } from '../figures/take-number';
import { yearBounds } from '../figures/year-bounds';
import { carryBatch, deletedRecords } from './carry-records';
import { accountOfNewYear } from './open-accounts';
import { itemOfNewYear } from './open-stock';

interface Goods extends Row {
  id: string;
  entry: number;
  movement_date: string;
  document_reference: string;
  product: string;
  party_account: string | null;
  stock_batch: string;
  quantity_change: number;
  case_quantity: number;
}

/** With what bills took of them. */
const GOODS = `SELECT goods.*, (SELECT total(quantity) FROM invoice_goods_allocations WHERE movement = goods.id) AS taken
  FROM inventory_movements goods`;

/** Goods that wait for their bill, with no more than what is left to be billed. */
function openGoods(old: BooksDatabase): Goods[] {
  const open = rows<Goods & { taken: number }>(
    old,
    `SELECT * FROM (${GOODS}) WHERE abs(quantity_change) > taken ORDER BY entry`,
  );
  return open.map(({ taken, ...goods }) => {
    const left = goods.quantity_change - Math.sign(goods.quantity_change) * taken;
    const case_quantity = Math.round((goods.case_quantity * left) / goods.quantity_change);
    return { ...goods, quantity_change: left, case_quantity };
  });
}

/**
 * Goods that wait for their bill, under their old date: they are in the opening stock already, and only the bill is
 * still to come. Cheques that the bank hasn't paid yet.
 */
export function carryOpenEnds(
  change: Change,
  old: BooksDatabase,
): { openGoods: number; openCheques: number } {
  const open = openGoods(old);
  for (const goods of open) {
    const stock_batch = carryBatch(change, old, goods.stock_batch, goods.product);
    change.insert('inventory_movements', { ...goods, stock_batch });
  }
  const cheques = rows<Row>(
    old,
    "SELECT * FROM issued_cheques WHERE cleared_date = '' AND cancelled_date = ''",
  );
  for (const cheque of cheques) change.insert('issued_cheques', cheque);
  return { openGoods: open.length, openCheques: cheques.length };
}

interface Cheque extends Row {
  id: string;
  bank_account: string;
  payee_account: string;
  cheque_number: string;
  cleared_date: string;
  cancelled_date: string;
  payment_voucher: string | null;
}

/** What the bank has paid in the old year since must not be paid by the new one's list again. */
export function renewCheques(change: Change, old: BooksDatabase): string[] {
  const notices: string[] = [];
  const all = 'SELECT * FROM issued_cheques ORDER BY issued_date, id';
  const own = new Map(rows<Cheque>(change.database, all).map(cheque => [cheque.id, cheque]));
  for (const cheque of rows<Cheque>(old, all)) {
    const carried = own.get(cheque.id);
    if (!carried && isPending(cheque)) {
      const [bank_account = '', payee_account = ''] = [cheque.bank_account, cheque.payee_account].map(id =>
        accountOfNewYear(change, old, id, notices),
      );
      change.insert('issued_cheques', { ...cheque, bank_account, payee_account });
    } else if (carried && isPending(carried) && !isPending(cheque)) {
      change.delete('issued_cheques', cheque.id);
    } else if (carried?.payment_voucher && cheque.payment_voucher) {
      notices.push(
        `Cheque ${cheque.cheque_number} was cleared in both years, and its payment counts twice: reopen it in one of them.`,
      );
    }
  }
  return notices;
}

function isPending({ cleared_date, cancelled_date }: Cheque): boolean {
  return cleared_date === '' && cancelled_date === '';
}

/** The goods that wait for their bill are those that the old year has left by now; what the new one has billed stays. */
export function renewOpenGoods(change: Change, old: BooksDatabase): string[] {
  const notices: string[] = [];
  const inNewYear = ({ entry, ...goods }: Goods) => {
    const product = itemOfNewYear(change, old, goods.product, notices);
    const party_account = goods.party_account && accountOfNewYear(change, old, goods.party_account, notices);
    return {
      ...goods,
      product,
      party_account,
      stock_batch: carryBatch(change, old, goods.stock_batch, product),
    };
  };
  const waiting = new Map(openGoods(old).map(goods => [goods.id, goods]));
  const { start } = yearBounds(change.database);
  const carried = rows<Goods & { taken: number }>(
    change.database,
    `SELECT * FROM (${GOODS}) WHERE movement_date < ?`,
    start,
  );
  for (const goods of carried) {
    const { id, taken } = goods;
    const now = waiting.get(id);
    waiting.delete(id);
    if (taken) notices.push(...renewBilled(change, goods, Math.abs(now?.quantity_change ?? 0)));
    else if (now) change.update('inventory_movements', id, inNewYear(now));
    else {
      change.deleteWhere('inventory_stock_allocations', { source_type: 'inventory_movement', source_id: id });
      change.delete('inventory_movements', id);
    }
  }
  const deleted = deletedRecords(change.database, 'inventory_movements');
  for (const goods of waiting.values()) {
    if (deleted.has(goods.id)) continue;
    change.insert('inventory_movements', { ...inNewYear(goods), entry: takeEntry(change) });
  }
  removeUnusedBatches(change, [...new Set(carried.map(goods => goods.stock_batch))]);
  return notices;
}

/** Bills of the new year have some of these goods: of the rest, only what the old one has left still waits. */
function renewBilled(change: Change, goods: Goods & { taken: number }, left: number): string[] {
  const { id, taken, quantity_change, case_quantity } = goods;
  const quantity = Math.sign(quantity_change) * Math.max(left, taken);
  change.update('inventory_movements', id, {
    quantity_change: quantity,
    case_quantity: Math.round((case_quantity * quantity) / quantity_change),
  });
  if (taken <= left) return [];
  const twice = units(taken - left);
  return [`${nameOf(goods)} were billed in both years: take ${twice} of them off one of the bills.`];
}

function nameOf({ movement_date, document_reference }: Goods): string {
  return `The goods of ${formatDate(movement_date)}${document_reference && ` (${document_reference})`}`;
}
