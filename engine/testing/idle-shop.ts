import { type BooksDatabase, run, values } from '@zarvo/service/database';
import { Refusal } from '@zarvo/service/refusal';
import { addDays } from '@zarvo/values/calendar-date';
import { expect } from 'vitest';
import { yearBounds } from '../src/figures/year-bounds';
import { listGstRates } from '../src/items/gst-rates';
import { mergeItems } from '../src/items/merge-items';
import { updatePlacedAccount } from '../src/journals/place-account';
import { readLots } from '../src/opening-stock/read-lots';
import { replaceLots } from '../src/opening-stock/save-lots';
import { closeBooks } from '../src/reports/financial/closed-books';
import { tradingAccount } from '../src/reports/financial/final-accounts';
import type { Masters, Party, SampleBatch, SampleItem } from '../src/sample/masters';
import type { Random } from '../src/sample/random';
import { saveGstRate, savePrices } from '../src/sample/random-change';
import { saveGoodsEntry } from '../src/sample/save-goods';
import { saveInvoice } from '../src/sample/save-invoice';
import { settleStockBasis, stockBasis } from '../src/stock-basis';
import { Change } from '../src/writing/change';
import { billedLine } from './billed-line';
import { registerParty } from './register-party';

interface BoughtGoods {
  /** The year that has their bill. */
  books: BooksDatabase;
  date: string;
  number: string;
  party: Party;
  item: SampleItem;
  batch: SampleBatch;
  rate: number;
  /** Whether the bill has the rate as it was typed, before GST. */
  isTaxed: boolean;
  /** Those that haven't gone back. */
  units: number;
}

/**
 * A year of a shop that buys, sends back, counts and sets prices, and sells nothing. It keeps a unit of all that it buys:
 * where nothing is left, a paisa that a return was rounded by is a loss.
 */
export class IdleShop {
  readonly #bought: BoughtGoods[];
  /** Some bring their GSTIN later. */
  readonly #suppliers: Party[];
  #bills = 0;

  constructor(
    readonly books: BooksDatabase,
    readonly masters: Masters,
    readonly random: Random,
    lastYear?: IdleShop,
  ) {
    // A return names bills of this year and of the one before.
    this.#bought = lastYear ? lastYear.#bought.filter(({ books }) => books === lastYear.books) : [];
    this.#bills = lastYear ? lastYear.#bills : 0;
    this.#suppliers = masters.suppliers.map(party => ({
      ...party,
      gstin: random.chance(0.5) ? party.gstin : '',
    }));
  }

  /** What changes no cost of any goods, in whichever year. */
  live(): void {
    const { books, masters, random } = this;
    const change = new Change(books);
    const item = random.pick(masters.items);
    const deeds = [
      () => savePrices(change, item.id, { purchase_price: random.between(10, 900) }),
      () => savePrices(change, item.id, { price: 0 }),
      () => saveGstRate(change, item.listed.group, random.pick(listGstRates(books))),
      () => void saveGoodsEntry(change, random, masters, this.#day()),
      () => this.#buy(change),
      () => this.#buy(change),
      () => this.#sendBack(change),
      () => this.#sendBack(change),
      () => this.#registerSupplier(),
    ];
    this.#do(random.pick(deeds));
  }

  /** What corrects the opening stock; its account follows as the statement says. */
  correctOpening(): void {
    const { books, masters, random } = this;
    const change = new Change(books);
    const { id } = random.pick(masters.items);
    const lots = readLots(books, id).lots.map(lot => ({ ...lot, quantity: random.between(1, 60) }));
    const added = { stock_batch: '', batch: `N${random.between(1, 9)}`, manufactured: '', expiry: '' };
    this.#do(() =>
      random.chance(0.5)
        ? savePrices(change, id, { price: random.between(10, 900) })
        : replaceLots(change, id, [...lots, { ...added, quantity: random.between(1, 60) }]),
    );
    this.followAdvice();
  }

  /** All that the books let become one: nothing else is to be done with them afterwards. */
  mergeItems(): void {
    const { books, masters } = this;
    for (const { id: from } of masters.items) {
      for (const { id: into } of masters.items)
        this.#do(() => void mergeItems(new Change(books), { from, into }));
    }
  }

  followAdvice(): void {
    const told = this.#statement(yearBounds(this.books).end).unbooked_opening_stock;
    if (!told) return;
    expect(told.opening_balance).not.toBeNull();
    new Change(this.books).update('accounts_master', told.account_id, {
      opening_balance: Math.round((told.opening_balance ?? 0) * 100),
      opening_balance_type: 'debit',
    });
  }

  expectNoProfit(): void {
    const { start, end } = yearBounds(this.books);
    for (const day of [start, this.#day(), end]) {
      expect(this.#statement(day).unbooked_opening_stock).toBeUndefined();
      const closed = closeBooks(this.books, { as_on_date: day, tax_mode: stockBasis(this.books) });
      expect(closed.grossResult).toBe(0);
    }
  }

  #statement(as_on_date: string) {
    return tradingAccount(this.books, { as_on_date, tax_mode: stockBasis(this.books) });
  }

  #day(from = yearBounds(this.books).start): string {
    const { end } = yearBounds(this.books);
    const days = (Date.parse(end) - Date.parse(from)) / 86_400_000;
    return addDays(from, this.random.between(0, days));
  }

  /** What the books refuse has changed nothing. */
  #do(deed: () => void): void {
    try {
      this.books.transaction(deed)();
    } catch (error) {
      if (!(error instanceof Refusal)) throw error;
    }
  }

  /** Two batches, and some units free: schemes give these on lines of their own. */
  #buy(change: Change): void {
    const { masters, random } = this;
    const date = this.#day();
    const item = random.pick(masters.items);
    const party = random.pick(this.#suppliers);
    this.#bills += 1;
    const number = `B${this.#bills}`;
    const rate = (this.#bills * 1000 + random.between(1, 999)) / 100;
    const bought = [rate, rate + 5000, 0].map(rate => ({
      ...{ books: this.books, date, number, party, item, rate, isTaxed: party.gstin !== '' },
      batch: random.pick(item.batches),
      units: random.between(1, 20),
    }));
    const collected = { charge: masters.charges.hamali, amount: random.between(1, 99) };
    const lines = [...bought, ...(random.chance(0.3) ? [collected] : [])];
    saveInvoice(change, masters, { type: 'PIN', date, number, party, payment: 'credit', lines });
    this.#bought.push(...bought);
  }

  /** He is chosen again on all that he has billed and got back without his GSTIN. */
  #registerSupplier(): void {
    const { books, random } = this;
    const party = random.pick(this.#suppliers);
    // Last year's bills would have to be corrected along with what goes back of them.
    if (this.#bought.some(goods => goods.books !== books && goods.party.account === party.account)) return;
    const gstin = '37AAAPL1111A1ZP';
    const bills = values<string>(
      books,
      `SELECT id FROM invoice_master WHERE invoice_type IN ('PIN', 'PR') AND party_account = ?
         AND NOT party_has_gstin ORDER BY entry * ?`,
      party.account,
      random.pick([1, -1]),
    );
    for (const bill of bills) registerParty(books, bill, gstin);
    party.gstin = gstin;
  }

  /** Half of them name their bill; where they can, the others tell the batch and the rate alone. */
  #sendBack(change: Change): void {
    const { books, masters, random } = this;
    const left = this.#bought.filter(({ units, rate }) => units > 1 && rate > 0);
    if (!left.length) return;
    const goods = random.pick(left);
    const { item, party, number, rate, batch, isTaxed } = goods;
    const units = random.between(1, goods.units - 1);
    const billed = { party, item: item.id, number, batch: batch.number, rate };
    const isOfThisYear = goods.books === books;
    const isNamed = !isTaxed || !isOfThisYear || random.chance(0.5);
    const line = isNamed
      ? { item, units, original: billedLine(goods.books, billed) }
      : { item, units, batch, rate };
    saveInvoice(change, masters, {
      ...{ type: 'PR', date: this.#day(isOfThisYear ? goods.date : undefined), party, payment: 'credit' },
      lines: [line],
    });
    goods.units -= units;
  }
}

/**
 * Before its account "Opening Stock" has anything, a shop types some opening prices, or none, and may have no GSTIN. What
 * its suppliers add to their bills is tax that the shop gets back.
 */
export function openIdleShop(books: BooksDatabase, masters: Masters, random: Random): IdleShop {
  if (random.chance(0.5)) run(books, "UPDATE company_info SET value = '' WHERE key = 'gstin'");
  run(books, "DELETE FROM settings WHERE key = 'stock_basis'");
  settleStockBasis(books);
  const collected = masters.charges.hamali.posting_account ?? '';
  updatePlacedAccount(new Change(books), collected, { financial_statement: 'balance_sheet' });
  for (const { id } of masters.items) {
    if (random.chance(0.5)) new Change(books).update('stock', id, { price: 0 });
  }
  const shop = new IdleShop(books, masters, random);
  shop.followAdvice();
  return shop;
}
