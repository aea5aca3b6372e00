/*
 * Exercises the read and the save of an item's opening lots through their routes, against a sample
 * year of books. The sample is built once and kept as bytes, and openCopy makes a separate
 * database from them, so what one test saves doesn't reach another. A test typically reads the
 * lots, saves a changed list and reads again. As a save replaces the whole list, the lots read at
 * first are spread into what is sent, and one left out is taken as removed.
 */
import type { OpeningLot, OpeningLots } from '@zarvo/native-contract/books/opening-stock/opening-lots';
import { row } from '@zarvo/service/database';
import Database from 'better-sqlite3';
import { expect, test } from 'vitest';
import { expectBooksToAgree, itemsOf } from '../../testing/agreeing-books';
import { answeringBooks } from '../../testing/answering-books';
import { openSample } from '../sample/open-sample';
import { SMALL_YEAR } from '../sample/sample-books';
import * as openingStock from './routes';

const sample = openSample(SMALL_YEAR);
const file = sample.database.serialize();
/**
 * Has no id, so a lot made from it is inserted instead of being matched to a stored one.
 */
const newBatch = { stock_batch: '', batch: '', manufactured: '', expiry: '', quantity: 0 };

function openCopy() {
  const database = new Database(file);
  // SQLite keeps this setting per connection and not in the serialized bytes, so a copy has to
  // turn it on again.
  database.pragma('foreign_keys = ON');
  const { read, write } = answeringBooks(database, [openingStock]);
  return {
    database,
    item: (id: string) => itemsOf(database).find(item => item.id === id),
    read: async (id: string): Promise<OpeningLots> => (await read(`items/${id}/opening-lots`)).data,
    // The lots are unknown[] so that tests can also send what the contract's type would not allow.
    save: (id: string, lots: unknown[]) => write('PUT', `items/${id}/opening-lots`, lots),
  };
}

/** An item with a lot that documents are on, of which enough is left; all its stock has a batch. */
async function usedItem(): Promise<{ id: string; lots: OpeningLot[]; used: OpeningLot }> {
  const { read, database } = openCopy();
  const withoutBatch = database.prepare("SELECT 1 FROM stock_batches WHERE item = ? AND number = ''");
  for (const { id } of sample.masters.items) {
    if (withoutBatch.get(id)) continue;
    const { lots } = await read(id);
    // More must be left in this one lot than went out of its batch: a later test lowers the
    // quantity to exactly what went out, and that has to be a real reduction.
    const used = lots.find(lot => lot.lines > 0 && lot.out > 0 && lot.quantity > lot.out);
    if (used) return { id, lots, used };
  }
  throw new Error('The sample sold nothing.');
}

test('all stock of an item follows its opening lots', async () => {
  const { id, lots, used } = await usedItem();
  const { database, item, read, save } = openCopy();
  const before = await read(id);
  const held = item(id);
  expect(before).toMatchObject({ declared_quantity: held?.opening_stock, difference: 0 });

  // Three changes add up to the 9.5 expected below: 2.5 more in the used lot, 4 in the new batch
  // and 3 without a batch. The spaces around N1 have to be gone when it is read back.
  const changed = lots.map(lot => (lot.id === used.id ? { ...lot, quantity: lot.quantity + 2.5 } : lot));
  const batch = { ...newBatch, batch: ' N1 ', expiry: '2027-05-31', quantity: 4 };
  await save(id, [...changed, batch, { ...newBatch, quantity: 3 }]);

  const after = await read(id);
  expect(after.allocated_quantity).toBe(before.allocated_quantity + 9.5);
  expect(after.lots.slice(-2)).toMatchObject([
    { batch: 'N1', expiry: '2027-05-31', quantity: 4, lines: 0, out: 0, on_hand: 4 },
    { batch: '', quantity: 3 },
  ]);
  // Nothing more went out of the batch, so what is on hand rises by just what its opening rose.
  expect(after.lots.find(lot => lot.id === used.id)?.on_hand).toBe(used.on_hand + 2.5);
  expect(item(id)?.quantity_on_hand).toBe((held?.quantity_on_hand ?? 0) + 9.5);
  expectBooksToAgree(database, '2025-09-30');

  // A lot named twice counts twice: none of its goods may vanish.
  await save(id, [...lots, { ...used, quantity: 7 }]);
  // The first lot with the id updates the stored row and the second is inserted as a row of its
  // own, which is why the 7 come on top.
  expect((await read(id)).allocated_quantity).toBe(before.allocated_quantity + 7);

  // Saving the list that was read at first drops the added lots and brings back the ids,
  // quantities and item figures, since the first lot of the doubled id had kept its row.
  await save(id, lots);
  expect(await read(id)).toEqual(before);
  expect(item(id)).toEqual(held);
});

test('a batch that is on no document can be corrected, joined to its twin, and taken away', async () => {
  const { read, save, database } = openCopy();
  const id = sample.masters.items[0]?.id ?? '';
  const { lots } = await read(id);
  await save(id, [
    ...lots,
    { ...newBatch, batch: 'N1', quantity: 4 },
    { ...newBatch, batch: 'N2', quantity: 1 },
  ]);
  const saved = (await read(id)).lots;
  const batches = new Map(saved.map(lot => [lot.batch, lot]));
  const corrected = { ...batches.get('N1'), expiry: '2027-05-31' };
  // N1 gets its date first, so when the second lot asks for n1 with that same date, it finds the
  // corrected batch and moves into it. The batch keeps its id and its spelling N1, and holds 4 + 1
  // = 5.
  await save(id, [...lots, corrected, { ...batches.get('N2'), batch: 'n1', expiry: '2027-05-31' }]);
  const last = (await read(id)).lots.slice(-2);
  const stock_batch = batches.get('N1')?.stock_batch;
  expect(last).toMatchObject([
    { stock_batch, batch: 'N1', expiry: '2027-05-31', quantity: 4, on_hand: 5 },
    { stock_batch, batch: 'N1', quantity: 1 },
  ]);
  await save(id, lots);
  // With its last lot gone, the batch row itself must go too, not only the lots.
  expect(row(database, 'SELECT 1 FROM stock_batches WHERE id = ?', stock_batch)).toBeUndefined();
});

test('the number of a known batch means that batch, with its dates', async () => {
  const { read, save } = openCopy();
  const id = sample.masters.items[0]?.id ?? '';
  const { lots } = await read(id);
  await save(id, [...lots, { ...newBatch, batch: 'N1', expiry: '2027-05-31', quantity: 4 }]);
  // This lot names no stored batch and gives no expiry date, yet the lower-case number leads it to
  // N1. It takes over that batch's date, and the two lots share 4 + 7 = 11 on hand.
  await save(id, [...(await read(id)).lots, { ...newBatch, batch: 'n1', quantity: 7 }]);
  const [known, more] = (await read(id)).lots.slice(-2);
  expect(more).toMatchObject({ stock_batch: known?.stock_batch, expiry: '2027-05-31', on_hand: 11 });
  // Its date can still be taken away.
  await save(id, [...lots, { ...known, expiry: '' }]);
  expect((await read(id)).lots.at(-1)).toMatchObject({ batch: 'N1', expiry: '', on_hand: 4 });
});

test('numbers that were typed a line too high are all corrected in one save', async () => {
  const { read, save } = openCopy();
  const id = sample.masters.items[0]?.id ?? '';
  const { lots } = await read(id);
  // Gives N1 one unit, and N2 two lots of 2 and 3 units that share one batch.
  const added = ['N1', 'N2', 'N2'].map((batch, index) => ({ ...newBatch, batch, quantity: index + 1 }));
  await save(id, [...lots, ...added]);
  const saved = (await read(id)).lots.slice(-3);
  const numbers = ['N2', 'N3', 'n2'];
  const corrected = saved.map((lot, index) => ({ ...lot, batch: numbers[index] }));
  // The first lot moves from N1 into N2, the second leaves N2 for a new N3, and the third stays
  // where it is. So N2 holds 1 + 3 = 4 and N3 holds 2. Renaming the row of N2 to N3 would have
  // dragged the other lots along.
  await save(id, [...lots, ...corrected]);
  expect((await read(id)).lots.slice(-3)).toMatchObject([
    { batch: 'N2', quantity: 1, on_hand: 4 },
    { batch: 'N3', quantity: 2, on_hand: 2 },
    { batch: 'N2', quantity: 3 },
  ]);
  // Two lots of one batch that are corrected alike keep it, and so does one whose letters alone change.
  const [first, , third] = (await read(id)).lots.slice(-3);
  await save(id, [...lots, { ...first, batch: 'N4' }, { ...third, batch: 'N4' }]);
  const { stock_batch } = first ?? {};
  expect((await read(id)).lots.slice(-2)).toMatchObject([{ stock_batch }, { stock_batch, batch: 'N4' }]);
  // The search for n4 finds the lot's own batch, which must count as a change of spelling and not
  // as a move to another batch.
  await save(id, [...lots, { ...first, batch: 'n4' }]);
  expect((await read(id)).lots.at(-1)).toMatchObject({ stock_batch, batch: 'n4' });
});

test('a batch that documents are on keeps its number, its dates and what went out of it', async () => {
  const { id, lots, used } = await usedItem();
  const { read, save } = openCopy();
  const before = await read(id);
  // A null leaves the lot out of the list altogether. The 0.001 is the smallest step there is, as
  // quantities are stored in thousandths.
  const refusals: [change: object | null, sentence: string][] = [
    [{ batch: 'X' }, 'its number and dates stay'],
    [{ expiry: '2030-01-01' }, 'its number and dates stay'],
    [{ quantity: used.out - 0.001 }, `${used.out} have gone out of it on bills`],
    [null, 'it stays in the opening stock'],
  ];
  for (const [changes, sentence] of refusals) {
    const typed = lots.flatMap(lot => (lot.id !== used.id ? lot : changes ? { ...lot, ...changes } : []));
    await expect(save(id, typed)).rejects.toThrow(sentence);
  }
  // None of the refused saves may have left a trace.
  expect(await read(id)).toEqual(before);
  // The limit itself is allowed: a batch may open with exactly what went out of it.
  await save(
    id,
    lots.map(lot => (lot.id === used.id ? { ...lot, quantity: used.out } : lot)),
  );
});

// A lot without a number is named by its place in the list, hence Batch 1. The date 2025-02-31 has
// the right form but is no day of the calendar, and the batch id in the last row belongs to no
// batch of the item.
test.each([
  [{ expiry: '2027-05-31' }, 'Batch 1: stock without a batch has no dates'],
  [{ batch: 'B7', manufactured: '2025-06-01', expiry: '2025-05-01' }, 'Batch B7: the expiry date is before'],
  [{ batch: 'B7', expiry: '2025-02-31' }, 'Batch B7: enter the expiry date'],
  [{ quantity: -1 }, 'a quantity of 0 or more'],
  [{ stock_batch: 'elsewhere' }, 'meanwhile'],
])('refuses a lot with %o', async (changes, sentence) => {
  const { save } = openCopy();
  const { id = '' } = sample.masters.items[0] ?? {};
  await expect(save(id, [{ ...newBatch, ...changes }])).rejects.toThrow(sentence);
});
