/*
 * Exercises listing and saving of packings through their routes, on sample books opened anew by
 * each test. A save sends its changes as one request, and the list is read again where it matters
 * what was kept. Refusals are matched by a part of their sentence.
 */
import type { Packing } from '@zarvo/native-contract/books/packings/packings';
import { expect, test } from 'vitest';
import { expectBooksToAgree, itemsOf } from '../../testing/agreeing-books';
import { answeringBooks } from '../../testing/answering-books';
import { openSample } from '../sample/open-sample';
import { SMALL_YEAR, type YearSize } from '../sample/sample-books';
import * as packings from './routes';

function openPackings(size?: YearSize) {
  const { database } = openSample(size);
  const { read, write } = answeringBooks(database, [packings]);
  const list = async (): Promise<Packing[]> => (await read('packings')).data;
  return {
    database,
    list,
    named: async (label: string) => (await list()).find(packing => packing.label === label),
    save: (...changes: unknown[]) => write('PUT', 'packings', { packings: changes }),
  };
}

test('new books list volumes, weights and counts by size', async () => {
  const labels = (await openPackings().list()).map(packing => packing.label);
  expect(labels.slice(0, 6)).toEqual(['100ML', '250ML', '500ML', '1LTR', '5LTR', '100GM']);
  expect(labels.at(-1)).toBe('1NOS');
});

test('a renamed and resized packing goes to its items, and moves no goods', async () => {
  const { database, named, save } = openPackings(SMALL_YEAR);
  // Both are looked up before the save, since a label changes hands in it.
  const [half, litre] = [await named('500ML'), await named('1LTR')];
  const of = (label: string) => itemsOf(database).filter(item => item.packing_label === label);
  const before = of('500ML');
  expect(before.length).toBe(half?.items);
  // For a moment two packings are called 1LTR: the first change takes the label before the second
  // gives it up. That passes because doubles are looked for after the last change.
  await save(
    { id: half?.id, label: ' 1ltr', quantity: 1, unit: 'l' },
    { id: litre?.id, label: 'tin  of 900ml', quantity: 900, unit: 'ml' },
    { label: 'BAG', quantity: 40, unit: 'kg' },
  );
  // The items' names follow their packing, too: 500ml in them becomes 1ltr.
  expect(of('1LTR')).toEqual(
    before.map(item => ({
      ...item,
      name: item.name.replace('500ml', '1ltr'),
      packing_label: '1LTR',
      packaging_size: 1,
      packaging_unit: 'l',
      quantity_conversion_factor: 1,
    })),
  );
  expect(await named('TIN OF 900ML')).toMatchObject({ quantity: 900, items: litre?.items });
  expectBooksToAgree(database, '2025-09-30');

  // No item uses the new packing, so it may go.
  await save({ id: (await named('BAG'))?.id, delete: true });
  expect(await named('BAG')).toBeUndefined();
});

test.each([
  [{ label: ' ', quantity: 1, unit: 'l' }, 'Enter the packing'],
  [{ label: 'BAG', quantity: 0, unit: 'kg' }, 'BAG: Enter how much one pack holds'],
  [{ label: 'BAG', quantity: 1, unit: '' }, 'BAG: Choose the unit'],
  [{ label: '2LTR', quantity: 2, unit: 'ml' }, '2LTR: 2LTR says 2 l; the size is 2 ml.'],
  [{ label: '500 ml', quantity: 500, unit: 'ml' }, '500 ML is already listed as 500ML.'],
])('refuses %o, and all that was sent with it', async (packing, sentence) => {
  const { list, save } = openPackings();
  const before = await list();
  // BOX is fine and comes first, so it has been written by the time the second change is refused;
  // the unchanged list shows that it was undone.
  await expect(save({ label: 'BOX', quantity: 1, unit: 'kg' }, packing)).rejects.toThrow(sentence);
  expect(await list()).toEqual(before);
});

test('a packing that is renamed to a listed one is named itself', async () => {
  const { list, save } = openPackings();
  const [renamed, listed] = await list();
  // Taking over the listed size as well gets the change past the size check, so that the double
  // label is what refuses it.
  const { items: _, ...packing } = { ...renamed, label: listed?.label };
  const sentence = `${renamed?.label}: ${listed?.label} is already listed.`;
  await expect(save({ ...packing, quantity: listed?.quantity, unit: listed?.unit })).rejects.toThrow(
    sentence,
  );
});

test('a packing that items use stays', async () => {
  const { list, save } = openPackings();
  // More than one, as the sentence would say `1 item` otherwise.
  const used = (await list()).find(packing => packing.items > 1);
  const sentence = `${used?.label} is the packing of ${used?.items} items; it stays.`;
  await expect(save({ id: used?.id, delete: true })).rejects.toThrow(sentence);
});
