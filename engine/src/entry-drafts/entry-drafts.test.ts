/*
 * Exercises how an entry draft lives and ends: typed, listed, put aside, finished by the save it
 * was for, or missing after the books were replaced. Requests go through the routes to a fresh
 * database under a clock that tests can move, while two tests call the functions on the database
 * directly. A save sends the revision the window last saw and gets back the next one, so the order
 * of saves matters. The later tests rewrite the installation file beside the database, which
 * decides whether a missing draft counts as finished or as lost.
 */
import { writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { value } from '@zarvo/service/database';
import { expect, test } from 'vitest';
import { answeringBooks } from '../../testing/answering-books';
import { sampleShop } from '../../testing/sample-shop';
import { openNewYear } from '../../testing/test-engine';
import type { Area } from '../area';
import * as company from '../company/routes';
import { saveVoucher } from '../sample/save-voucher';
import { removeVoucher } from '../vouchers/save-voucher';
import { Change } from '../writing/change';
import { listDrafts, putAside, storeDraft } from './drafts';
import * as entryDrafts from './routes';

const ID = 'draft0000000001';

/**
 * The clock is one shared Date: a test that moves it changes the time stamped on later saves.
 * Further areas are added where a test needs a real save to finish a draft.
 */
function openDrafts(...others: Area[]) {
  const database = openNewYear();
  const clock = new Date(2026, 4, 1, 9, 5, 0);
  const { read, write } = answeringBooks(database, [entryDrafts, ...others], clock);
  // Takes the revision last seen, 0 for a new draft, and gives the stored one. The changes are
  // spread last, so they can replace any field, even with undefined.
  const save = async (revision: number, changes: object = {}, id = ID) => {
    const { data } = await write('PUT', `entry-drafts/${id}`, { ...draft, revision, ...changes });
    return data.revision;
  };
  const logged = () => value(database, 'SELECT count(*) FROM request_log');
  /** From here on these are the books of such a backup. */
  const replaced = (installation: object) =>
    writeFileSync(join(dirname(database.name), 'installation.json'), JSON.stringify(installation));
  return { clock, read, write, save, logged, replaced };
}

/**
 * The null line, the fraction, the Telugu text and the quotes have to survive being stored as JSON
 * text. An empty document_id means an entry that was never saved, so no document is looked for.
 */
const draft = {
  family: 'bill',
  kind: 'SIN',
  document_id: '',
  number: '',
  party: 'Sri Rama Traders',
  lines: 2,
  amount: 1250.5,
  opener: { path: '/transactions/invoice-outward/new', search: { series: 'P' } },
  value: { lines: [{ sku: 'U46', units: 0.125 }, null], note: 'రవి "5%"', typed: { b: 1, a: [] } },
  source: null,
};

test('a draft comes back as it was typed, and leaves no trace in the log', async () => {
  const { read, write, save, logged } = openDrafts();
  expect(await save(0)).toBe(1);
  expect(await save(1, { amount: 90, source: '{"id":"bill"}' })).toBe(2);
  // Month 4 of the clock is May, as Date counts months from 0. No typist is expected, because
  // readOpener leaves it out when both name and device are empty.
  const stored = { ...draft, id: ID, amount: 90, revision: 2, updated: '2026-05-01 09:05:00' };
  const kept = expect.any(String);
  expect(await read(`entry-drafts/${ID}`)).toEqual({ data: { ...stored, source: '{"id":"bill"}', kept } });
  // The list reads neither value nor source from the table, and gives no kept mark.
  const { value, source, ...listed } = stored;
  expect(await read('entry-drafts')).toEqual({ data: [listed] });

  // Deleting twice shows that a draft already gone is no error.
  for (let time = 0; time < 2; time += 1) await write('DELETE', `entry-drafts/${ID}`);
  await expect(read(`entry-drafts/${ID}`)).rejects.toMatchObject({ status: 404 });
  expect(logged()).toBe(0);
});

test('of two windows that type into one draft, the one that is behind is refused', async () => {
  const { read, write, save } = openDrafts();
  const refused = { status: 409, code: undefined };
  await save(0);
  await save(1, { party: 'First' });
  // The stored revision is 2, and the update needs the sent one to equal it. Sending 0, 1 or 3
  // would store 1, 2 or 4, which follow 0, 1 and 3, so no row changes and each is refused.
  for (const behind of [0, 1, 3])
    await expect(save(behind, { party: 'Second' })).rejects.toMatchObject(refused);
  expect((await read(`entry-drafts/${ID}`)).data).toMatchObject({ party: 'First', revision: 2 });

  await write('DELETE', `entry-drafts/${ID}`);
  // With the row gone, revision 3 is neither a first one nor has anything to update, so the insert
  // selects nothing. Otherwise a late window would bring back a finished draft.
  await expect(save(2)).rejects.toMatchObject(refused);
  expect(await read('entry-drafts')).toEqual({ data: [] });
});

test('whoever has put an entry aside isn’t typing it, until it is typed again', () => {
  const database = openNewYear();
  const isAside = () => listDrafts(database)[0]?.typist?.aside ?? false;
  const typist = { name: 'Ravi', device: 'Counter', device_id: 'd1' };
  const type = (revision: number) =>
    storeDraft(database, ID, { ...draft, family: 'bill', revision }, { now: new Date(), typist });
  type(0);
  type(1);
  // The draft is at revision 2 by now, so this matches no row and passes silently: somebody has
  // typed since.
  putAside(database, ID, 1);
  expect(isAside()).toBe(false);
  putAside(database, ID, 2);
  expect(isAside()).toBe(true);
  // Putting aside didn't raise the revision, so 2 still fits. The save writes the opener anew with
  // a fresh typist, which drops the mark.
  type(2);
  expect(isAside()).toBe(false);
});

test('lists the drafts of one document, the latest first', async () => {
  const { clock, read, save } = openDrafts();
  // Neither ascending nor descending order of ids gives the expected 2, 1, 3, so a list sorted by
  // id would fail.
  const ids = ['draft0000000003', 'draft0000000001', 'draft0000000002'];
  for (const id of ids) {
    await save(0, { document_id: 'bill' }, id);
    clock.setMinutes(clock.getMinutes() + 1);
  }
  await save(0, { document_id: 'other' }, 'draft0000000004');
  const { data } = await read('entry-drafts?document=bill');
  expect(data.map(({ id }: { id: string }) => id)).toEqual(ids.reverse());
});

test('the save that a draft was for takes it along, and a second one of the same entry is refused', async () => {
  const { read, write, save } = openDrafts(company);
  const finish = (revision: number, body: object = { place: 'Tenali' }) =>
    write('PUT', `company-particulars?finishes_draft=${ID}.${revision}`, body);
  const listed = async () => (await read('entry-drafts')).data.length;
  await save(0);
  await save(1);
  // The draft is at revision 2, so a save that names 1 finds nothing to delete and is refused with
  // the code.
  await expect(finish(1)).rejects.toMatchObject({ status: 409, code: 'DRAFT_GONE' });
  // A save refused for its content must leave the draft, or the typed entry would be lost with it.
  await expect(finish(2, { pincode: '5' })).rejects.toMatchObject({ status: 400 });
  expect(await listed()).toBe(1);
  await finish(2);
  expect(await listed()).toBe(0);
  // The first save deleted the draft, so the second is refused as a whole: the place below is
  // still Tenali, not Guntur.
  await expect(finish(2, { place: 'Guntur' })).rejects.toMatchObject({ status: 409 });
  const { items } = await read('/api/zarvo/company-info');
  expect(items).toContainEqual({ key: 'place', value: 'Tenali' });
});

test.each([
  ['an id of another form', {}, 'Draft-1'],
  ['no entry', { value: undefined }, ID],
  ['a family that no screen opens', { family: 'stock' }, ID],
  ['a count that is no number', { lines: '2' }, ID],
])('refuses %s', async (_, changes, id) => {
  const { read, save } = openDrafts();
  await expect(save(0, changes, id)).rejects.toMatchObject({ status: 400 });
  expect(await read('entry-drafts')).toEqual({ data: [] });
});

test('an unfinished change of a voucher goes with it when it is deleted', () => {
  const { database, masters } = sampleShop();
  const change = new Change(database);
  const [account = ''] = masters.expenses;
  const pay = () =>
    saveVoucher(change, masters, { type: 'CP', date: '2025-05-01', rows: [{ account, debit: 1 }] });
  const [deleted, kept] = [pay(), pay()];
  const typed = { now: new Date(), typist: { device_id: '', device: '', name: '' } };
  // One draft for the voucher to be deleted, one for another voucher and one for a new entry. The
  // last has an empty document_id and must not be swept along.
  for (const [place, document_id] of [deleted, kept, ''].entries()) {
    storeDraft(
      database,
      `draft000000000${place}`,
      { ...draft, family: 'voucher', document_id, revision: 0 },
      typed,
    );
  }
  removeVoucher(change, deleted);
  expect(new Set(listDrafts(database).map(({ document_id }) => document_id))).toEqual(new Set([kept, '']));
});

/** A draft was kept at 9:05 in books that others have replaced since. */
test.each<[string, installation: object, outcome: object | 409, document_id?: string]>([
  ['an older backup lacks it', { lostAfter: '2026-05-01 09:00' }, { revision: 1, lost: 'draft' }],
  ['its document is missing, too', { lostAfter: '2026-05-01 09:00' }, { lost: 'document' }, 'bill'],
  ['the backup is younger, so it was finished before', { lostAfter: '2026-05-01 09:10' }, 409],
  ['a move has lost nothing', {}, 409],
  ['the books are the same', { books: 'first', lostAfter: '2026-05-01 09:00' }, 409],
])('%s', async (_, installation, outcome, document_id = '') => {
  const { replaced, read, write, save } = openDrafts(company);
  // Has to come before the save, as the kept mark takes the name of the books from here: the time
  // of 9:05, then "first".
  replaced({ books: 'first' });
  await save(0);
  const { kept } = (await read(`entry-drafts/${ID}`)).data;
  await write('DELETE', `entry-drafts/${ID}`);
  // The case is spread last, so its own books can replace "second". A draft is lost if the names
  // differ and 9:05 is after lostAfter: true for 9:00, false for 9:10 or none at all.
  replaced({ books: 'second', ...installation });
  const stored = write('PUT', `entry-drafts/${ID}`, { ...draft, document_id, revision: 1, kept });
  // A function, so that the save starts after the outcome of the store has been awaited.
  const finished = async () =>
    write('PUT', `company-particulars?finishes_draft=${ID}.1.${kept}`, { place: 'Tenali' });
  if (outcome === 409) {
    await expect(stored).rejects.toMatchObject({ status: 409 });
    await expect(finished()).rejects.toMatchObject({ code: 'DRAFT_GONE' });
    return;
  }
  expect((await stored).data).toMatchObject(outcome);
  // The row just stored is dated 9:05, after 9:00, so with it in place the draft would no longer
  // count as lost and would be finished by its revision. Without it, the save has to pass although
  // there is no draft.
  await write('DELETE', `entry-drafts/${ID}`);
  await finished();
});

test('a draft that a new main device lacks may have been typed on the one before it', async () => {
  const { read, replaced } = openDrafts();
  const lostAfter = '2026-05-01 09:00';
  const reason = async (installation: object) => {
    replaced(installation);
    return read(`entry-drafts/${ID}`).catch(({ status, code }) => [status, code]);
  };
  // The hint needs both a move and a lostAfter; with one of them missing, the plain refusal is
  // given.
  expect(await reason({ epoch: 1, lostAfter })).toEqual([404, undefined]);
  expect(await reason({ epoch: 2 })).toEqual([404, undefined]);
  expect(await reason({ epoch: 2, lostAfter })).toEqual([404, 'DRAFT_MAY_BE_LOST']);
});

test('an old copy of a draft gives way to what was typed since, unless somebody has gone on with it', async () => {
  const { clock, replaced, read, save } = openDrafts();
  replaced({ books: 'first' });
  await save(0);
  // Moves the shared clock within the hour and gives the new time in milliseconds, as setMinutes
  // does.
  const at = (minutes: number) => clock.setMinutes(minutes);
  // The backup has the first revision of 9:05, and the clerk is at the third.
  const kept = `${at(8)}_first`;
  replaced({ books: 'second', lostAfter: new Date(at(7)).toISOString() });
  // The next save must be stamped later than the 9:07 of the backup, as this tells it from the old
  // copy.
  at(20);
  // Kept at 9:08, after 9:07, while the copy is of 9:05: the copy is dropped and the draft starts
  // again at revision 1.
  expect(await save(3, { party: 'Newer', kept })).toBe(1);
  expect((await read(`entry-drafts/${ID}`)).data).toMatchObject({ party: 'Newer' });
  // The row is now of 9:20, so the draft isn't lost any more. Revision 4 would have to follow 3,
  // but 1 is stored.
  await expect(save(3, { party: 'Third', kept })).rejects.toMatchObject({ status: 409 });
});
