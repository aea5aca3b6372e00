/*
 * Checks the set-up of quick billing through the books' own addresses: what new books answer, what
 * is kept after a change, and how the set-up shapes the address that prints a bill. The set-up is
 * read again after two of its items are merged, and the last test covers what is refused.
 */
import { expect, test } from 'vitest';
import { sampleShop } from '../../testing/sample-shop';

const NEW = { items: [], shown: [], book: '', printer: '', layout: '', copies: 0 };

test('the set-up is kept whole and follows merged items; its bills print as it says', async () => {
  const { books, page, masters } = sampleShop();
  expect(await books.read('quick-bill')).toEqual(NEW);
  const id = await page.save(await page.plainBill('SIN', '2025-09-12', 1));
  const print = () => books.write('POST', 'quick-bill/print', { invoice_id: id });
  const view = `/api/zarvo/invoice/print-view/${id}`;
  // The set-up still has 0 copies here, which stands for no choice and prints 2.
  expect(await print()).toEqual({ path: `${view}?number_of_copies=2`, printer: '' });

  // The merge further down is given two items with the same packing label.
  const packing = masters.items[0]?.listed.packing_label;
  const [first, second] = masters.items.flatMap(({ id, listed }) =>
    listed.packing_label === packing ? id : [],
  );
  // The second item comes first, so the answer also shows that the chosen order is kept.
  const setup = { ...NEW, items: [second, first], shown: ['date'], printer: 'Counter', copies: 3 };
  expect(await books.write('PUT', 'quick-bill', { ...setup, layout: 'half-a5' })).toEqual({
    ...setup,
    layout: 'half-a5',
  });
  const { path, printer } = await print();
  expect([path, printer]).toEqual([`${view}?page_size=half&paper=a5&number_of_copies=3`, 'Counter']);
  expect(await books.read(path)).toContain('data-paper="A5"');

  // Both entries now mean the first item, and the set-up must name it once.
  await books.write('POST', `items/${second}/merge`, { into: first });
  expect((await books.read('quick-bill')).items).toEqual([first]);
});

test('refuses more items than fit, and a bill that is not there', async () => {
  const { books } = sampleShop();
  // 21 is one more than the limit.
  const items = Array.from({ length: 21 }, (_, index) => `item${index}`);
  await expect(books.write('PUT', 'quick-bill', { ...NEW, items })).rejects.toThrow('up to 20 items');
  const gone = books.write('POST', 'quick-bill/print', { invoice_id: '../accounts' });
  await expect(gone).rejects.toThrow('meanwhile');
});
