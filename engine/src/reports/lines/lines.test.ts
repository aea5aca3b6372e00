import type { BillLine } from '@zarvo/native-contract/books/reports/lines/bill-lines';
import { expect, test } from 'vitest';
import { goodsReceipt } from '../../../testing/goods-receipt';
import { sampleShop } from '../../../testing/sample-shop';

const JUNE = 'start_date=2025-06-01&end_date=2025-06-30';

function shop() {
  const sample = sampleShop();
  const { books, page } = sample;
  return {
    ...sample,
    lines: async (query: string): Promise<BillLine[]> =>
      (await books.read(`stock-reports/bill-lines?${JUNE}&${query}`)).data,
    save: async (type: 'SIN' | 'PIN' | 'SR', date: string, units: number) =>
      page.save(await page.plainBill(type, date, units)),
  };
}

test('goods that came without a bill and without a price are counted, and their cost stays unknown', async () => {
  const { books, lines, save, ...sample } = shop();
  const bill = await save('PIN', '2025-06-10', 5);
  await books.write('POST', 'inventory-movements', goodsReceipt({ books, ...sample }, '2025-06-05'));
  const found = await lines('kind=purchases');
  expect(found.map(({ bill_id, receipt, qty, amount }) => [bill_id, receipt, qty, amount])).toEqual([
    ['', true, 10, null],
    [bill, false, 5, expect.any(Number)],
  ]);
  expect(found[0]).toMatchObject({ bill: 'DC 7', batch: 'NEW1', rate: null, price: null, value: null });
  expect(found[1]?.ref).toMatch(/\d$/);
  expect(await lines('kind=purchases&registration=registered')).not.toContainEqual(
    expect.objectContaining({ receipt: true }),
  );
});

test('a return stands beside the sale that it names, and only among its own kind of party', async () => {
  const { lines, save } = shop();
  await save('SIN', '2025-06-10', 4);
  const returned = await save('SR', '2025-06-12', 1);
  const [sold] = await lines('kind=sales');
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
});
