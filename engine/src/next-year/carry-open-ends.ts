import { type BooksDatabase, rows } from '@zarvo/service/database';
import { formatDate } from '@zarvo/values/format';
import type { Change, Row } from '../change';
import { units } from '../figures/amounts';
import { yearBounds } from '../figures/year-bounds';
import { carryBatch } from './carry-records';
import { accountOfNewYear } from './open-accounts';

interface OpenGoods extends Row {
  id: string;
  movement_date: string;
  document_reference: string;
  product: string;
  stock_batch: string;
  quantity_change: number;
  case_quantity: number;
  /** What bills took. */
  taken: number;
}

const OPEN_GOODS = `
  SELECT * FROM (
    SELECT goods.*, (SELECT total(quantity) FROM invoice_goods_allocations WHERE movement = goods.id) AS taken
    FROM inventory_movements goods)
  WHERE abs(quantity_change) > taken ORDER BY entry`;

/**
 * Goods that wait for their bill, under their old date: they are in the opening stock already, and only the bill is
 * still to come. Cheques that the bank hasn't paid yet.
 */
export function carryOpenEnds(
  change: Change,
  old: BooksDatabase,
): { openGoods: number; openCheques: number } {
  const open = rows<OpenGoods>(old, OPEN_GOODS);
  for (const { taken, ...goods } of open) {
    const left = goods.quantity_change - Math.sign(goods.quantity_change) * taken;
    change.insert('inventory_movements', {
      ...goods,
      stock_batch: carryBatch(change, old, goods.stock_batch, goods.product),
      quantity_change: left,
      case_quantity: Math.round((goods.case_quantity * left) / goods.quantity_change),
    });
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

/**
 * Books in use keep their goods entries. What the old year has since got, or billed, would be counted twice by a bill
 * in the new one.
 */
export function changedOpenGoods(books: BooksDatabase, old: BooksDatabase): string[] {
  const { start } = yearBounds(books);
  const carried = rows<OpenGoods>(
    books,
    'SELECT * FROM inventory_movements WHERE movement_date < ? ORDER BY entry',
    start,
  );
  const ids = new Set(carried.map(goods => goods.id));
  const open = rows<OpenGoods>(old, OPEN_GOODS);
  const added = open.filter(goods => !ids.has(goods.id));
  const waiting = new Map(open.map(goods => [goods.id, Math.abs(goods.quantity_change) - goods.taken]));
  return [
    ...added.map(goods => `${nameOf(goods)} wait for a bill: enter it in the old year, then renew again.`),
    ...carried.flatMap(goods => {
      const left = waiting.get(goods.id) ?? 0;
      if (left >= Math.abs(goods.quantity_change)) return [];
      const mend = left
        ? `change the quantity of their entry in the new one to ${units(left)}`
        : 'delete their entry in the new one';
      return `${nameOf(goods)} were billed in the old year: ${mend}.`;
    }),
  ];
}

function nameOf({ movement_date, document_reference }: OpenGoods): string {
  return `The goods of ${formatDate(movement_date)}${document_reference && ` (${document_reference})`}`;
}
