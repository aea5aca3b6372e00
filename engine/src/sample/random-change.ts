import { type BooksDatabase, rows } from '@zarvo/service/database';
import { Change } from '../change';
import type { InvoiceType } from '../schema/invoice-type';
import { draftInvoice } from './draft-invoice';
import type { Masters } from './masters';
import type { Random } from './random';
import { deleteAdjustment, pendingGoods, saveAdjustment, saveGoodsEntry } from './save-goods';
import { deleteInvoice, saveInvoice } from './save-invoice';
import { deleteVoucher, draftVoucher, saveVoucher } from './save-voucher';

export const INVOICE_KINDS = [
  'SIN',
  'SIN',
  'PIN',
  'SR',
  'PR',
  'CNI',
  'CNR',
  'DNI',
  'DNR',
  'OPN',
  'OSL',
] as const;

type Deed = (change: Change, masters: Masters, random: Random, date: string) => void;

/** All that a day in the shop can do to the books. */
const DEEDS = {
  saveInvoice(change, masters, random, date) {
    saveInvoice(change, masters, draftInvoice(random, masters, random.pick(INVOICE_KINDS), date));
  },
  billGoods(change, masters, random, date) {
    const goods = pendingGoods(change).find(() => random.chance(0.5));
    const item = masters.items.find(({ id }) => id === goods?.item);
    if (!goods || !item) return;
    const type = random.pick(goods.pending > 0 ? (['PIN', 'SR'] as const) : (['SIN', 'PR'] as const));
    const draft = draftInvoice(random, masters, type, date, item.category);
    const [line] = draft.lines;
    const pending = Math.abs(goods.pending);
    const quantity = Math.min(pending, Math.max(1000, Math.floor(pending * random.fraction())));
    if (!line) return;
    Object.assign(line, {
      item,
      batch: random.pick(item.batches),
      quantity: quantity + random.between(0, 3) * 1000,
    });
    line.taken = [{ movement: goods.movement, quantity }];
    saveInvoice(change, masters, draft);
  },
  editInvoice(change, masters, random, date) {
    const saved = anyRow<{ id: string; type: InvoiceType; categories: string }>(
      change.database,
      random,
      `SELECT invoice_master.id, invoice_master.invoice_type AS type, item_categories AS categories
       FROM invoice_master JOIN document_series ON document_series.id = document_series
       JOIN transaction_types ON transaction_types.id = transaction_type`,
    );
    if (!saved) return;
    const [category] = JSON.parse(saved.categories) as string[];
    saveInvoice(change, masters, draftInvoice(random, masters, saved.type, date, category), saved.id);
  },
  deleteInvoice(change, _masters, random) {
    const saved = anyRow<{ id: string }>(change.database, random, 'SELECT id FROM invoice_master');
    if (saved) deleteInvoice(change, saved.id);
  },
  saveVoucher(change, masters, random, date) {
    saveVoucher(change, masters, draftVoucher(random, masters, date));
  },
  editVoucher(change, masters, random, date) {
    const saved = anyVoucher(change.database, random);
    if (saved) saveVoucher(change, masters, draftVoucher(random, masters, date), saved.id);
  },
  deleteVoucher(change, _masters, random) {
    const saved = anyVoucher(change.database, random);
    if (saved) deleteVoucher(change, saved.id);
  },
  saveGoodsEntry(change, masters, random, date) {
    saveGoodsEntry(change, random, masters, date);
  },
  saveAdjustment(change, masters, random, date) {
    saveAdjustment(change, random, masters, date);
  },
  deleteAdjustment(change, _masters, random) {
    const saved = anyRow<{ id: string }>(change.database, random, 'SELECT id FROM stock_adjustments');
    if (saved) deleteAdjustment(change, saved.id);
  },
} satisfies Record<string, Deed>;

type DeedName = keyof typeof DEEDS;
export const DEED_NAMES = Object.keys(DEEDS) as DeedName[];

/** Does one of these to whatever documents the books hold, on any day of the year. */
export function changeBooks(database: BooksDatabase, masters: Masters, random: Random, deed: DeedName): void {
  const date = new Date(Date.UTC(2025, 3, random.between(1, 365))).toISOString().slice(0, 10);
  database.transaction(() => DEEDS[deed](new Change(database), masters, random, date))();
}

function anyVoucher(database: BooksDatabase, random: Random) {
  return anyRow<{ id: string }>(database, random, 'SELECT id FROM journal_master WHERE invoice IS NULL');
}

/** One of the latest, since most corrections follow soon. */
function anyRow<T>(database: BooksDatabase, random: Random, sql: string): T | undefined {
  const found = rows<T>(database, `${sql} ORDER BY entry DESC LIMIT 8`);
  return found.length ? random.pick(found) : undefined;
}
