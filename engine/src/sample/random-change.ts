/*
 * Does one random deed to books that already hold documents, such as saving, editing or deleting a
 * bill, a voucher, a goods entry or a price. changeBooks draws the day, opens a transaction and
 * calls the named deed with a new Change, the masters and the shared Random. A deed reads what it
 * needs from the database, draws the rest and hands it to the saving functions. A deed that finds
 * nothing to work on returns without saving. Since all choices come from one Random, adding or
 * moving a draw changes everything that is drawn after it.
 */
import type { ItemLine } from '@zarvo/native-contract/books/items/items';
import type { OpeningLotFields } from '@zarvo/native-contract/books/opening-stock/opening-lots';
import type { StockSourceType } from '@zarvo/native-contract/books/stock-pools/stock-pools';
import { type BooksDatabase, rows, value } from '@zarvo/service/database';
import { Refusal } from '@zarvo/service/refusal';
import { addDays } from '@zarvo/values/calendar-date';
import { yearBounds } from '../figures/year-bounds';
import { listMovements } from '../goods-movements/list-movements';
import { removeMovement, updateMovement } from '../goods-movements/save-movement';
import { listGstRates } from '../items/gst-rates';
import { mergeItems } from '../items/merge-items';
import { readLots } from '../opening-stock/read-lots';
import { replaceLots } from '../opening-stock/save-lots';
import type { InvoiceType } from '../schema/invoice-type';
import { listAdjustments } from '../stock-adjustments/list-adjustments';
import { removeAdjustment, updateAdjustment } from '../stock-adjustments/save-adjustment';
import { findGroup } from '../stock-groups/list-groups';
import { updateGroup } from '../stock-groups/save-group';
import { savedItems, saveItem } from '../stock-groups/save-items';
import { saveAllocation } from '../stock-pools/allocations';
import { listGodowns, saveGodown } from '../stock-pools/godowns';
import { saveTransfer } from '../stock-pools/transfers';
import { removeVoucher } from '../vouchers/save-voucher';
import { Change } from '../writing/change';
import { asRefusal } from '../writing/database-refusal';
import { ACCOUNT_DEEDS, type Deed } from './account-deeds';
import { draftInvoice } from './draft-invoice';
import type { Masters } from './masters';
import type { Random } from './random';
import { pendingGoods, saveAdjustment, saveGoodsEntry } from './save-goods';
import { deleteInvoice, type InvoiceDraft, saveInvoice } from './save-invoice';
import { draftVoucher, saveVoucher } from './save-voucher';

/**
 * Drawn evenly, so SIN, which stands here twice, comes up in 2 of 11 draws and each other type in
 * 1 of 11.
 */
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

/** All that a day in the shop can do to the books. */
const DEEDS = {
  // Inside these methods a bare name such as saveInvoice means the imported function, not the deed
  // of the same name, so nothing calls itself.
  saveInvoice(change, masters, random, date) {
    const type = random.pick(INVOICE_KINDS);
    saveInvoice(change, masters, anyInvoice(change, masters, random, type, date));
  },
  billGoods(change, masters, random, date) {
    // Each entry has an even chance in turn, so the oldest is taken in half of the cases, the
    // second in a quarter, and so on. All may be passed over, and then nothing is billed.
    const goods = pendingGoods(change).find(() => random.chance(0.5));
    const item = masters.items.find(({ id }) => id === goods?.item);
    if (!goods || !item) return;
    // Pending goods are in thousandths and below zero for deliveries: -12000 means 12 units still
    // to be billed.
    const pending = Math.abs(goods.pending) / 1000;
    const quantity = random.between(1, pending);
    // Free goods stand on a line of their own, and are of the same batch.
    const free = random.between(0, quantity - 1);
    const batch = random.pick(item.batches);
    // For a quantity of 10 with 3 free, the lines hold 7 and 3. The first may bill up to 3 units
    // more than it takes from the entry, so 9 billed with 7 taken is possible. Because free stays
    // below quantity, the first line has at least one unit.
    const lines = [quantity - free, ...(free ? [free] : [])].map((units, place) => ({
      item,
      batch,
      units: units + (place ? 0 : random.between(0, 3)),
      taken: [{ movement_id: goods.movement, quantity: units, reference: '', movement_date: '' }],
    }));
    // The sign alone decides the type: goods that came make a purchase bill, goods that went a
    // sales bill. The party is drawn afresh and need not be the one on the goods entry.
    const [type, party] =
      goods.pending > 0
        ? (['PIN', random.pick(masters.suppliers)] as const)
        : (['SIN', random.pick(masters.customers)] as const);
    saveInvoice(change, masters, { type, date, party, payment: 'credit', lines });
  },
  /** Schemes give goods for free, on lines of their own. */
  receiveFreeGoods(change, masters, random, date) {
    const item = random.pick(masters.items);
    const lines = [{ item, units: random.between(1, 90), batch: random.pick(item.batches), rate: 0 }];
    saveInvoice(change, masters, {
      type: 'PIN',
      date,
      party: random.pick(masters.suppliers),
      payment: 'credit',
      lines,
    });
  },
  editInvoice(change, masters, random, date) {
    const saved = anyRow<{ id: string; type: InvoiceType }>(
      change.database,
      random,
      'SELECT id, invoice_type AS type FROM invoice_master',
    );
    if (!saved) return;
    // Just the type and the id stay; party, lines and date are drawn anew. Passing the id makes
    // saveInvoice update the document instead of creating one.
    saveInvoice(change, masters, anyInvoice(change, masters, random, saved.type, date), saved.id);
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
    if (saved) removeVoucher(change, saved.id);
  },
  saveGoodsEntry(change, masters, random, date) {
    saveGoodsEntry(change, random, masters, date);
  },
  changeGoodsEntry(change, masters, random, date) {
    const saved = anyOf(random, listMovements(change.database, { product: '' }));
    // The item is looked up from the saved entry so that a newly drawn batch belongs to the same
    // product.
    const item = masters.items.find(({ id }) => id === saved?.product);
    if (!saved || !item) return;
    updateMovement(change, saved.id, {
      ...saved,
      stock_batch: random.chance(0.5) ? saved.stock_batch : random.pick(item.batches).id,
      movement_date: random.chance(0.5) ? saved.movement_date : date,
      quantity_change: random.between(1, 40),
    });
  },
  deleteGoodsEntry(change, _masters, random) {
    const saved = anyOf(random, listMovements(change.database, { product: '' }));
    if (saved) removeMovement(change, saved.id);
  },
  changeOpening(change, masters, random) {
    const item = random.pick(masters.items);
    // replaceLots is given the item's full list, so lots that are to stay must be in it, changed
    // or not.
    const lots: OpeningLotFields[] = readLots(change.database, item.id).lots.map(lot => ({
      ...lot,
      quantity: random.chance(0.5) ? lot.quantity : random.between(1, 60),
    }));
    // Dropping and adding are drawn apart, so both can happen in one go. On an empty list pop does
    // nothing.
    if (random.chance(0.3)) lots.pop();
    if (random.chance(0.3)) {
      const batch = random.chance(0.5) ? `N${random.between(1, 9)}` : '';
      lots.push({ stock_batch: '', batch, manufactured: '', expiry: '', quantity: random.between(1, 60) });
    }
    replaceLots(change, item.id, lots);
  },
  /** Many shops type some prices only, or none. */
  changePrices(change, masters, random) {
    // Called once for each price, so the two are independent: in a quarter of the cases both are
    // zero.
    const price = () => (random.chance(0.5) ? 0 : random.between(10, 900));
    savePrices(change, random.pick(masters.items).id, { price: price(), purchase_price: price() });
  },
  changeGstRate(change, masters, random) {
    // The rate belongs to the item's group, so the change is made there and not on the item.
    saveGstRate(change, random.pick(masters.items).listed.group, random.pick(listGstRates(change.database)));
  },
  mergeItems(change, masters, random) {
    // Both draws can name the same item. The masters aren't passed on, so their list still holds
    // both items afterwards.
    const [from, into] = [random.pick(masters.items), random.pick(masters.items)];
    mergeItems(change, { from: from.id, into: into.id });
  },
  saveAdjustment(change, masters, random, date) {
    saveAdjustment(change, random, masters, date);
  },
  changeAdjustment(change, masters, random, date) {
    const saved = anyOf(random, listAdjustments(change.database, { product: '' }));
    // Three times in ten the adjustment moves to a freshly drawn item, which may be the same one.
    // The batch is then taken from whichever item was chosen, never from the old one by mistake of
    // product.
    const item = random.chance(0.3)
      ? random.pick(masters.items)
      : masters.items.find(({ id }) => id === saved?.product);
    if (!saved || !item) return;
    updateAdjustment(change, saved.id, {
      ...saved,
      product: item.id,
      stock_batch: random.chance(0.2) ? '' : random.pick(item.batches).id,
      adjustment_date: date,
      quantity_change: random.pick([-8, -2, 3]),
    });
  },
  deleteAdjustment(change, _masters, random) {
    const saved = anyRow<{ id: string }>(change.database, random, 'SELECT id FROM stock_adjustments');
    if (saved) removeAdjustment(change, saved.id);
  },
  placeStock(change, _masters, random) {
    // The moves of a source are summed in thousandths, hence the division below. Where they cancel
    // out, the upper bound is raised to 1, so that the range runs from 1 to 1.
    const moved = anyRow<{ type: StockSourceType; id: string; quantity: number }>(
      change.database,
      random,
      `SELECT source_type AS type, source_id AS id, abs(sum(quantity)) AS quantity FROM stock_moves
       GROUP BY source_id, source_type`,
    );
    if (!moved) return;
    saveAllocation(change, {
      source_type: moved.type,
      source_id: moved.id,
      location: random.pick(['', ...someGodowns(change)]),
      trade_channel: random.pick(TRADE_CHANNELS),
      quantity: random.between(1, Math.max(1, moved.quantity / 1000)),
    });
  },
  transferStock(change, masters, random, date) {
    // Both ends are drawn from the same list on their own, so a transfer can name one place twice;
    // the same goes for the channels.
    const godowns = ['', ...someGodowns(change)];
    saveTransfer(change, {
      product: random.pick(masters.items).id,
      transfer_date: date,
      quantity: random.between(1, 20),
      from_location: random.pick(godowns),
      to_location: random.pick(godowns),
      from_channel: random.pick(TRADE_CHANNELS),
      to_channel: random.pick(TRADE_CHANNELS),
      reference: '',
      narration: '',
    });
  },
} satisfies Record<string, Deed>;

/** As the form of a product saves it. */
export function saveGstRate(change: Change, group: string, gst_rate: number): void {
  // The other fields go back as they were read, without the id and the ingredients. gst_rate
  // stands after the spread, or the old rate would win.
  const { id, ingredients: _, ...fields } = findGroup(change.database, group);
  updateGroup(change, id, { ...fields, gst_rate, items: [] });
}

/** As the list of items saves them. */
export function savePrices(
  change: Change,
  id: string,
  prices: Partial<Pick<ItemLine, 'price' | 'purchase_price'>>,
): void {
  // An id that isn't in stock gives an empty group; if no line with that id turns up there,
  // nothing is saved. Prices are spread last, so a key that is left out keeps its saved value, but
  // one given as undefined would overwrite it.
  const group = value<string>(change.database, 'SELECT "group" FROM stock WHERE id = ?', id) ?? '';
  const line = savedItems(change.database, group).find(item => item.id === id);
  if (line) saveItem(change, id, { ...line, ...prices });
}

/** As in the sample, but that purchases and returns may be settled at once, too, and known parties pay cash. */
function anyInvoice(
  change: Change,
  masters: Masters,
  random: Random,
  type: InvoiceType,
  date: string,
): InvoiceDraft {
  const draft = draftInvoice(change.database, random, masters, type, date);
  // Notes have amounts and go back before chance is called, so they use up no draw. Of the bills,
  // three in ten become cash, and half of those are still made out to the party's account.
  if ('amounts' in draft || random.chance(0.7)) return draft;
  return { ...draft, payment: 'cash', hasAccount: random.chance(0.5) };
}

const TRADE_CHANNELS = ['', '', 'wholesale', 'retail'] as const;

/** Made at the first need: most shops have one room. */
function someGodowns(change: Change): string[] {
  // The two godowns are made with the deed's own Change, so they vanish again if the deed is
  // refused.
  const known = listGodowns(change.database);
  const godowns = known.length
    ? known
    : ['Shop', 'Store'].map(name => saveGodown(change, { name, code: '' }));
  return godowns.map(({ id }) => id);
}

/**
 * On equal names the account deed would replace the one above, so names must differ between the
 * two sets.
 */
const ALL_DEEDS = { ...DEEDS, ...ACCOUNT_DEEDS };
type DeedName = keyof typeof ALL_DEEDS;
/** Those that bring documents, goods and prices. Years that follow each other are compared after these. */
export const DEED_NAMES = Object.keys(DEEDS) as DeedName[];
export const ALL_DEED_NAMES = Object.keys(ALL_DEEDS) as DeedName[];

/**
 * Does one of these to whatever documents the books hold, on any day of the year. What the books refuse, such as an
 * item that the bill's book doesn't sell, has changed nothing.
 */
export function changeBooks(database: BooksDatabase, masters: Masters, random: Random, deed: DeedName): void {
  // The offset runs from 0 to 364, so the first day of the year can come up too. It is drawn
  // before the transaction, and a rollback doesn't take back any draws: the next deed goes on from
  // wherever Random stands.
  const date = addDays(yearBounds(database).start, random.between(1, 365) - 1);
  try {
    // transaction returns a function, which the last brackets call. An error thrown inside rolls
    // everything back before it reaches the catch.
    database.transaction(() => ALL_DEEDS[deed](new Change(database), masters, random, date))();
  } catch (error) {
    // Errors that asRefusal doesn't turn into a Refusal are thrown on, so real failures still stop
    // the caller.
    if (!(asRefusal(error, 'POST') instanceof Refusal)) throw error;
  }
}

/**
 * pick throws on an empty list; here that case gives undefined, which lets a deed return quietly.
 */
function anyOf<T>(random: Random, list: readonly T[]): T | undefined {
  return list.length ? random.pick(list) : undefined;
}

/**
 * Journal rows that carry an invoice are left out, so that vouchers are changed here without
 * touching the entries of a bill.
 */
function anyVoucher(database: BooksDatabase, random: Random) {
  return anyRow<{ id: string }>(database, random, 'SELECT id FROM journal_master WHERE invoice IS NULL');
}

/** One of the latest, since most corrections follow soon. */
function anyRow<T>(database: BooksDatabase, random: Random, sql: string): T | undefined {
  // The order and limit are added at the end, so the SQL passed in must have neither and must read
  // from a table with an entry column.
  const found = rows<T>(database, `${sql} ORDER BY entry DESC LIMIT 8`);
  return found.length ? random.pick(found) : undefined;
}
