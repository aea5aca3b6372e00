/*
 * Saves random bills, brings their goods back in random returns, and expects the party's balance,
 * the tax accounts and the stock to end where they began. The first test stays within one year's
 * books and also corrects returns on the way. The second bills in last year's books and returns in
 * either year, with followYear run after each save. Each round draws from a Random made with its
 * own number, which is shown when the comparison fails.
 */
import type { BillLine } from '@zarvo/bill-model/bill-line';
import { dividedReturn } from '@zarvo/bill-model/divided-return';
import { patchLineBatch, setLineBatch } from '@zarvo/bill-model/line-batches';
import { setDiscountPercent, setLineRate, setLineUnits } from '@zarvo/bill-model/line-changes';
import { chooseOriginalBill } from '@zarvo/bill-model/original-bills';
import { type BooksDatabase, tuples, value } from '@zarvo/service/database';
import Database from 'better-sqlite3';
import { expect, onTestFinished, test } from 'vitest';
import type { TypedBill } from '../../testing/bill-page';
import { followYear } from '../../testing/follow-year';
import { type SampleShop, sampleShop, shopWith } from '../../testing/sample-shop';
import { twoYears } from '../../testing/two-years';
import { valueStockOf } from '../figures/value-stock';
import { Random } from '../sample/random';

const BILLS = 300;
const BILLS_OF_LAST_YEAR = 25;
/**
 * Later than any day mixedBill can choose, and also the day on which stock is valued.
 */
const BACK = '2025-09-12';

/** Makes other parties and another item the first ones, which the page takes. */
function shuffle({ masters }: SampleShop, random: Random): void {
  // Reorders the lists in place, so the tests must read the first item after the shuffle.
  const toFront = <Of>(list: Of[]) => list.unshift(...list.splice(random.between(0, list.length - 1), 1));
  toFront(masters.customers);
  toFront(masters.suppliers);
  toFront(masters.items);
}

/** One item on several lines: at several prices, some of it free, and of several batches. */
async function mixedBill({ page }: SampleShop, random: Random, type: 'SIN' | 'PIN'): Promise<TypedBill> {
  // Months 4 to 8 and days 10 to 30 need no padding and exist in each of these months.
  const day = `2025-0${random.between(4, 8)}-${random.between(10, 30)}`;
  const bill = await page.plainBill(type, day, 1);
  const lines = Array.from({ length: random.between(1, 4) }, (_, place): BillLine => {
    const [line] = bill.lines;
    if (!line) throw new Error('The bill has a line.');
    // A sale picks among the batches on offer; a purchase names one of three, so several of its
    // lines may share a batch.
    const batched =
      type === 'SIN'
        ? setLineBatch(line, random.pick(line.batches).id)
        : patchLineBatch(line, { batch_number: `N${random.between(1, 3)}`, expiry: '2027-03-31' });
    // Zero makes free goods, and the fixed 100 makes lines at the same price likely.
    const price = random.pick([0, 100, random.between(100, 90_000) / 100]);
    // Each line is derived from the same first line, so it needs an id of its own.
    const priced = setLineRate({ ...batched, id: String(place + 1) }, price, bill.tax);
    const counted = setLineUnits(priced, random.between(1, 20), bill.tax);
    return random.chance(0.2) ? setDiscountPercent(counted, random.between(1, 30), bill.tax) : counted;
  });
  return { ...bill, draft: { ...bill.draft, invoice_number: `B/${random.between(1, 1e9)}` }, lines };
}

/** Names any line of the bill for some units of it, or for all that are left. */
async function bringBack(
  { page }: SampleShop,
  random: Random,
  type: 'SR' | 'PR',
  number: string,
  isLast: boolean,
  day = BACK,
): Promise<void> {
  const bill = await page.plainBill(type, day, 1);
  const [line] = bill.lines;
  const original = random.pick(line?.ref_invoices.filter(({ invoice_no }) => invoice_no === number) ?? []);
  // Both figures cover all lines of the item on the bill, not just the one picked. The units may
  // therefore exceed what the named line was billed for.
  const left = original.bill_quantity - original.returned;
  // An earlier return may have taken everything already.
  if (!line || !left) return;
  const named = chooseOriginalBill(line, original.key, bill.tax);
  const lines: BillLine[] = [];
  // Spreads the units over one or more lines that all name the same original: 10 may become 4 and
  // 6. Each pass takes at least one unit and at most what remains, so the sum is exact.
  for (let units = isLast ? left : random.between(1, left); units > 0; ) {
    const quantity = random.chance(0.7) ? units : random.between(1, units);
    lines.push(setLineUnits({ ...named, id: String(lines.length + 1) }, quantity, bill.tax));
    units -= quantity;
  }
  await page.save({ ...bill, lines: [...dividedReturn(lines, bill.tax)] });
}

/** Somebody opens the latest return again: he saves it as it is, counts anew or deletes it. */
async function correctReturn({ database, books, page }: SampleShop, random: Random): Promise<void> {
  const latest = "SELECT id FROM invoice_master WHERE invoice_type IN ('SR', 'PR') ORDER BY entry DESC";
  const id = value<string>(database, latest) ?? '';
  // A deleted return has nothing to compare; its units are open again for the next return.
  if (random.chance(0.3)) return void (await books.write('DELETE', `invoice/${id}`));
  const bill = await page.openBill(id);
  const before = await books.read(`invoice/${id}`);
  // When no line is picked, the comparison below matches none and the return is saved with its
  // lines as they were.
  const counted = random.chance(0.5) ? random.pick(bill.lines) : undefined;
  // The new count is never above the old one, so it can't ask for more than was billed.
  const lines = bill.lines.map(line =>
    line === counted ? setLineUnits(line, random.between(1, line.quantity), bill.tax) : line,
  );
  const changed = { ...bill, lines: [...dividedReturn(lines, bill.tax, bill.saved?.items)] };
  await page.save(changed);
  const after = await books.read(`invoice/${id}`);
  // A changed count must be stored with the net amount the page shows; a return saved as it was
  // must read back the same in full.
  if (counted) expect(after.net_amount).toBe(page.net(changed));
  else expect(after).toEqual(before);
}

/**
 * The balance of the accounts that bill lines name for tax. Unlike sum, SQLite's total gives 0
 * where there are no rows.
 */
const taxes = (database: BooksDatabase) =>
  value<number>(
    database,
    `SELECT total(debit) - total(credit) FROM ledger WHERE account IN
       (SELECT cgst_account FROM invoice_items UNION SELECT igst_account FROM invoice_items)`,
  ) ?? 0;

test('all that was billed comes back whole, in any number of returns and on any line of the bill', async () => {
  const shop = sampleShop();
  const { database, page, masters, balance } = shop;
  // Batches that add up to zero are left out, so one that a purchase brought in and its returns
  // emptied doesn't differ from one that never existed.
  const goods = (item: string) => ({
    batches: tuples(
      database,
      `SELECT batch, sum(quantity) FROM stock_moves WHERE item = ? GROUP BY batch
       HAVING sum(quantity) <> 0 ORDER BY batch`,
      item,
    ),
    cost: valueStockOf(database, [item], BACK, 'exclusive').reduce((sum, { value }) => sum + value, 0),
  });

  for (let seed = 1; seed <= BILLS; seed++) {
    const random = new Random(seed);
    const type = random.pick(['SIN', 'PIN'] as const);
    shuffle(shop, random);
    const bill = await mixedBill(shop, random, type);
    const { account_id: account } = bill.draft.party;
    const item = masters.items[0]?.id ?? '';
    // Taken after the shuffle, which decides the party and item, and before the bill is saved.
    const before = { money: balance(account), taxes: taxes(database), goods: goods(item) };
    // Read back from the books, since the returns look for their original by the stored number.
    const { invoice_number } = await shop.books.read(`invoice/${await page.save(bill)}`);
    const returns = random.between(1, 3);
    for (let count = 1; count <= returns; count++) {
      await bringBack(shop, random, type === 'SIN' ? 'SR' : 'PR', invoice_number, count === returns);
      // The last return is left alone: counting it anew or deleting it would leave goods
      // outstanding and the figures could not match.
      if (count < returns && random.chance(0.4)) await correctReturn(shop, random);
    }
    expect({ money: balance(account), taxes: taxes(database), goods: goods(item) }, `seed ${seed}`).toEqual(
      before,
    );
  }
});

test("what last year billed comes back whole in both years' books", async () => {
  const { lastFile, database, masters } = twoYears();
  const old = new Database(lastFile);
  onTestFinished(() => void old.close());
  // Both shops are given the same masters, so one item id serves for the figures of both.
  const [last, now] = [old, database].map(books => shopWith(books, masters, new Random(1)));
  if (!last || !now) throw new Error('There are two years.');
  followYear(database, old);

  for (let seed = 1; seed <= BILLS_OF_LAST_YEAR; seed++) {
    const random = new Random(seed);
    const type = random.pick(['SIN', 'PIN'] as const);
    shuffle(last, random);
    const bill = await mixedBill(last, random, type);
    const { account_id: account } = bill.draft.party;
    const item = masters.items[0]?.id ?? '';
    // Money and taxes are added over both books because a return may be entered in either. Stock
    // is read from the present year's alone.
    const figures = () => ({
      money: last.balance(account) + now.balance(account),
      taxes: taxes(old) + taxes(database),
      stock: now.stock(item),
    });
    const before = figures();
    const { invoice_number } = await last.books.read(`invoice/${await last.page.save(bill)}`);
    // The present books must take in the new bill before a return is entered there.
    followYear(database, old);
    const returns = random.between(1, 4);
    for (let count = 1; count <= returns; count++) {
      // The financial year ends on 31 March, so the first day belongs to last year's books and the
      // second to the present ones.
      const [shop, day] = random.chance(0.4) ? [last, '2026-03-30'] : [now, '2026-04-12'];
      const back = type === 'SIN' ? 'SR' : 'PR';
      await bringBack(shop, random, back, invoice_number, count === returns, day);
      followYear(database, old);
    }
    expect(figures(), `seed ${seed}`).toEqual(before);
  }
});
