import type { BillLine } from '@zarvo/bill-model/bill-line';
import { newChargeLine } from '@zarvo/bill-model/item-line';
import { patchLineBatch, setLineBatchNumber } from '@zarvo/bill-model/line-batches';
import { setChargeAmount, setChargeType, setLineUnits } from '@zarvo/bill-model/line-changes';
import { recomputeLine } from '@zarvo/bill-model/line-figures';
import { recordsOfDays } from '@zarvo/native-contract/books/columns';
import type { ChangedDocumentRow } from '@zarvo/native-contract/books/documents/document-register';
import type { SavedInvoice } from '@zarvo/native-contract/books/documents/saved-invoice';
import type { StockItem } from '@zarvo/native-contract/books/items/items';
import { value } from '@zarvo/service/database';
import { expect, test } from 'vitest';
import { sampleShop } from '../../testing/sample-shop';
import { saveInvoice } from '../sample/save-invoice';
import { Change } from '../writing/change';

const DAY = '2025-09-12';
const percent = (value: number) => ({ basis: 'percent' as const, value });
const YEAR = 'start_date=2025-04-01&end_date=2026-03-31';

test('a sale takes the next number, which no edit changes, and leaves nothing behind when it is deleted', async () => {
  const { books, page, masters, balance, stock } = sampleShop();
  const [customer, item] = [masters.customers[0]?.account ?? '', masters.items[0]?.id ?? ''];
  const before = stock(item);
  const first: SavedInvoice = await books.read(
    `invoice/${await page.save(await page.plainBill('SIN', DAY, 4))}`,
  );
  const id = await page.save(await page.plainBill('SIN', DAY, 2));
  const second: SavedInvoice = await books.read(`invoice/${id}`);
  expect(second.series_number).toBe(first.series_number + 1);
  expect(second.invoice_number).toBe(`${second.series}${second.series_number}`);
  expect(balance(customer)).toBe(Math.round((first.net_amount + second.net_amount) * 100));
  expect(stock(item)).toBe(before - 6);

  // What a page must not change is left alone, whatever it sends.
  const bill = await page.openBill(id);
  await page.save({ ...bill, draft: { ...bill.draft, invoice_number: 'MINE-1', transport: 'Lorry' } });
  const changed: SavedInvoice = await books.read(`invoice/${id}`);
  expect(changed).toEqual({ ...second, transport: 'Lorry' });

  await books.write('DELETE', `invoice/${id}`);
  await expect(books.read(`invoice/${id}`)).rejects.toThrow('meanwhile');
  expect(balance(customer)).toBe(Math.round(first.net_amount * 100));
  expect(stock(item)).toBe(before - 4);
});

test('a sale of more than there is goes through, and its answer says what is missing', async () => {
  const { books, page } = sampleShop();
  const sell = async (units: number) => {
    const bill = await page.plainBill('SIN', DAY, units);
    const [batch] = bill.lines[0]?.batches ?? [];
    const { short_stock } = await books.write('POST', 'outward-invoice', page.outwardBody(bill));
    return { batch, short_stock };
  };
  const { batch, short_stock } = await sell(1);
  expect(short_stock).toEqual([]);
  const left = (batch?.closing_stock ?? 0) - 1;
  expect(await sell(left + 2)).toMatchObject({
    short_stock: [{ batch_number: batch?.number, units: 2, name: expect.any(String) }],
  });
});

test('a purchase that is corrected to less than was sold of it says what is missing now', async () => {
  const { books, page } = sampleShop();
  const bought = await page.plainBill('PIN', DAY, 20);
  const typed = { batch_id: '', batch_number: 'LATE1', manufactured: '', expiry: '' };
  const id = await page.save({ ...bought, lines: bought.lines.map(line => ({ ...line, ...typed })) });
  const sale = await page.plainBill('SIN', DAY, 15);
  await page.save({ ...sale, lines: sale.lines.map(line => setLineBatchNumber(line, 'LATE1')) });
  const correct = async () => {
    const bill = await page.openBill(id);
    const lines = bill.lines.map(line => setLineUnits(line, 5, bill.tax));
    return (await books.write('PUT', `invoice/${id}`, page.editedBody({ ...bill, lines }))).short_stock;
  };
  expect(await correct()).toEqual([{ name: sale.lines[0]?.name, batch_number: 'LATE1', units: 10 }]);
  // Another save, which takes nothing away, has nothing to say.
  expect(await correct()).toEqual([]);
});

test('a godown that had too few is named, though the others have enough', async () => {
  const { books, page, database } = sampleShop();
  const stock_location = new Change(database).insert('godowns', { name: 'Shop floor' });
  const bill = await page.plainBill('SIN', DAY, 3);
  const lines = bill.lines.map(line => ({ ...line, stock_location }));
  const { short_stock } = await books.write('POST', 'outward-invoice', page.outwardBody({ ...bill, lines }));
  expect(short_stock).toEqual([{ name: lines[0]?.name, batch_number: '', godown: 'Shop floor', units: 3 }]);
});

test('a known batch that is bought again without its dates stays one batch', async () => {
  const { books, page } = sampleShop();
  const bill = await page.plainBill('PIN', DAY, 20);
  const [line] = bill.lines;
  const itemOf = async (): Promise<StockItem | undefined> =>
    (await books.read('items')).find(({ id }: StockItem) => id === line?.product_id);
  const known = (await itemOf())?.batches.find(({ number }) => number !== '');
  const typed = { batch_id: '', batch_number: known?.number ?? '', manufactured: '', expiry: '' };
  await page.save({ ...bill, lines: bill.lines.map(other => ({ ...other, ...typed })) });
  const batches = (await itemOf())?.batches ?? [];
  expect(batches.filter(({ number }) => number === known?.number)).toMatchObject([
    { id: known?.id, expiry_date: known?.expiry_date, closing_stock: (known?.closing_stock ?? 0) + 20 },
  ]);
});

test('free goods on a line of their own are of the batch that they came with', async () => {
  const { books, page } = sampleShop();
  const bill = await page.plainBill('PIN', DAY, 50);
  const [line] = bill.lines;
  if (!line) throw new Error('The bill has no line.');
  const billed = { ...line, batch_id: '', batch_number: 'F1', manufactured: '01/01/26', expiry: '31/08/26' };
  const free = setLineUnits({ ...billed, id: 'free', manufactured: '', expiry: '' }, 5, bill.tax);
  const id = await page.save({ ...bill, lines: [free, billed] });
  const batches = async () => {
    const items: StockItem[] = await books.read('items');
    const ofItem = items.find(({ id }) => id === line.product_id)?.batches;
    return ofItem?.filter(({ number }) => number === 'F1');
  };
  expect(await batches()).toMatchObject([{ expiry_date: '2026-08-31', closing_stock: 55 }]);

  // A date that is corrected on the first of them is corrected for all.
  const saved = await page.openBill(id);
  const [first, ...others] = saved.lines;
  if (!first) throw new Error('The saved bill has no line.');
  await page.save({ ...saved, lines: [patchLineBatch(first, { expiry: '31/08/27' }), ...others] });
  expect(await batches()).toMatchObject([{ expiry_date: '2027-08-31', closing_stock: 55 }]);
});

test('a bill for a party that is gone says which', async () => {
  const { page } = sampleShop();
  const bill = await page.plainBill('SIN', DAY, 1);
  const party = { ...bill.draft.party, name: 'Yakub Basha', account_id: 'merged000000001' };
  await expect(page.save({ ...bill, draft: { ...bill.draft, party } })).rejects.toThrow(
    'Yakub Basha is not among the accounts any more. Choose the party again.',
  );
});

test('the register lists changed bills by the day of the change, each with the version before it', async () => {
  const { books, page } = sampleShop();
  const id = await page.save(await page.plainBill('SIN', '2025-06-01', 2));
  const bill = await page.openBill(id);
  await page.save({ ...bill, draft: { ...bill.draft, transport: 'Lorry' } });
  await books.write('DELETE', `invoice/${id}`);
  const { data } = await books.read(`document-register?${YEAR}&changed=true`);
  const changes = recordsOfDays<ChangedDocumentRow>(data);
  expect(changes).toMatchObject([
    { status: 'M', number: bill.saved?.invoice_number, date: '2025-06-01', net: bill.saved?.net_amount },
    { status: 'D', changed_at: '2025-09-12 10:30:00' },
  ]);
  const kept = await books.read(`altered-invoices/${changes[0]?.id}`);
  expect(kept).toEqual({ ...bill.saved, id: changes[0]?.id, invoice_id: '' });
});

test('goods come back against their bill, and no more than it had', async () => {
  const { books, page, masters } = sampleShop();
  await page.save(await page.plainBill('SIN', DAY, 5));
  const back = await page.plainBill('SR', DAY, 3);
  const id = await page.save(back);
  const query = `type=SR&account=${masters.customers[0]?.account}&products=${masters.items[0]?.id}`;
  const { data } = await books.read(`return-bill-lines?${query}`);
  expect(data.lines).toMatchObject([{ quantity: 5, bill_quantity: 5, returned: 3, year: '' }]);
  expect((await books.read(`return-bill-lines?${query}&exclude=${id}`)).data.lines[0].returned).toBe(0);
  await expect(page.save(back)).rejects.toThrow('only 2 units are left to return');
  // Another program may send the number as it was typed.
  const body = page.inwardBody(back);
  const original = back.lines[0]?.original_invoice_number;
  const items = body.items.map(item => ({ ...item, original_invoice_number: `${original} ` }));
  const sent = books.write('POST', 'inward-invoice', { ...body, items });
  await expect(sent).rejects.toThrow('only 2 units are left to return');
});

test('what only rounds a bill is no discount on its goods, whatever it is called', async () => {
  const { books, page, masters } = sampleShop();
  for (const amount of [0.4, 12]) {
    const bill = await page.plainBill('SIN', DAY, 5);
    const charge = setChargeType({ ...newChargeLine('2', bill.tax), name: 'R/OFF' }, 'LESS', bill.tax);
    await page.save({ ...bill, lines: [...bill.lines, setChargeAmount(charge, amount, bill.tax)] });
  }
  const { data } = await books.read(`return-bill-lines?type=SR&account=${masters.customers[0]?.account}`);
  expect(data.lines).toMatchObject([{ taken_off: 12 }, { taken_off: 0 }]);
});

test('what came back of a sale counts for whoever has the bill by now', async () => {
  const { books, page, masters } = sampleShop();
  const id = await page.save(await page.plainBill('SIN', DAY, 5));
  await page.save(await page.plainBill('SR', DAY, 3));
  masters.customers.reverse();
  const { draft } = await page.plainBill('SIN', DAY, 1);
  const bill = await page.openBill(id);
  await page.save({ ...bill, draft: { ...bill.draft, party: draft.party } });
  const { data } = await books.read(`return-bill-lines?type=SR&account=${draft.party.account_id}`);
  expect(data.lines).toMatchObject([{ quantity: 5, returned: 3, left: 2 }]);
  await expect(page.save(await page.plainBill('SR', DAY, 3))).rejects.toThrow('only 2 units are left');
});

test('goods of a supplier who got his GSTIN later go back without tax, which nobody had claimed', async () => {
  const { books, page } = sampleShop();
  const bill = await page.plainBill('PIN', DAY, 4);
  const party = { ...bill.draft.party, gstin: '' };
  const id = await page.save({ ...bill, draft: { ...bill.draft, party } });
  const { net_amount, items } = await books.read(`invoice/${id}`);
  const back = async (gstin: string) =>
    (await books.read(`return-bill-lines?type=PR&account=${party.account_id}&gstin=${gstin}`)).data.lines;
  const price = net_amount / 4;
  const prices = { billed_rate: price, included_unit_price: price };
  expect(await back('37AAAPL1111A1ZP')).toMatchObject([{ ...prices, tax_rate: 0, unit_price: price }]);
  // Chosen again with his GSTIN, both papers are to have the same tax.
  const { tax_rate, taxable_amount } = items[0];
  expect(tax_rate).toBeGreaterThan(0);
  expect(await back('')).toMatchObject([{ ...prices, tax_rate, unit_price: taxable_amount / 4 }]);
});

test.each([
  ['SIN', 'SR', { invoice_date: '2025-09-10' }],
  ['PIN', 'PR', { invoice_date: '2025-09-10', invoice_number: 'C-77' }],
] as const)(
  'what came back of a %s stays so when its number or date is corrected',
  async (type, back, corrected) => {
    const { books, page } = sampleShop();
    const bill = await page.openBill(await page.save(await page.plainBill(type, DAY, 5)));
    const returned = await page.save(await page.plainBill(back, DAY, 3));
    await page.save({ ...bill, draft: { ...bill.draft, ...corrected } });
    const { items }: SavedInvoice = await books.read(`invoice/${returned}`);
    const { invoice_number } = { invoice_number: bill.draft.invoice_number, ...corrected };
    expect(items).toMatchObject([
      { original_invoice_date: '2025-09-10', original_invoice_number: invoice_number },
    ]);
    await expect(page.save(await page.plainBill(back, DAY, 3))).rejects.toThrow('only 2 units are left');
  },
);

test('a purchase of bare amounts has no goods to return, but is known as entered', async () => {
  const { books, page, masters } = sampleShop();
  const bill = await page.plainBill('PIN', DAY, 1);
  const amount: Partial<BillLine> = { calculation_mode: 'amount', quantity: 0, entered_amount: 500 };
  const lines = bill.lines.map(line => recomputeLine({ ...line, ...amount }, bill.tax));
  await page.save({ ...bill, draft: { ...bill.draft, invoice_number: 'KA/12' }, lines });
  const { data } = await books.read(`return-bill-lines?type=PR&account=${masters.suppliers[0]?.account}`);
  expect(data).toMatchObject({ lines: [], entered: [{ number: 'KA/12', date: DAY }] });
});

test.each<[string, Partial<BillLine>]>([
  ['sold without GST before the item had a rate', { gst_rate: 0, included_unit_price: 100 }],
  ['sold for less to a party without a GSTIN', { included_unit_price: 12.35, discounts: [percent(2.5)] }],
  ['sold at a total', { calculation_mode: 'line_total', entered_amount: 100.01 }],
])('all goods back leave nothing owed: %s', async (_, sold) => {
  const { page, masters, balance } = sampleShop();
  const customer = masters.customers.find(({ gstin }) => !gstin);
  if (customer) masters.customers.unshift(customer);
  const sale = await page.plainBill('SIN', DAY, 2000);
  expect(sale.tax.hasGstin).toBe(false);
  const lines = sale.lines.map(line =>
    recomputeLine({ ...line, amount_tax_basis: 'inclusive', ...sold }, sale.tax),
  );
  await page.save({ ...sale, lines });
  expect(balance(customer?.account ?? '')).toBeGreaterThan(0);
  await page.save(await page.plainBill('SR', DAY, 2000));
  expect(balance(customer?.account ?? '')).toBe(0);
});

test('what an item was sold for comes with its discount before GST, newest first', async () => {
  const { books, page, masters } = sampleShop();
  const [buyer, other] = masters.customers;
  await page.save(await page.plainBill('SIN', '2025-09-11', 5));
  const bill = await page.plainBill('SIN', DAY, 1);
  const lines = bill.lines.map(line => {
    const discounted: Partial<BillLine> = {
      discount_tax_basis: 'inclusive',
      discounts: [{ basis: 'amount', value: 1.18 }],
    };
    return recomputeLine({ ...line, ...discounted, gst_rate: 18 }, bill.tax);
  });
  await page.save({ ...bill, lines });
  const path = `items/${masters.items[0]?.id}/price-history?kind=sale`;
  const { data } = await books.read(`${path}&account=${buyer?.account}`);
  expect(data.lines).toMatchObject([
    { date: DAY, discount: 1, this_party: true },
    { date: '2025-09-11', quantity: 5, discount: 0 },
  ]);
  const elsewhere = await books.read(`${path}&account=${other?.account}`);
  expect(elsewhere.data.lines).toMatchObject([{ this_party: false }, { this_party: false }]);
});

test('one list makes a bill in each book that sells some of it', async () => {
  const { books, page, masters, database } = sampleShop();
  const categories = [...masters.itemsByCategory.keys()].slice(0, 2);
  for (const category of categories) {
    new Change(database).update('document_series', masters.book('SIN', category).series, {
      multi_key: 'Counter',
    });
  }
  const body = await page.multiBody(DAY, categories);
  const { data } = await books.write('POST', 'multi-invoice/Counter', body);
  expect(data.invoiceIDs).toHaveLength(2);
  const nowhere = await books.write('POST', 'multi-invoice/Nowhere', body);
  expect(nowhere.data.invoiceIDs).toEqual([]);

  const others = [...masters.itemsByCategory.keys()].slice(0, 3);
  const stray = await page.multiBody(DAY, others);
  await expect(books.write('POST', 'multi-invoice/Counter', stray)).rejects.toThrow(
    'is not sold on Counter bills',
  );
  expect(value(database, 'SELECT count(*) FROM invoice_master')).toBe(2);
});

test("a supplier's paper with goods of two categories is entered on a bill of each", async () => {
  const { books, database, masters } = sampleShop();
  const [party] = masters.suppliers;
  const [item] = masters.items;
  const other = masters.items.find(({ category }) => category !== item?.category);
  if (!party || !item || !other) throw new Error('The sample has suppliers and goods.');
  const bill = { type: 'PIN', date: DAY, number: 'PA/150', party, payment: 'credit' } as const;
  saveInvoice(new Change(database), masters, { ...bill, lines: [{ item, units: 1 }] });
  const [own = '', others = ''] = [item, other].map(({ category }) =>
    value<string>(
      database,
      'SELECT transaction_type FROM document_series WHERE id = ?',
      masters.book('PIN', category).series,
    ),
  );
  const entered = async (type: string) => {
    const query = `account=${party.account}&transaction_type=${type}`;
    const { data } = await books.read(`entered-bills?${query}`);
    // A photographed bill hears of them with the supplier's goods.
    expect((await books.read(`return-bill-lines?type=PR&${query}`)).data.entered).toEqual(data);
    return data.length;
  };
  expect([await entered(own), await entered(others), await entered('')]).toEqual([1, 0, 1]);
  new Change(database).update('transaction_types', others, { item_categories: '[]' });
  expect(await entered(others)).toBe(1);
});

test.each([
  ['an unknown series', { document_series: 'gone' }, 'Choose the bill type and bill book.'],
  ['a credit bill without an account', { party: { account_id: '' } }, 'Choose a saved account'],
  ['a card bill without the account paid into', { payment_mode: 'card' }, 'the money was paid into'],
  ['a day outside the year', { invoice_date: '2024-03-31' }, 'is not in these books'],
  ['a batch of another item', { item: { batch_id: 'gone' } }, 'batch'],
  ['an item that is gone', { item: { id: 'gone' } }, 'is not in the books'],
  [
    'a total beyond whole paise',
    { item: { excluded_unit_price: 9e15, included_unit_price: 9e15 } },
    'too large',
  ],
])(
  'refuses %s and saves nothing',
  async (_, { item = {}, party = {}, ...header }: Record<string, object | string>, reason) => {
    const { books, page, database } = sampleShop();
    const body = page.outwardBody(await page.plainBill('SIN', DAY, 1));
    const sent = {
      ...body,
      ...header,
      party: { ...body.party, ...Object(party) },
      items: body.items.map(line => ({ ...line, ...Object(item) })),
    };
    await expect(books.write('POST', 'outward-invoice', sent)).rejects.toThrow(reason);
    expect(value(database, 'SELECT count(*) FROM invoice_master')).toBe(0);
  },
);
