/*
 * Sends adjustments through the read and write endpoints of a sample shop and checks the batch's
 * closing stock, the list and the refusals. Each test builds its own shop, so none depends on what
 * another has saved.
 */
import { expect, test } from 'vitest';
import { expectBooksToAgree } from '../../testing/agreeing-books';
import { type SampleShop, sampleShop } from '../../testing/sample-shop';

const DAY = '2025-09-12';

/**
 * A loss of 3 from the first batch of the first item. The changes are spread last, so a test
 * overrides just the fields it is about.
 */
function broken({ masters }: SampleShop, changes = {}) {
  const [item] = masters.items;
  return {
    ...{ id: '', product: item?.id, stock_batch: item?.batches[0]?.id, adjustment_date: DAY },
    ...{ quantity_change: -3, reason: 'damage', narration: 'Fell down', item_name: '', sku: '' },
    batch_number: '',
    ...changes,
  };
}

test('broken goods leave their batch at once, and are back when the entry goes', async () => {
  const shop = sampleShop();
  const { books, database } = shop;
  const entry = broken(shop);
  // Reads the items afresh at each call, so it shows the stock after the latest write; a batch
  // that is not listed counts as 0.
  const held = async () => {
    const items: { id: string; batches: { id: string; closing_stock: number }[] }[] =
      await books.read('items');
    const batches = items.find(({ id }) => id === entry.product)?.batches;
    return batches?.find(({ id }) => id === entry.stock_batch)?.closing_stock ?? 0;
  };
  const before = await held();
  const { data: id } = await books.write('POST', 'stock-adjustments', entry);
  expect(await held()).toBe(before - 3);
  const list = async () => (await books.read(`stock-adjustments?from=${DAY}&to=${DAY}`)).data;
  expect(await list()).toMatchObject([
    { id, quantity_change: -3, narration: 'Fell down', item_name: shop.masters.items[0]?.name },
  ]);

  // The entry turns from 3 lost out of the batch into 1 found without a batch. The batch therefore
  // gets its 3 back and nothing more, which the next line checks.
  await books.write('PUT', `stock-adjustments/${id}`, { ...entry, quantity_change: 1, stock_batch: '' });
  expect(await held()).toBe(before);
  expect(await list()).toMatchObject([{ quantity_change: 1, stock_batch: '', batch_number: '' }]);
  expectBooksToAgree(database, DAY);
  await books.write('DELETE', `stock-adjustments/${id}`);
  expect(await list()).toEqual([]);
  expectBooksToAgree(database, DAY);
});

test('goods that stand in batches are lost from one, and those without a batch from none', async () => {
  const shop = sampleShop();
  const { books } = shop;
  const lose = (changes: object) => books.write('POST', 'stock-adjustments', broken(shop, changes));
  await expect(lose({ stock_batch: '' })).rejects.toThrow('Choose the batch');
  // Found without a batch, they may be lost again so, as far as they go.
  await lose({ stock_batch: '', quantity_change: 2 });
  // The 2 that were found do not cover a loss of 3, so it is still refused.
  await expect(lose({ stock_batch: '' })).rejects.toThrow('Choose the batch');
  // Exactly 2 can go, as the loss is then no greater than what stands without a batch.
  const { data: id } = await lose({ stock_batch: '', quantity_change: -2 });
  // Raising the saved loss to 3 goes beyond those 2, yet it passes: the entry already stands
  // without a batch and may stay so.
  const entry = broken(shop, { stock_batch: '', quantity_change: -3, narration: 'As it was saved' });
  await books.write('PUT', `stock-adjustments/${id}`, entry);
});

// Each case spoils an entry that could otherwise be saved, and the expected words tell which check
// refused it. A part of the message is enough for toThrow.
test.each([
  ['no quantity', { quantity_change: 0 }, 'Enter the quantity.'],
  ['a barcode in place of the quantity', { quantity_change: 8_901_234_567_890 }, 'is too large'],
  ['a batch of other goods', { stock_batch: 'gone' }, 'This batch was deleted meanwhile'],
  ['a day outside the year', { adjustment_date: '2024-01-01' }, 'is not in these books'],
  ['no product', { product: '', stock_batch: '' }, 'Choose a product.'],
])('refuses %s', async (_, changes, reason) => {
  const shop = sampleShop();
  await expect(shop.books.write('POST', 'stock-adjustments', broken(shop, changes))).rejects.toThrow(reason);
});
