/*
 * Runs the write and read routes of item names, items and stock groups together against sample
 * books that are opened again before each test. Bodies come from `group` and `line`, go through
 * `create` or `save`, and the outcome is checked in the route's answer or in the items read
 * straight from the database. Where a test needs books in a state that the routes refuse, it
 * writes that state with `Change` or plain SQL first.
 */
import type { StockItem } from '@zarvo/native-contract/books/items/items';
import type { StockGroup, StockGroupBody } from '@zarvo/native-contract/books/stock-groups/stock-groups';
import { type BooksDatabase, value } from '@zarvo/service/database';
import { beforeEach, expect, test } from 'vitest';
import { itemsOf } from '../../testing/agreeing-books';
import { type AnsweringBooks, answeringBooks } from '../../testing/answering-books';
import * as itemNames from '../item-names/routes';
import * as items from '../items/routes';
import { openSample } from '../sample/open-sample';
import { Change } from '../writing/change';
import * as stockGroups from './routes';

let database: BooksDatabase;
let books: AnsweringBooks;

beforeEach(() => {
  database = openSample().database;
  books = answeringBooks(database, [itemNames, items, stockGroups]);
});

/**
 * A packing without an id in `more` is saved as a new one. The sale price of 110 lies just under
 * the MRP of 120, so a case needs to change only `mrp` to break the price rule.
 */
const line = (packing_label: string, sku: string, more: object = {}) => ({
  packing_label,
  sku,
  pieces_per_case: 10,
  register_page: '',
  price: 90,
  purchase_price: 90,
  sale_price: 110,
  alternate_sale_price: null,
  mrp: 120,
  ...more,
});

/**
 * The odd case and spacing are deliberate, since the first test expects them tidied. `changes`
 * replaces whole fields: a given `items` takes the place of all four packings and isn't added to
 * them.
 */
const group = (changes: object = {}): StockGroupBody => ({
  sku: 'UG',
  name: ' urea  gold',
  company_name: 'acme agro',
  technical_name: 'Urea 46% + Sulphur 17%',
  hsn: '3102',
  gst_rate: 5,
  category: '',
  manufacturer_name: '',
  manufacturer_short_name: '',
  cib_registration_number: '',
  cib_registration_date: '',
  items: [line('1kg', 'UG1'), line('5KG', 'UG5'), line('25KG', 'UG25'), line('50 KG', 'UG50')],
  ...changes,
});

const create = async (changes?: object): Promise<StockGroup> =>
  (await books.write('POST', 'stock-groups', group(changes))).data;
/**
 * Sends a full group, so a field that isn't in `changes` goes back to the value in `group`.
 * Without `items` the four packings would be sent once more as new ones, which is why the tests
 * give that list here.
 */
const save = async (id: string, changes: object): Promise<StockGroup> =>
  (await books.write('PUT', `stock-groups/${id}`, group(changes))).data;
/**
 * Reads the items themselves, because `items` in a saved group is only their count. The tests take
 * them by position, from the smallest packing to the largest.
 */
const itemsIn = ({ id }: { id: string }) => itemsOf(database).filter(item => item.group === id);
/** As the form sends a saved packing. */
const edited = (item: StockItem | undefined, changes: object) =>
  line(item?.packing_label ?? '', item?.sku ?? '', { id: item?.id, ...changes });

test('a product is made with four packings in one save, and joins the lists that it draws on', async () => {
  const saved = await create();
  // The ingredients are the technical name split at the plus sign, with the percentages dropped.
  expect(saved).toMatchObject({
    name: 'UREA GOLD',
    company_name: 'ACME AGRO',
    technical_name: 'UREA 46% + SULPHUR 17%',
    ingredients: ['UREA', 'SULPHUR'],
    items: 4,
  });
  expect((await books.read('stock-groups')).data).toContainEqual(saved);
  // The typed labels 1kg, 5KG and 50 KG all end up in one form, and the number in the label
  // becomes the conversion factor. The GST rate is typed on the group and reaches each item.
  expect(itemsIn(saved).map(item => [item.name, item.gst_rate, item.quantity_conversion_factor])).toEqual([
    ['Urea Gold 1kg', 5, 1],
    ['Urea Gold 5kg', 5, 5],
    ['Urea Gold 25kg', 5, 25],
    ['Urea Gold 50kg', 5, 50],
  ]);
  // The same company in other case and spacing has to join the listed one, so that it counts two
  // groups and not one each. The repeated item codes are accepted, as they belong to another
  // group.
  await create({ company_name: ' Acme  Agro ' });
  const { data } = await books.read('item-companies');
  expect(data.filter((company: { name: string }) => company.name === 'ACME AGRO')).toMatchObject([
    { groups: 2 },
  ]);
});

test('packings swap their codes, and a removed one comes back as a new line, in one save', async () => {
  const saved = await create();
  const [one, five, last, fifty] = itemsIn(saved);
  // The 50kg packing isn't sent and still has to stay and take the new name: only `delete` removes
  // a packing. Checking each code against the stored ones would refuse the swap, as UG5 is still
  // taken when the first line asks for it.
  await save(saved.id, {
    name: 'Urea Plus',
    items: [
      edited(one, { sku: 'UG5' }),
      edited(five, { sku: 'UG1', mrp: 130 }),
      edited(last, { delete: true }),
      line('25KG', 'UG25', { mrp: 125 }),
    ],
  });
  const after = itemsIn(saved);
  expect(after.map(item => [item.name, item.sku, item.mrp])).toEqual([
    ['Urea Plus 1kg', 'UG5', 120],
    ['Urea Plus 5kg', 'UG1', 130],
    ['Urea Plus 25kg', 'UG25', 125],
    ['Urea Plus 50kg', 'UG50', 120],
  ]);
  // Swapped codes leave the ids where they were, while the 25kg line gets a new one. Were `last`
  // missing, the empty pattern would match any id and the negated check would fail, so it can't
  // pass by accident.
  expect(after.map(item => item.id)).toEqual([
    one?.id,
    five?.id,
    expect.not.stringMatching(last?.id ?? ''),
    fifty?.id,
  ]);
});

test('a product takes a GST rate that is newer than its books, and one that only these have', async () => {
  // Afterwards 40 has no row in the table and 14 has one, yet the list offers both, in order.
  database.prepare('DELETE FROM gst_rates WHERE rate = 40').run();
  new Change(database).insert('gst_rates', { rate: 14 });
  const { data } = await books.read('gst-rates');
  expect(data.slice(-5)).toEqual([12, 14, 18, 28, 40]);
  const { id } = await create({ gst_rate: 40 });
  // An empty list of packings is fine for a saved group, which keeps those it has. A new group is
  // refused with the same list.
  expect(await save(id, { gst_rate: 14, items: [] })).toMatchObject({ gst_rate: 14 });
});

// Each sentence is only a part of the message to expect. The pairs 1KG with 1 kg and ab1 with AB1
// show that packings are compared without regard to spacing and case, and codes without regard to
// case.
test.each([
  [{ name: ' ' }, 'Enter the group name.'],
  [{ name: 'x'.repeat(61) }, 'A group name can have up to 60 characters.'],
  [{ hsn: '31021' }, 'An HSN code is 4, 6 or 8 digits.'],
  [{ gst_rate: 17 }, 'GST 17% is not a rate the books post.'],
  [{ category: 'nothing' }, 'deleted meanwhile'],
  [{ company_name: 'x'.repeat(61) }, 'A company can have up to 60 characters.'],
  [{ items: [] }, "Add the group's packings."],
  [{ items: [line('', 'A')] }, 'Urea Gold: choose the packing.'],
  [{ items: [line('3KG', 'A')] }, '3KG is not in the packing list (Setup Stock B).'],
  [
    { items: [line('1KG', 'A'), line('1 kg', 'B')] },
    '1KG is listed twice: a group has one item per packing.',
  ],
  [{ items: [line('1KG', ' ')] }, 'Urea Gold 1kg: enter the item code.'],
  [{ items: [line('1KG', 'ab1'), line('5KG', 'AB1')] }, 'Code ab1 is given to two packings.'],
  [
    { items: [line('1KG', 'A', { mrp: 100 })] },
    'Urea Gold 1kg: the sale price 110.00 is above the MRP 100.00.',
  ],
  [{ items: [line('1KG', 'A', { price: -1 })] }, 'a number of 0 or more'],
])('refuses a group with %o, and makes nothing of it', async (changes, sentence) => {
  // Companies are counted too, because saving a group can add one: a refused group must not leave
  // its company behind.
  const counts = () =>
    ['stock_groups', 'stock', 'item_companies'].map(table =>
      value(database, `SELECT count(*) FROM ${table}`),
    );
  const before = counts();
  await expect(create(changes)).rejects.toThrow(sentence);
  expect(counts()).toEqual(before);
});

test('what was wrong before may stay while it is not changed', async () => {
  const saved = await create();
  const [one, five] = itemsIn(saved);
  const change = new Change(database);
  // `Change` writes past the checks of the route. The group gets a rate and an HSN code that would
  // be refused, one item loses its packing and code and has an MRP below its sale price of 110,
  // and another shares UG50 with the 50kg packing.
  change.update('stock_groups', saved.id, { gst_rate: 17, hsn: '1' });
  change.update('stock', one?.id ?? '', { packing: null, sku: '', mrp: 10 });
  change.update('stock', five?.id ?? '', { sku: 'UG50' });
  const old = { gst_rate: 17, hsn: '1' };
  // Read again, since `one` still holds the values from before these changes.
  const unpacked = itemsIn(saved).find(item => item.id === one?.id);
  // Only the register page differs from what is stored, so none of the old faults stops the save.
  await save(saved.id, { ...old, items: [edited(unpacked, { mrp: 10, register_page: '7' })] });
  // The doubled code passes here as well, because it is the MRP that changes.
  await books.write('PUT', `stock/${five?.id}`, line('5KG', 'UG50', { mrp: 150 }));
  expect(itemsIn(saved).find(item => item.id === one?.id)).toMatchObject({ register_page: '7', mrp: 10 });
  // Going from 10 to 11 touches the MRP, so it is now held against the sale price of 110 and
  // refused.
  const wrong = { ...old, items: [edited(unpacked, { mrp: 11 })] };
  await expect(save(saved.id, wrong)).rejects.toThrow('is above the MRP 11.00');
});

test('a price typed in the list of items keeps the rules of its group', async () => {
  const [item] = itemsIn(await create());
  const path = `stock/${item?.id}`;
  await books.write('PUT', path, line('1KG', 'UG1', { alternate_sale_price: 100 }));
  expect(itemsOf(database).find(({ id }) => id === item?.id)?.alternate_sale_price).toBe(100);
  // The code belongs to the 5kg packing of the same group, so saving a single item has to look at
  // its siblings too, again without regard to case.
  await expect(books.write('PUT', path, line('1KG', 'ug5'))).rejects.toThrow('given to two packings');
  // The stock table also holds entries that aren't items. This route treats their ids as if the
  // record were gone.
  const charge = itemsOf(database).find(({ entry_type }) => entry_type !== 'ITEM');
  await expect(books.write('PUT', `stock/${charge?.id}`, line('1KG', 'X'))).rejects.toThrow('meanwhile');
});

test('a packing in use stays, and so does its group', async () => {
  const [used] = itemsOf(database).filter(item => item.batches.length > 0);
  const { data } = await books.read('stock-groups');
  const owner: StockGroup = data.find(({ id }: StockGroup) => id === used?.group);
  // The owner goes back as it was read, so the packing to delete is all that can be refused.
  const removed = { ...owner, items: [edited(used, { delete: true })] };
  const sentence = `${used?.name} has bills, batches or stock`;
  await expect(books.write('PUT', `stock-groups/${owner.id}`, removed)).rejects.toThrow(sentence);
  await expect(books.write('DELETE', `stock-groups/${owner.id}`)).rejects.toThrow(
    'has bills, batches or stock',
  );

  // A new group has no bills or batches, so its packings can go until one is left.
  const saved = await create();
  const [gone, ...others] = itemsIn(saved);
  await save(saved.id, { items: [edited(gone, { delete: true })] });
  // Stands for a form that was opened before the packing was deleted: its id must be refused, not
  // made anew.
  const late = save(saved.id, { items: [edited(gone, { price: 95 })] });
  await expect(late).rejects.toThrow(`${gone?.name} was deleted or merged meanwhile`);
  // Deleting all packings through a save is refused, whereas deleting the group takes the
  // remaining ones with it.
  const all = others.map(item => edited(item, { delete: true }));
  await expect(save(saved.id, { items: all })).rejects.toThrow('A group keeps at least one packing');
  await books.write('DELETE', `stock-groups/${saved.id}`);
  expect(itemsIn(saved)).toEqual([]);
});

test('the items of some groups are read as the list of all has them', async () => {
  const [first, second] = itemsOf(database).filter(item => item.batches.length > 1);
  // In the address below, the template string joins the two ids with a comma.
  const wanted = [first?.group ?? '', second?.group ?? ''];
  const expected = itemsOf(database).filter(item => wanted.includes(item.group));
  expect(await books.read(`items?groups=${wanted}`)).toEqual(expected);
  // A group that doesn't exist gives an empty list, not the list of all items.
  expect(await books.read('items?groups=none')).toEqual([]);
});
