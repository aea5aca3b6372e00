/*
 * Drives random sequences of shop work through the engine's routes and checks that page and books
 * agree. A seed and a list of deed names make one run: a fresh copy of the sample books is opened,
 * the named deeds act on it in turn, and then every figure is compared with the others. Deeds find
 * their documents in the books as they stand, so they share nothing but the shop's database and
 * random source. Two properties use this, one over bills, notes, vouchers and goods, the other
 * over the batches of one item. The checks at the end post every invoice again, so they come last
 * in a run.
 */
import { setLineBatch } from '@zarvo/bill-model/line-batches';
import { noteFromSaved, noteTotal } from '@zarvo/bill-model/note';
import { validateNote } from '@zarvo/bill-model/note-checks';
import { voucherToForm } from '@zarvo/bill-model/voucher-entry';
import { recordsOfDays } from '@zarvo/native-contract/books/columns';
import type { BillType } from '@zarvo/native-contract/books/document-fields';
import type { DocumentRegisterRow } from '@zarvo/native-contract/books/documents/document-register';
import type { SavedInvoice } from '@zarvo/native-contract/books/documents/saved-invoice';
import type { ListedInventoryMovement } from '@zarvo/native-contract/books/goods-movements/inventory-movements';
import type { StockItem } from '@zarvo/native-contract/books/items/items';
import type {
  AccountingVoucher,
  AccountingVoucherBody,
} from '@zarvo/native-contract/books/vouchers/vouchers';
import { type BooksDatabase, row, rows, tuples, value, values } from '@zarvo/service/database';
import Database from 'better-sqlite3';
import fc from 'fast-check';
import { expect, test } from 'vitest';
import { type AnsweringBooks, answeringBooks } from '../../testing/answering-books';
import { BillPage, type TypedBill } from '../../testing/bill-page';
import { goodsReceipt } from '../../testing/goods-receipt';
import { correctNote, notePath, typeNote, typeVoucher } from '../../testing/note-page';
import * as documents from '../documents/routes';
import * as goodsMovements from '../goods-movements/routes';
import * as items from '../items/routes';
import { moveStock } from '../journals/move-stock';
import { post } from '../journals/post';
import * as notes from '../notes/routes';
import * as records from '../records/routes';
import { openSample } from '../sample/open-sample';
import { Random } from '../sample/random';
import { SMALL_YEAR } from '../sample/sample-books';
import { pendingGoods, saveGoodsEntry } from '../sample/save-goods';
import * as stockPools from '../stock-pools/routes';
import * as vouchers from '../vouchers/routes';
import { Change } from '../writing/change';
import * as bills from './routes';

/** Hours instead of seconds, when somebody looks for the rare case. */
const SECONDS = Number(process.env.PROPERTY_SECONDS ?? 4);
/**
 * The routes that a shop's books answer. A deed that calls a route of another area needs that area
 * added here.
 */
const AREAS = [bills, documents, goodsMovements, items, notes, records, stockPools, vouchers];

/**
 * Made once for all runs. Its masters serve each copy, because a copy keeps the ids. It starts
 * without bills and vouchers, so those found later come from the deeds.
 */
const base = openSample({ ...SMALL_YEAR, accounts: 16, items: 10, batches: 20, bills: 0, vouchers: 0 });
// Two godowns besides what the sample brings, added before the books are serialized so that each
// copy has them.
for (const name of ['Shop', 'Store']) new Change(base.database).insert('godowns', { name });
/**
 * An image of the finished books. Opening it is far cheaper than building a sample for each run,
 * and what one run writes doesn't reach the next.
 */
const file = base.database.serialize();

/** All that the books tell of money and goods; two equal states give one text. */
function journals(database: BooksDatabase): string {
  // Each query names its order: SQLite promises none otherwise, and equal books could then give
  // unequal texts.
  const all = (sql: string) => tuples(database, sql);
  return JSON.stringify([
    all('SELECT entry, account, date, debit, credit FROM ledger ORDER BY entry, position'),
    all(`SELECT entry, item, batch, date, kind, quantity, source_type, invoice, party_account, cost_exclusive,
            cost_inclusive
          FROM stock_moves ORDER BY entry, source_id, invoice, quantity, cost_inclusive`),
    all('SELECT source_id, location, quantity FROM inventory_stock_allocations ORDER BY source_id'),
    all('SELECT id FROM stock_batches ORDER BY id'),
  ]);
}

/**
 * One run's books with the page that types into them. The fields depend on each other in order:
 * the routes are built on the database, and the page on the routes. Page and deeds draw from the
 * same random source, so one more draw anywhere changes all that follows for a given seed.
 */
class Shop {
  readonly database: BooksDatabase = new Database(file);
  readonly books: AnsweringBooks = answeringBooks(this.database, AREAS);
  readonly page: BillPage;

  constructor(readonly random: Random) {
    // This setting belongs to the connection and isn't kept in the serialized image, so each copy
    // has to be told.
    this.database.pragma('foreign_keys = ON');
    this.page = new BillPage(this.books, base.masters, random);
  }

  /** The engine takes a bill when the page does, and works it out to the same paisa. */
  async save(bill: TypedBill): Promise<void> {
    // Only the first problem is compared. A bill that the page finds wrong must be refused with
    // that same text, and then nothing is left to read back.
    const [problem] = this.page.problems(bill);
    if (problem) {
      await expect(this.page.save(bill)).rejects.toThrow(problem);
      return;
    }
    const id = await this.page.save(bill);
    // Read back through the route instead of trusting the answer to the save, so that what was
    // stored is what gets compared.
    const saved: SavedInvoice = await this.books.read(`invoice/${id}`);
    expect(saved.net_amount).toBe(this.page.net(bill));
    // The page keeps goods and charges in one list, the books answer with two. Sorting by position
    // restores the typed order. A charge carries its figure as amount, an item as net_amount,
    // hence the case below.
    const lines = [...saved.items, ...saved.other_charges].sort((a, b) => a.position - b.position);
    expect(lines.map(line => ('amount' in line ? line.amount : line.net_amount))).toEqual(
      bill.lines.map(line => line.net_amount),
    );
  }

  anyBill(): string | undefined {
    return this.#anyOf("SELECT id FROM invoice_master WHERE invoice_type IN ('SIN', 'PIN', 'SR', 'PR')");
  }

  /**
   * Whatever isn't one of the four bill types counts as a note here, so a new type of bill has to
   * be added to both queries.
   */
  anyNote(): string | undefined {
    return this.#anyOf("SELECT id FROM invoice_master WHERE invoice_type NOT IN ('SIN', 'PIN', 'SR', 'PR')");
  }

  /**
   * Journal rows that belong to an invoice are left out: they change with their invoice and not by
   * themselves.
   */
  anyVoucher(): string | undefined {
    return this.#anyOf('SELECT id FROM journal_master WHERE invoice IS NULL');
  }

  anyGoods(): string | undefined {
    return this.#anyOf('SELECT id FROM inventory_movements');
  }

  typeVoucher(date: string): AccountingVoucherBody {
    // Read at each call, not once per shop. Raw rows come as pairs of id and type, which is just
    // what a Map takes.
    const books = this.database.prepare('SELECT id, accounting_transaction_type FROM document_series').raw();
    const bookOf = new Map(books.all() as [string, string][]);
    return typeVoucher(this.random, base.masters, date, series => bookOf.get(series) ?? '');
  }

  /** One of the latest. */
  #anyOf(sql: string): string | undefined {
    // The order is appended to the given text, so that text must end where ORDER BY may follow,
    // and its table needs an entry column. Without any rows the answer is undefined, and the deed
    // does nothing.
    const ids = values(this.database, `${sql} ORDER BY entry DESC LIMIT 6`);
    return ids.length ? String(this.random.pick(ids)) : undefined;
  }
}

/**
 * The property draws from the keys, so a deed added here takes part at once. Deeds come in any
 * order and may be the first of a run, so each has to cope with books that hold nothing for it
 * yet.
 */
const DEEDS: Record<string, (shop: Shop, type: BillType, date: string) => Promise<void>> = {
  async save(shop, type, date) {
    await shop.save(await shop.page.typeBill(type, date));
  },
  async billGoods(shop, _, date) {
    const change = new Change(shop.database);
    // Written straight through a change, without the route, so that there are goods waiting for a
    // bill.
    saveGoodsEntry(change, shop.random, base.masters, date);
    const goods = shop.random.pick(pendingGoods(change));
    // Pending goods above zero came in and are billed as a purchase; the others went out and are
    // billed as a sale.
    await shop.save(await shop.page.typeBill(goods.pending > 0 ? 'PIN' : 'SIN', date, goods));
  },
  async correct(shop) {
    const id = shop.anyBill();
    if (id) await shop.save(await shop.page.correct(await shop.page.openBill(id)));
  },
  async saveUnchanged(shop) {
    const id = shop.anyBill();
    const bill = id && (await shop.page.openBill(id));
    // A bill that the page would now refuse can't be saved unchanged, so it is passed over.
    if (!bill || shop.page.problems(bill).length) return;
    // Both texts are taken before the save. The second covers what the invoice doesn't show, such
    // as ledger rows, stock moves and batches.
    const [text, before] = [JSON.stringify(await shop.books.read(`invoice/${id}`)), journals(shop.database)];
    await shop.page.save(bill);
    expect(JSON.stringify(await shop.books.read(`invoice/${id}`))).toBe(text);
    expect(journals(shop.database)).toBe(before);
  },
  // Bills saved before this must keep the accounts they were posted to: the check at the end posts
  // them again and expects the same ledger.
  async giveBooksOtherAccounts({ database, random }) {
    const [account, cash_account] = [random.pick(base.masters.expenses), base.masters.bank];
    // Sorted so that the same seed picks the same book.
    const books = values<string>(database, 'SELECT id FROM transaction_types ORDER BY id');
    new Change(database).update('transaction_types', random.pick(books), { account, cash_account });
  },
  async remove(shop) {
    const id = shop.random.chance(0.5) ? shop.anyBill() : shop.anyNote();
    if (id) await shop.books.write('DELETE', `invoice/${id}`);
  },
  async saveNote(shop, _, date) {
    const note = typeNote(shop.random, base.masters, date);
    const problem = validateNote(note);
    // Sent before it is known whether it should pass: the note goes to the engine either way, and
    // the check's answer decides which outcome is expected.
    const saved = shop.books.write('POST', notePath(note.invoice_type), note);
    if (problem) return expect(saved).rejects.toThrow(problem);
    const { data } = await saved;
    expect((await shop.books.read(`invoice/${data}`)).net_amount).toBe(noteTotal(note.items));
  },
  async correctNote(shop) {
    const id = shop.anyNote();
    if (!id) return;
    const note = correctNote(shop.random, base.masters, await shop.books.read(`invoice/${id}`));
    const problem = validateNote(note);
    const saved = shop.books.write('PUT', `${notePath(note.invoice_type)}/${id}`, note);
    if (problem) return expect(saved).rejects.toThrow(problem);
    await saved;
  },
  async saveNoteUnchanged(shop) {
    const id = shop.anyNote();
    if (!id) return;
    const saved: SavedInvoice = await shop.books.read(`invoice/${id}`);
    const before = journals(shop.database);
    await shop.books.write('PUT', `${notePath(saved.invoice_type)}/${id}`, noteFromSaved(saved));
    expect(await shop.books.read(`invoice/${id}`)).toEqual(saved);
    expect(journals(shop.database)).toBe(before);
  },
  async saveVoucher(shop, _, date) {
    const voucher = shop.typeVoucher(date);
    const { data } = await shop.books.write('POST', 'accounting-vouchers', voucher);
    // A journal voucher is saved as one whatever its number of entries. The other types give one
    // id for each entry, so a payment with three entries must answer with three.
    expect(data).toHaveLength(voucher.transaction_type === 'JV' ? 1 : voucher.journal_entries.length);
  },
  async saveVoucherUnchanged(shop) {
    const id = shop.anyVoucher();
    if (!id) return;
    const saved: AccountingVoucher = await shop.books.read(`accounting-vouchers/${id}`);
    // The form is rebuilt from the saved voucher with the help of the series, then sent as if
    // nobody had touched it.
    const { items: series } = await shop.books.read('/api/collections/document_series/records');
    await shop.books.write(
      'PUT',
      `accounting-vouchers/${id}`,
      voucherToForm(saved, series, new Map()).voucher,
    );
    expect(await shop.books.read(`accounting-vouchers/${id}`)).toEqual(saved);
  },
  async removeVoucher(shop) {
    const id = shop.anyVoucher();
    if (id) await shop.books.write('DELETE', `accounting-vouchers/${id}`);
  },
  async correctGoods(shop) {
    const id = shop.anyGoods();
    if (!id) return;
    const { data } = await shop.books.read('inventory-movements');
    const goods: ListedInventoryMovement = data.find((row: ListedInventoryMovement) => row.id === id);
    // With 10 received and 7 of them allocated, half makes 5 and must be refused, while 10 and 20
    // pass. The size is compared without its sign, as goods that went out count below zero.
    const quantity_change = goods.quantity_change * shop.random.pick([0.5, 1, 2]);
    const saved = shop.books.write('PUT', `inventory-movements/${id}`, { ...goods, quantity_change });
    if (Math.abs(quantity_change) < goods.allocated_quantity) {
      return expect(saved).rejects.toThrow('at least as many');
    }
    await saved;
  },
  async removeGoods(shop) {
    const id = shop.anyGoods();
    if (!id) return;
    // Asked before the delete is sent, while the books still show who has taken the goods.
    const isTaken = row(shop.database, 'SELECT 1 FROM invoice_goods_allocations WHERE movement = ?', id);
    const removed = shop.books.write('DELETE', `inventory-movements/${id}`);
    if (isTaken) return expect(removed).rejects.toThrow('A bill has taken these goods');
    await removed;
  },
  async saveAndRemove(shop, type, date) {
    const bill = await shop.page.typeBill(type, date);
    if (shop.page.problems(bill).length) return;
    // Taken after typing and before saving. As the text lists the batches too, a batch that the
    // bill brought along has to go with it.
    const before = journals(shop.database);
    await shop.books.write('DELETE', `invoice/${await shop.page.save(bill)}`);
    expect(journals(shop.database)).toBe(before);
  },
};

/** What godown, counter and office do with goods of one item that come before their bill. */
const GOODS_DEEDS: Record<string, (shop: Shop, date: string) => Promise<unknown>> = {
  // At least 4 come in and at most 4 are placed in the godown, so the allocation can't ask for
  // more than was received. Half of the receipts stay unplaced, which leaves them open to a
  // corrected batch.
  async receive({ books, random }, movement_date) {
    const goods = { ...receipt(random), movement_date, quantity_change: random.between(4, 20) };
    const { data: source_id } = await books.write('POST', 'inventory-movements', goods);
    if (random.chance(0.5)) return;
    const [godown] = (await books.read('stock-pools/godown-stock')).data.locations;
    const place = { source_type: 'inventory_movement', source_id, location: godown.id, trade_channel: '' };
    await books.write('POST', 'stock-pools/allocations', { ...place, quantity: random.between(1, 4) });
  },
  async sell({ books, page, random }, date) {
    const items: StockItem[] = await books.read('items');
    const batches = items.find(({ id }) => id === GOODS_ITEM)?.batches ?? [];
    const stocked = batches.filter(batch => BATCHES.includes(batch.number) && batch.closing_stock > 0);
    if (!stocked.length) return;
    const { id, closing_stock } = random.pick(stocked);
    // Capped by what the batch still holds: with 2 left and 3 drawn, 2 are sold.
    const bill = await page.plainBill('SIN', date, Math.min(closing_stock, random.between(1, 3)));
    await page.save({ ...bill, lines: bill.lines.map(line => setLineBatch(line, id)) });
  },
  async correctBatch(shop) {
    // Goods with an allocated quantity are passed over; the others may get another batch number at
    // any time.
    const open = (await receivedGoods(shop)).filter(({ allocated_quantity }) => !allocated_quantity);
    if (!open.length) return;
    const { id, quantity_change, movement_date, batch_number } = shop.random.pick(open);
    const goods = { ...receipt(shop.random), id, quantity_change, movement_date };
    await shop.books.write('PUT', `inventory-movements/${id}`, goods);
    // One line of a bill may have sold all of them together with others. What was typed counts, until it is taken back.
    const lacking = 'SELECT 1 FROM stock_moves GROUP BY batch HAVING total(quantity) = ?';
    // Stock moves count in thousandths. Say 10 were received as N1 and sold, and the receipt now
    // says N2: if N1 stands at -10000, that is this receipt's whole quantity, and the second write
    // gives it back its old number. Otherwise the correction stays.
    if (!value(shop.database, lacking, -1000 * quantity_change)) return;
    await shop.books.write('PUT', `inventory-movements/${id}`, { ...goods, batch_number });
  },
  async bill(shop, date) {
    const pending = (await receivedGoods(shop)).filter(({ pending_quantity }) => pending_quantity > 0);
    if (!pending.length) return;
    const { random, page } = shop;
    const { id: movement_id, pending_quantity, movement_date } = random.pick(pending);
    const quantity = random.between(1, pending_quantity);
    const goods_allocations = [{ movement_id, quantity, reference: '', movement_date }];
    const bill = await page.plainBill('PIN', date, quantity);
    // Drawn anew, so the bill may name another batch than the receipt did. The batch id is emptied
    // below to let the number speak.
    const batch_number = random.pick(BATCHES);
    await page.save({
      ...bill,
      draft: { ...bill.draft, invoice_number: 'S/1' },
      lines: bill.lines.map(line => ({ ...line, batch_id: '', batch_number, goods_allocations })),
    });
  },
  async removeBill({ database, books, random }) {
    const bills = values<string>(database, "SELECT id FROM invoice_master WHERE invoice_type = 'PIN'");
    if (bills.length) await books.write('DELETE', `invoice/${random.pick(bills)}`);
  },
  async correctBill({ database, page, random }) {
    const bills = values<string>(database, "SELECT id FROM invoice_master WHERE invoice_type = 'PIN'");
    if (!bills.length) return;
    const bill = await page.openBill(random.pick(bills));
    // Batch id and dates are emptied along with the new number, so that nothing of the old batch
    // stays on the line.
    const typed = { batch_id: '', batch_number: random.pick(BATCHES), manufactured: '', expiry: '' };
    await page.save({ ...bill, lines: bill.lines.map(line => ({ ...line, ...typed })) });
  },
};

const GOODS_ITEM = base.masters.items[0]?.id ?? '';
/**
 * Few numbers, and a blank one among them, so that receipts, bills and sales often meet in the
 * same batch.
 */
const BATCHES = ['', 'N1', 'N2', 'N3'];

/**
 * Callers add the date and quantity themselves, as the blank receipt is made without a date.
 */
function receipt(random: Random) {
  const blank = goodsReceipt({ masters: base.masters }, '');
  return { ...blank, batch_number: random.pick(BATCHES), manufactured: '', expiry: '' };
}

async function receivedGoods({ books }: Shop): Promise<ListedInventoryMovement[]> {
  return (await books.read(`inventory-movements?product=${GOODS_ITEM}`)).data;
}

// Time ends the runs, not their number; the timeout leaves a minute more for the run under way.
// The deeds get days in rising order, and at most 25 of them keep the dates within June. Batches
// are checked after each deed, so a shortage is caught even if a later deed would make it good.
test(
  'goods that come before their bill leave no batch with less than the shelf has',
  { timeout: (SECONDS + 60) * 1000 },
  () =>
    fc.assert(
      fc.asyncProperty(
        fc.nat(),
        fc.array(fc.constantFrom(...Object.keys(GOODS_DEEDS)), { minLength: 4, maxLength: 25 }),
        async (seed, names) => {
          const shop = new Shop(new Random(seed));
          for (const [index, name] of names.entries()) {
            await GOODS_DEEDS[name]?.(shop, `2025-06-${String(index + 1).padStart(2, '0')}`);
            const lacking = `SELECT batch, total(quantity) AS held FROM stock_moves GROUP BY batch HAVING held < 0`;
            expect(rows(shop.database, lacking)).toEqual([]);
          }
          await expectAgreement(shop);
          shop.database.close();
        },
      ),
      { numRuns: Number.MAX_SAFE_INTEGER, interruptAfterTimeLimit: SECONDS * 1000 },
    ),
);

// Sales and purchases stand twice in the list and come up twice as often as returns. Dates jump
// back and forth, so documents are also entered behind later ones. April to September all have 30
// days, so each drawn date exists.
test(
  'what the page shows is what the books hold, and all figures agree',
  { timeout: (SECONDS + 60) * 1000 },
  () =>
    fc.assert(
      fc.asyncProperty(
        fc.nat(),
        fc.array(fc.constantFrom(...Object.keys(DEEDS)), { minLength: 8, maxLength: 40 }),
        async (seed, names) => {
          const shop = new Shop(new Random(seed));
          for (const name of names) {
            const type = shop.random.pick(['SIN', 'SIN', 'PIN', 'PIN', 'SR', 'PR'] as const);
            const day = String(shop.random.between(1, 30)).padStart(2, '0');
            await DEEDS[name]?.(shop, type, `2025-0${shop.random.between(4, 9)}-${day}`);
          }
          await expectAgreement(shop);
          shop.database.close();
        },
      ),
      { numRuns: Number.MAX_SAFE_INTEGER, interruptAfterTimeLimit: SECONDS * 1000 },
    ),
);

/**
 * Each query looks for rows that break a rule, so an empty answer means that it holds.
 */
async function expectAgreement({ database, books }: Shop): Promise<void> {
  const none = (sql: string) => expect(rows(database, sql)).toEqual([]);
  none('SELECT entry FROM ledger GROUP BY entry HAVING sum(debit) <> sum(credit)');
  // Charges of type LESS count against the bill: goods of 1,180 with 80 taken off must give a net
  // of 1,100.
  none(`SELECT bill.id FROM invoice_master bill JOIN invoice_items line ON line.invoice = bill.id GROUP BY bill.id
        HAVING bill.net_amount <> sum(iif(line_type = 'LESS', -1, 1) * line.net_amount)
          OR bill.taxable_amount <> sum(line.taxable_amount) FILTER (WHERE line_type IN ('ITEM', 'ADDG'))
          OR bill.cgst_amount <> sum(line.cgst_amount) OR bill.sgst_amount <> sum(line.sgst_amount)
          OR bill.igst_amount <> sum(line.igst_amount)`);
  // A price with GST leaves a paisa to the taxable value, and what comes back takes the GST that its bill has left.
  none(`SELECT line.* FROM invoice_items line JOIN invoice_master bill ON bill.id = line.invoice
        WHERE line_type IN ('ITEM', 'ADDG') AND invoice_type IN ('SIN', 'PIN', 'SR', 'PR')
          AND (line.net_amount <> line.taxable_amount + line.cgst_amount + line.sgst_amount + line.igst_amount
            OR line.cgst_amount <> line.sgst_amount
            OR abs(line.cgst_amount - round(line.taxable_amount * cgst_rate / 100))
              + abs(line.igst_amount - round(line.taxable_amount * igst_rate / 100))
              > iif(original_invoice_number <> '', 10, NOT party_has_gstin))`);
  // A purchase's goods cost all that it posted but its party's side and the tax to be claimed.
  none(`SELECT bill.id FROM invoice_master bill JOIN invoice_items line ON line.invoice = bill.id
        WHERE invoice_type = 'PIN' GROUP BY bill.id
        HAVING sum(line.taxable_amount) FILTER (WHERE line_type = 'ITEM') > 0
          AND sum(line.net_amount + added - added_tax - deducted
                - iif(cgst_account IS NULL, 0, line.cgst_amount) - iif(sgst_account IS NULL, 0, line.sgst_amount)
                - iif(igst_account IS NULL, 0, line.igst_amount)) FILTER (WHERE line_type = 'ITEM')
            <> bill.net_amount - iif(party_has_gstin, bill.cgst_amount + bill.sgst_amount + bill.igst_amount, 0)`);

  // The range spans the whole year, so it takes in all dates that the deeds use.
  const { data } = await books.read('document-register?start_date=2025-04-01&end_date=2026-03-31');
  // The party's side of each entry, found by the account that the bill keeps for it: the debit
  // account for the listed types, the credit account for the rest. The ledger counts in paisa, the
  // register in rupees, hence the division.
  const posted = tuples(
    database,
    `SELECT bill.id, abs(sum(debit) - sum(credit)) / 100.0 AS net FROM invoice_master bill
       JOIN ledger ON ledger.entry = bill.entry
         AND account = iif(invoice_type IN ('SIN', 'PR', 'DNI', 'CNR', 'OSL'), debit_account, credit_account)
       GROUP BY bill.id`,
  );
  const net = new Map(posted as [string, number][]);
  const listed = recordsOfDays<DocumentRegisterRow>(data);
  // The next comparison walks the listed rows alone, so a bill missing from the register would
  // slip by without this count.
  expect(listed.length).toBe(net.size);
  expect(listed.map(row => Math.abs(row.net))).toEqual(listed.map(row => net.get(row.id)));

  const placed = new Map<string, number>();
  for (const { product, quantity } of (await books.read('stock-pools/godown-stock')).data.balances) {
    // Added up in whole thousandths: 0.1 and 0.2 make exactly 300, where the fractions themselves
    // would miss 0.3 by a trace.
    placed.set(product, (placed.get(product) ?? 0) + Math.round(quantity * 1000));
  }
  for (const item of (await books.read('items')) as StockItem[]) {
    // An item without any balance must have nothing on hand.
    expect(placed.get(item.id) ?? 0).toBe(Math.round(item.quantity_on_hand * 1000));
  }

  const before = journals(database);
  const change = new Change(database);
  // Posting again from what is stored must change nothing. This fails if posting adds to its old
  // rows instead of replacing them, or leans on something that has changed since the save.
  for (const id of values<string>(database, 'SELECT id FROM invoice_master')) {
    post(change, { kind: 'invoice', id });
    moveStock(change, { kind: 'invoice', id });
  }
  expect(journals(database)).toBe(before);
}
