/*
 * Follows one item of a sample shop through two godowns, by way of bills, transfers and stock
 * adjustments. `shopWithGodowns` sets up the shop and adds helpers that write through the routes
 * and read the balances back, so each test can compare units per godown after each step. The
 * expected numbers build on the steps before them, so the order within a test matters.
 */
import type { GodownStock, StockPoolEntry } from '@zarvo/native-contract/books/stock-pools/stock-pools';
import { expect, test } from 'vitest';
import { expectBooksToAgree } from '../../testing/agreeing-books';
import { sampleShop } from '../../testing/sample-shop';

const DAY = '2025-09-12';

/** A shop with two godowns, and the item that its plain bills are about. */
async function shopWithGodowns() {
  const shop = sampleShop();
  const { books, masters } = shop;
  const add = async (name: string) =>
    (await books.write('POST', 'stock-pools/locations', { name, code: '' })).data;
  const [store, counter] = [await add('Store'), await add('Counter')];
  const product = masters.items[0]?.id ?? '';
  const read = async (address: string) => (await books.read(`stock-pools/${address}`)).data;
  return {
    ...shop,
    product,
    store: store.id as string,
    counter: counter.id as string,
    /** Units by godown. */
    async held(exclude = ''): Promise<Record<string, number>> {
      // Balances of zero aren't in the answer, so a godown without a key here holds nothing. The
      // empty key stands for goods that lie in no godown.
      const { balances }: GodownStock = await read(`godown-stock?exclude_invoice=${exclude}`);
      const own = balances.filter(balance => balance.product === product);
      return Object.fromEntries(own.map(({ location, quantity }) => [location, quantity]));
    },
    entries: (): Promise<StockPoolEntry[]> => read(`sources?product=${product}`),
    /** A bill of the item whose goods come to or leave a godown. */
    async bill(type: 'PIN' | 'SIN', units: number, stock_location: string): Promise<string> {
      const bill = await shop.page.plainBill(type, DAY, units);
      return shop.page.save({ ...bill, lines: bill.lines.map(line => ({ ...line, stock_location })) });
    },
    // With an id the allocation is changed, without one it is made. The trade channel stays empty,
    // so an empty location as well leaves nothing chosen.
    place: (entry: StockPoolEntry | undefined, location: string, quantity: number, id = '') =>
      books.write(id ? 'PUT' : 'POST', `stock-pools/allocations${id && `/${id}`}`, {
        ...{ source_type: entry?.source_type, source_id: entry?.source_id },
        ...{ location, trade_channel: '', quantity },
      }),
    transfer: (from_location: string, to_location: string, quantity: number) =>
      books.write('POST', 'stock-pools/transfers', {
        ...{ product, transfer_date: DAY, quantity, from_location, to_location },
        ...{ from_channel: '', to_channel: '', reference: '', narration: '' },
      }),
  };
}

test('bills, transfers and damages move stock between godowns, which always add up to the stock', async () => {
  const shop = await shopWithGodowns();
  const { store, counter, books, database, product } = shop;
  const before = shop.stock(product);
  const bought = await shop.bill('PIN', 10, store);
  const sold = await shop.bill('SIN', 4, counter);
  expect(await shop.held()).toMatchObject({ [store]: 10, [counter]: -4 });
  // Without the sale the counter is back at zero and drops out. The stock from before the godowns
  // lies in none of them.
  expect(await shop.held(sold)).toEqual({ '': before, [store]: 10 });
  const { last_inward, last_outward } = (await books.read('stock-pools/godown-stock')).data;
  expect([last_inward[product], last_outward[product]]).toEqual([store, counter]);

  // More than lies there may go: the entry of what came may follow.
  await shop.transfer(store, counter, 12);
  // The store goes from 10 to 10 - 12 = -2 and the counter from -4 to 8.
  expect(await shop.held()).toMatchObject({ [store]: -2, [counter]: 8 });
  await expect(shop.transfer(store, store, 1)).rejects.toThrow('Choose a different godown or pool');
  expectBooksToAgree(database, DAY);

  const opened = await shop.page.openBill(bought);
  await shop.page.save({
    ...opened,
    lines: opened.lines.map(line => ({ ...line, stock_location: counter })),
  });
  // The bill's 10 units now come to the counter and no longer to the store: -2 - 10 = -12 and 8 +
  // 10 = 18. The transfer stays as it was.
  expect(await shop.held()).toMatchObject({ [store]: -12, [counter]: 18 });
  expectBooksToAgree(database, DAY);
  // No bill line names the store any more, but the transfer still does.
  await expect(books.write('DELETE', `stock-pools/locations/${store}`)).rejects.toThrow('not deleted');
});

test('an entry can be placed whole, never beyond, and shrinks with what it moved', async () => {
  const shop = await shopWithGodowns();
  const { store, counter, books, product, masters } = shop;
  const stock_batch = masters.items[0]?.batches[0]?.id;
  const entry = { product, stock_batch, adjustment_date: DAY, quantity_change: -12, reason: 'damage' };
  const named = { id: '', narration: 'Flood', item_name: '', sku: '', batch_number: '' };
  const { data: id } = await books.write('POST', 'stock-adjustments', { ...entry, ...named });
  // Reads the entry afresh at each call, so that its allocations are those after the last write.
  const flood = async () => (await shop.entries()).find(({ source_id }) => source_id === id);
  expect(await flood()).toMatchObject({ quantity: -12, reference: 'Flood', date: DAY, allocations: [] });

  const { data: first } = await shop.place(await flood(), store, 5);
  // Of the 12 damaged units 5 are placed, so 7 are left and 8 are too many.
  await expect(shop.place(await flood(), counter, 8)).rejects.toThrow('Only 7 of this stock entry are left');
  await shop.place(await flood(), counter, 7);
  // Its own 5 are free again while it is changed, but the counter has the other 7.
  await expect(shop.place(await flood(), store, 6, first.id)).rejects.toThrow('Only 5');
  await expect(shop.place(await flood(), '', 1)).rejects.toThrow('Choose a godown or a wholesale');
  // Damaged goods leave, so what is placed counts as minus in the godown.
  expect(await shop.held()).toMatchObject({ [store]: -5, [counter]: -7 });

  // The damage shrinks from 12 to 6: the allocation placed first keeps its 5 and the later one
  // falls from 7 to 1.
  await books.write('PUT', `stock-adjustments/${id}`, { ...entry, ...named, quantity_change: -6 });
  expect((await flood())?.allocations.map(({ quantity }) => quantity)).toEqual([5, 1]);
  await books.write('DELETE', `stock-adjustments/${id}`);
  // With the adjustment gone, its allocations must go too, or the godowns would still show goods.
  expect(Object.keys(await shop.held())).toEqual(['']);
});

test('a renamed godown leaves the documents that name it as they were read', async () => {
  const shop = await shopWithGodowns();
  const id = await shop.bill('PIN', 3, shop.store);
  const read = await shop.books.read(`invoice/${id}`);
  await shop.books.write('PUT', `stock-pools/locations/${shop.store}`, { name: 'Old store', code: '1' });
  expect(await shop.books.read(`invoice/${id}`)).toEqual(read);
  // Lists would offer two of one name.
  const again = shop.books.write('POST', 'stock-pools/locations', { name: 'old  STORE', code: '2' });
  // Names are compared in single spacing and without regard to case, and the message gives the
  // name as it is listed.
  await expect(again).rejects.toThrow('Old store is already listed.');
});
