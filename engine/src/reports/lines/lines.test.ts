/*
 * The tests save bills and goods receipts in a sample shop, then read them back through the report
 * addresses or `purchaseRegister`. `shop` gives most tests a fresh sample with two helpers, one
 * that saves a plain bill and one that asks for the bill lines of June 2025. Where a case can't
 * come from a plain bill, the test changes the stored rows by SQL and asks again, so the order of
 * the steps in each test matters.
 */
import { type BillLine, readBillLines } from '@zarvo/native-contract/books/reports/lines/bill-lines';
import { expect, test } from 'vitest';
import { goodsReceipt } from '../../../testing/goods-receipt';
import { sampleShop } from '../../../testing/sample-shop';
import { saveInvoice } from '../../sample/save-invoice';
import { Change } from '../../writing/change';
import { purchaseRegister } from './registers';

const JUNE = 'start_date=2025-06-01&end_date=2025-06-30';

function shop() {
  const sample = sampleShop();
  const { books, page } = sample;
  return {
    ...sample,
    // The period comes first in each query, so a test adds only its kind and filters.
    lines: async (query: string): Promise<BillLine[]> =>
      readBillLines((await books.read(`stock-reports/bill-lines?${JUNE}&${query}`)).data),
    save: async (type: 'SIN' | 'PIN' | 'SR', date: string, units: number) =>
      page.save(await page.plainBill(type, date, units)),
  };
}

test('goods that came without a bill and without a price are counted, and their cost stays unknown', async () => {
  const { books, lines, save, ...sample } = shop();
  const bill = await save('PIN', '2025-06-10', 5);
  await books.write('POST', 'inventory-movements', goodsReceipt({ books, ...sample }, '2025-06-05'));
  const found = await lines('kind=purchases');
  // The delivery of 5 June comes before the bill of 10 June. Its amount is null and not 0, so that
  // an unknown cost can't be taken for goods that were free.
  expect(found.map(({ bill_id, receipt, qty, amount }) => [bill_id, receipt, qty, amount])).toEqual([
    ['', true, 10, null],
    [bill, false, 5, expect.any(Number)],
  ]);
  expect(found[0]).toMatchObject({ bill: 'DC 7', batch: 'NEW1', rate: null, price: null, value: null });
  expect(found[1]?.ref).toMatch(/\d$/);
  // Goods without a bill carry no GSTIN to judge by, so a choice by registration has to leave them
  // out.
  expect(await lines('kind=purchases&registration=registered')).not.toContainEqual(
    expect.objectContaining({ receipt: true }),
  );
});

test('suppliers without an account who share a name stand in the register under their places', () => {
  const { database, masters } = shop();
  const [party] = masters.suppliers;
  const [item] = masters.items;
  if (!party || !item) throw new Error('The sample has no supplier.');
  const places = ['Guntur', 'Tenali'];
  // Both bills share the supplier's name and the item, and differ only in the place. If the place
  // weren't part of what tells parties apart, the register would have one row with a quantity of 2
  // instead of two rows with 1 each.
  for (const [index, place] of places.entries()) {
    saveInvoice(new Change(database), masters, {
      ...{ type: 'PIN', number: String(index), date: '2025-06-10', payment: 'cash' },
      party: { ...party, town: { ...party.town, place } },
      lines: [{ item, units: 1, rate: 10 }],
    });
  }
  const bought = purchaseRegister(database, { start: '2025-06-01', end: '2025-06-30' });
  expect(bought.map(({ party_id, area, quantity }) => [party_id, area, quantity]).sort()).toEqual(
    places.map(place => ['', place, 1]),
  );
});

test('a return stands beside the sale that it names, and only among its own kind of party', async () => {
  const { database, lines, save } = shop();
  await save('SIN', '2025-06-10', 4);
  const returned = await save('SR', '2025-06-12', 1);
  const [sold] = await lines('kind=sales');
  // Asking for both kinds and joining the answers spares the test from knowing which kind the
  // sample's customer is. A return that came under both would appear twice and fail the next
  // check.
  const matches = await Promise.all(
    ['Dealer', 'Farmer'].map(match => lines(`kind=sales-returns&match=${match}`)),
  );
  expect(matches.flat()).toEqual([expect.objectContaining({ bill_id: returned, qty: 1 })]);
  expect(matches.flat()[0]?.sale).toEqual({
    bill: sold?.bill,
    date: '2025-06-10',
    qty: 4,
    price: sold?.price,
    amount: sold?.amount,
  });

  // What came back of last year's sales names a bill that only those books have.
  database
    .prepare("UPDATE invoice_items SET original_invoice_date = '2025-02-10' WHERE invoice = ?")
    .run(returned);
  const [dealer = [], farmer = []] = await Promise.all(
    ['Dealer', 'Farmer'].map(match => lines(`kind=sales-returns&match=${match}`)),
  );
  // The number and date that the return itself names are still told. What only the sale's own line
  // could tell is null.
  const unknown = { qty: null, price: null, amount: null };
  expect([...dealer, ...farmer][0]?.sale).toEqual({ bill: sold?.bill, date: '2025-02-10', ...unknown });
});

test('a price is told that is more than a tenth off the master’s, and each of an item that has none', async () => {
  const { books, database, masters, lines, save } = shop();
  await save('SIN', '2025-06-10', 4);
  const [sold] = await lines('kind=sales');
  const [item] = masters.items;
  const price = sold?.price ?? 0;
  // Sets the master's sale price, then gives the percentage of each line that the report tells; an
  // empty list means that the bill's price passed.
  const told = async (salePrice: number) => {
    database.prepare('UPDATE stock SET sale_price = ? WHERE id = ?').run(salePrice, item?.id);
    const answer = await books.read(
      `stock-reports/extended?variant=rate_verification&invoice_type=SIN&unit=units&${JUNE}&from=${salePrice}`,
    );
    return answer.data.rows.map((row: Record<string, unknown>) => row.difference_percent);
  };
  // Dividing by 1.1 puts the bill exactly 10% above the master's price, and by 0.9 exactly 10%
  // below it. Both are still within the limit, while 1.101 makes it 10.1% and is told.
  expect(await told(price / 1.1)).toEqual([]);
  expect(await told(price / 0.9)).toEqual([]);
  expect(await told(price / 1.101)).toEqual([expect.closeTo(10.1, 4)]);
  const priceBeforeGst = database.prepare('UPDATE stock SET alternate_sale_price = ? WHERE id = ?');
  // With a sale price of 0 the master's price has to come from the one before GST. That is set so
  // that adding the tax gives the bill's price again, and nothing is told. Once it is null too, no
  // price is known and the line comes with a difference of 0.
  priceBeforeGst.run((price * 100) / (100 + (item?.gst_rate ?? 0)), item?.id);
  expect(await told(0)).toEqual([]);
  priceBeforeGst.run(null, item?.id);
  expect(await told(0)).toEqual([0]);
});

test('the price of a supplier without a GSTIN is the one on his bill, wherever it is listed', async () => {
  const { books, database, masters } = sampleShop();
  const [item] = masters.items;
  const [supplier] = masters.suppliers;
  if (!item || !supplier) throw new Error('The sample has no goods.');
  const change = new Change(database);
  change.update('stock', item.id, { purchase_price: 100 });
  const party = { ...supplier, gstin: '' };
  const buy = (number: string, billed: number) => {
    // The rate is before tax, so that 18% on top gives `billed` for each unit: 5 units come to 510
    // for a price of 102, and to 590 for 118.
    const line = { item, units: 5, gst_rate: 18, rate: billed / 1.18 };
    saveInvoice(change, masters, {
      ...{ type: 'PIN', date: '2025-06-10', number, party, payment: 'credit', lines: [line] },
    });
  };
  buy('1', 102);
  buy('2', 118);
  const rows = async (query: string) => {
    const { data } = await books.read(`stock-reports/extended?variant=${query}&unit=units&${JUNE}`);
    return data.rows.filter((row: { item_id: string }) => row.item_id === item.id);
  };
  // Against a master's price of 100, 102 is only 2% off and stays out, while 118 is 18% off. If
  // the tax were taken off first, 118 would become 100 and no bill would be listed.
  expect(await rows('rate_verification&invoice_type=PIN')).toMatchObject([
    { reference: '2', price: 118, difference_percent: 18 },
  ]);
  // Without a purchase price in the master, the rate comes from a bill, and there too it has to be
  // the full 118.
  change.update('stock', item.id, { purchase_price: 0 });
  expect(await rows('bank')).toMatchObject([{ rate: 118 }]);
  const { data } = await books.read(`items/${item.id}/price-history?kind=purchase&account=&gstin=&name=`);
  expect(data.lines).toMatchObject([
    { bill: '2', rate: 118, rate_incl: 118, taxable: 590, net_amount: 590 },
    { bill: '1', rate: 102, rate_incl: 102, taxable: 510, net_amount: 510 },
  ]);
});

test('a batch that was sold in the period comes with all its sales, stock without a batch with none but those', async () => {
  const { books, database, masters, save } = shop();
  const bills = [
    await save('SIN', '2025-05-10', 1),
    await save('SIN', '2025-05-11', 2),
    await save('SIN', '2025-06-10', 3),
    await save('SIN', '2025-06-11', 4),
  ];
  // The first and the third bill: one from May, before the period, and one from within it.
  const [early = '', , late = ''] = bills;
  const setBatch = database.prepare('UPDATE invoice_items SET batch_number = ? WHERE invoice = ?');
  // Every line loses its batch first, and only then do two of them get B1. The bills of 11 May and
  // 11 June stay without one.
  for (const bill of bills) setBatch.run('', bill);
  for (const bill of [early, late]) setBatch.run('B1', bill);
  // At the counter, where only the bill tells of the buyer.
  database.prepare('UPDATE invoice_master SET party_account = NULL WHERE id = ?').run(late);
  // All bills get the new place, yet only the one without an account may show it: the others take
  // their area from the account.
  database.prepare("UPDATE invoice_party_details SET place = 'Ongole'").run();
  const { data } = await books.read(
    `stock-reports/extended?variant=batch_sales&item=${masters.items[0]?.id}&${JUNE}`,
  );
  const found = data.rows.map(({ batch_number, quantity, area }: Record<string, unknown>) => [
    ...[batch_number, quantity, area],
  ]);
  // The first row's area stands for that of the account, whatever the sample has there. The sale
  // of 2 units on 11 May is missing from the list, as it has no batch and lies before the period.
  const area = found[0][2];
  expect(found).toEqual([
    ['B1', 1, area],
    ['B1', 3, 'ONGOLE'],
    ['', 4, area],
  ]);
});
