/*
 * Saves bills through the page and the engine, opens them again, changes one thing and compares
 * what the books then hold. The cases cover accounts, batch corrections, returns that follow their
 * bill, goods placed in godowns, and the limit on what can be returned. Most batch cases start
 * from boughtAndSold, which leaves 15 of 20 units in batch N1. Each test makes its own sample
 * shop, so the figures do not depend on the order of the tests.
 */
import { patchLineBatch, setLineBatch } from '@zarvo/bill-model/line-batches';
import { setLineUnits } from '@zarvo/bill-model/line-changes';
import type { SavedInvoice } from '@zarvo/native-contract/books/documents/saved-invoice';
import type { StockBatch } from '@zarvo/native-contract/books/items/items';
import { tuples } from '@zarvo/service/database';
import { expect, test } from 'vitest';
import type { TypedBill } from '../../testing/bill-page';
import { type SampleShop, sampleShop } from '../../testing/sample-shop';
import { typeCharge } from '../../testing/type-line';
import { Change } from '../writing/change';

// What a bill does to the books when it is opened and saved once more.

const DAY = '2025-09-12';

test('a bill stays on the accounts it was posted to, and new ones take those that its book has by now', async () => {
  const { books, page, masters, random, database } = sampleShop();
  const plain = await page.plainBill('SIN', DAY, 2);
  const cashBill: TypedBill = {
    ...plain,
    draft: { ...plain.draft, payment_mode: 'cash' },
    lines: [...plain.lines, typeCharge(random, '2', plain.tax)],
  };
  const id = await page.save(cashBill);
  // Whole entries in a fixed order, so that a changed amount is noticed as well as a changed
  // account.
  const ledger = () =>
    tuples(database, 'SELECT entry, account, debit, credit FROM ledger ORDER BY entry, position');
  const accounts = async (bill: string) => {
    const { debit_account, credit_account }: SavedInvoice = await books.read(`invoice/${bill}`);
    return { debit_account, credit_account };
  };
  const posted = ledger();
  const before = await accounts(id);

  const [account = '', cash_account = ''] = [masters.expenses[0], masters.bank];
  // The book gets other accounts after the bill was posted. Saved again unchanged, the bill must
  // not pick them up.
  new Change(database).update('transaction_types', plain.draft.transaction_type, { account, cash_account });
  await page.save(await page.openBill(id));
  expect(ledger()).toEqual(posted);
  expect(await accounts(id)).toEqual(before);
  // The same draft saved as a new bill does take them: a cash sale debits the book's cash account
  // and credits its sales account.
  expect(await accounts(await page.save(cashBill))).toEqual({
    debit_account: cash_account,
    credit_account: account,
  });
});

/** A purchase of 20 in batch N1, of which 5 were sold. */
async function boughtAndSold({ books, page, masters }: SampleShop) {
  const item = masters.items[0]?.id ?? '';
  const batches = async (): Promise<StockBatch[]> =>
    (await books.read('items')).find((one: { id: string }) => one.id === item).batches;
  const bought = await page.plainBill('PIN', DAY, 20);
  const named = { batch_number: 'N1', expiry: '31/03/2026' };
  const lines = bought.lines.map(line => patchLineBatch(line, named));
  const draft = { ...bought.draft, invoice_number: 'S/1' };
  const purchase = await page.save({ ...bought, draft, lines });
  const batch = (await batches()).find(({ number }) => number === 'N1');
  const sold = await page.plainBill('SIN', DAY, 5);
  const ofBatch = sold.lines.map(line => patchLineBatch(line, { ...named, manufactured: '' }));
  // Makes sure that typing the batch's details linked the line to the batch purchased. Otherwise
  // the sale would not draw on it, and the later figures would prove nothing.
  expect(ofBatch[0]?.batch_id).toBe(batch?.id);
  const sale = await page.save({ ...sold, lines: ofBatch });
  return { batches, purchase, sale, draft, lines, bought };
}

test.each([
  ['expiry', { expiry: '31/03/2027' }, { number: 'N1', expiry_date: '2027-03-31' }],
  ['number', { batch_number: 'N7' }, { number: 'N7', expiry_date: '2026-03-31' }],
])(
  'a mistyped batch %s is corrected for the goods that were sold of it, too',
  async (_, typed, corrected) => {
    const shop = sampleShop();
    const { batches, purchase, sale } = await boughtAndSold(shop);
    // An unchanged count shows that the batch was corrected in place, with no second one made
    // beside it.
    const count = (await batches()).length;
    const bill = await shop.page.openBill(purchase);
    await shop.page.save({ ...bill, lines: bill.lines.map(line => patchLineBatch(line, typed)) });
    const found = await batches();
    expect(found).toHaveLength(count);
    expect(found).toContainEqual(expect.objectContaining({ ...corrected, closing_stock: 15 }));
    // The sale was not opened or saved again; its line has to show the correction all the same.
    const [line] = (await shop.books.read(`invoice/${sale}`)).items;
    expect(line).toMatchObject({ batch_number: corrected.number, expiry: corrected.expiry_date });
  },
);

test('a purchase corrected to a batch that is there already joins it, with what was sold', async () => {
  const shop = sampleShop();
  const { batches, purchase, draft, lines, bought } = await boughtAndSold(shop);
  const other = lines.map(line => patchLineBatch(line, { batch_number: 'N2' }));
  // Brings another 20 units, in N2, so that the corrected purchase meets a batch with stock of its
  // own.
  await shop.page.save({ ...bought, draft: { ...draft, invoice_number: 'S/2' }, lines: other });
  const bill = await shop.page.openBill(purchase);
  await shop.page.save({
    ...bill,
    lines: bill.lines.map(line => patchLineBatch(line, { batch_number: 'N2' })),
  });
  // The pattern leaves out the sample shop's other batches. N2 ends with 20 + 20 - 5 = 35, and N1
  // is gone since nothing uses it any more.
  const found = (await batches()).filter(({ number }) => /^N\d$/.test(number));
  expect(found).toMatchObject([{ number: 'N2', closing_stock: 35 }]);
});

test('a batch that another purchase brought as well keeps its dates', async () => {
  const shop = sampleShop();
  const { batches, purchase, draft, lines, bought } = await boughtAndSold(shop);
  // The second purchase brings 20 more of the same N1, so the batch no longer belongs to the first
  // purchase alone.
  await shop.page.save({ ...bought, draft: { ...draft, invoice_number: 'S/2' }, lines });
  const bill = await shop.page.openBill(purchase);
  const changed = bill.lines.map(line => patchLineBatch(line, { expiry: '31/03/2027' }));
  await shop.page.save({ ...bill, lines: changed });
  const stock = (await batches())
    .filter(({ number }) => number === 'N1')
    .map(({ closing_stock }) => closing_stock);
  // The old N1 keeps the second purchase's 20 less the 5 sold, which is 15. The corrected 20 stand
  // in a batch of their own with the new expiry.
  expect(stock.sort()).toEqual([15, 20]);
});

// Both start with 15 in N1 and 20 in N2. A purchase of 10 with 4 sent back adds 6 to N2, giving
// 26; a sale of 10 with 4 brought back takes 6 from it, giving 14. N1 returns to 15 either way,
// which it would not if the return stayed behind.
test.each([
  ['PIN', 'PR', { N1: 15, N2: 26 }],
  ['SIN', 'SR', { N1: 15, N2: 14 }],
] as const)(
  'what came back of a %s goes along to the batch that its bill has now',
  async (type, back, stock) => {
    const shop = sampleShop();
    const { page } = shop;
    const { batches, draft, lines, bought } = await boughtAndSold(shop);
    const other = lines.map(line => patchLineBatch(line, { batch_number: 'N2' }));
    await page.save({ ...bought, draft: { ...draft, invoice_number: 'S/2' }, lines: other });

    const known = await batches();
    // Picks the batch by its id from the list read above, so both batches have to exist by then.
    const ofBatch = (bill: TypedBill, batch_number: string): TypedBill => ({
      ...bill,
      lines: bill.lines.map(line => {
        const { id = '' } = known.find(({ number }) => number === batch_number) ?? {};
        return setLineBatch({ ...line, batches: known }, id);
      }),
    });
    const id = await page.save(ofBatch(await page.plainBill(type, DAY, 10), 'N1'));
    await page.save(ofBatch(await page.plainBill(back, DAY, 4), 'N1'));
    // Just the first bill is moved to N2; its return is not touched.
    await page.save(ofBatch(await page.openBill(id), 'N2'));
    const held = (await batches()).map(({ number, closing_stock }) => [number, closing_stock] as const);
    expect(Object.fromEntries(held)).toMatchObject(stock);
  },
);

type Placed = [godown: string, units: number, pool: string];
const SPLIT: Placed[] = [
  ['Shop', 12, 'retail'],
  ['Store', 8, ''],
];

// Extra units stay unplaced when the goods were split, as nothing tells which godown got them: 12
// and 8 remain for 25. Cut to 15, the 5 come off Store, 8 to 3. Where one godown held all 20, it
// gets all 25.
test.each<[units: number, placed: Placed[], after: Placed[]]>([
  [25, SPLIT, SPLIT],
  [
    15,
    SPLIT,
    [
      ['Shop', 12, 'retail'],
      ['Store', 3, ''],
    ],
  ],
  [25, [['Shop', 20, 'retail']], [['Shop', 25, 'retail']]],
])('20 units corrected to %i stay in their godowns and pools', async (units, placed, after) => {
  const { books, page, database } = sampleShop();
  const purchase = await page.save(await page.plainBill('PIN', DAY, 20));
  const [line] = (await books.read(`invoice/${purchase}`)).items;
  for (const [name, quantity, trade_channel] of placed) {
    const location = new Change(database).insert('godowns', { name });
    // Quantities go in as units but are stored in thousandths, hence the division in the query
    // below.
    const part = { source_type: 'invoice_item', source_id: line.id, location, trade_channel, quantity };
    await books.write('POST', 'stock-pools/allocations', part);
  }
  const bill = await page.openBill(purchase);
  await page.save({ ...bill, lines: bill.lines.map(one => setLineUnits(one, units, bill.tax)) });
  const found = tuples(
    database,
    `SELECT godowns.name, quantity / 1000, trade_channel FROM inventory_stock_allocations placed
     JOIN godowns ON godowns.id = placed.location ORDER BY godowns.name`,
  );
  expect(found).toEqual(after);
});

test('a return can be saved again after its sale was cut, and still bring back no more', async () => {
  const { page } = sampleShop();
  const sale = await page.save(await page.plainBill('SIN', DAY, 10));
  const back = await page.save(await page.plainBill('SR', DAY, 8));
  const units = (bill: TypedBill, quantity: number): TypedBill => ({
    ...bill,
    lines: bill.lines.map(line => setLineUnits(line, quantity, bill.tax)),
  });
  // Cuts the sale below the 8 units that came back already; this is accepted.
  await page.save(units(await page.openBill(sale), 2));
  const saved = await page.openBill(back);
  // The return still brings 8 against a sale of 2, but no more than it did before, so a change of
  // transport goes through.
  await page.save({ ...saved, draft: { ...saved.draft, transport: 'Lorry' } });
  await page.save(units(saved, 7));
  // The page's copy still says 8, but 7 are stored by now. Going back to 8 is therefore an
  // increase, and is held against the 2 units of the sale.
  await expect(page.save(units(saved, 8))).rejects.toThrow('only 2 units are left to return');
});
