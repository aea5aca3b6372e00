/*
 * Checks which saves ask for the admin PIN and how long an unlock holds. Most tests send requests
 * through the write routes of AREAS to books made for the test, set the PIN with PUT admin-lock
 * once their records are ready, and then expect a save to pass or to be refused with LOCKED. An
 * unlock answers with a token, which later calls carry in a header. The setup has to come before
 * the PIN, as part of it would be refused afterwards. The last tests look at the asksPin flag of
 * the routes and open no books.
 */
import type { StockItem } from '@zarvo/native-contract/books/items/items';
import type { OpeningLot } from '@zarvo/native-contract/books/opening-stock/opening-lots';
import { value } from '@zarvo/service/database';
import { PinTries } from '@zarvo/service/pin-tries';
import { expect, test } from 'vitest';
import { answeringBooks } from '../../testing/answering-books';
import { BillPage } from '../../testing/bill-page';
import { goodsReceipt } from '../../testing/goods-receipt';
import { httpRequest } from '../../testing/http-request';
import { nextBooks } from '../../testing/next-books';
import { openNewYear } from '../../testing/test-engine';
import { AREAS } from '../areas';
import { createMovement } from '../goods-movements/save-movement';
import { Writer } from '../process/writer';
import { openSample } from '../sample/open-sample';
import { SMALL_YEAR } from '../sample/sample-books';
import { Change } from '../writing/change';
import type { WriteRoute } from '../writing/write-route';

const START = Date.parse('2026-05-01T10:00:00Z');

/** Books whose clock a test sets, and calls as a page makes them. */
function openLock() {
  const database = openNewYear();
  // An object and not a plain number: the writer reads clock.now again through its now function,
  // so a test can move the time between two calls.
  const clock = { now: START };
  const routes = AREAS.flatMap(area => area.writes ?? []);
  const writer = new Writer({ database, routes, now: () => new Date(clock.now) });
  const call = async (method: string, path: string, body: unknown, headers: Record<string, string> = {}) => {
    const answer = await writer.write(httpRequest(method, `/api/zarvo/${path}`, body, headers));
    // A 204 has no body, and JSON.parse would throw on the empty text.
    return answer.status === 204 ? null : JSON.parse(new TextDecoder().decode(answer.body));
  };
  const unlock = async () => (await call('POST', 'admin-lock/unlock', { pin: '2468' })).token;
  // PUT company-particulars stands in the guarded list, so whether this passes tells whether the
  // lock is open. Without a token the header goes along empty.
  const changePlace = (token = '') =>
    call('PUT', 'company-particulars', { place: 'Tenali' }, { 'x-zarvo-admin-unlock': token });
  return { database, clock, call, unlock, changePlace };
}

/**
 * A wrong PIN is refused with 403 too, so the code has to be compared to tell the two apart.
 */
const LOCKED = { status: 403, code: 'admin_lock_required' };

test('saved work asks for the PIN once one is set; an unlock lasts while it is used', async () => {
  const { clock, call, unlock, changePlace } = openLock();
  await changePlace();
  await call('PUT', 'admin-lock', { pin: '2468', current: '' });
  await expect(changePlace()).rejects.toMatchObject(LOCKED);

  const token = await unlock();
  // The second change comes 1600 seconds after the unlock but 800 after the last use, and passes:
  // use starts the time anew. A pause of 900 seconds then ends it.
  clock.now += 800_000;
  await changePlace(token);
  clock.now += 800_000;
  await changePlace(token);
  clock.now += 900_000;
  await expect(changePlace(token)).rejects.toMatchObject(LOCKED);

  const next = await unlock();
  // The clock stands still here, so it is the lock call that ends the token and not its age.
  await call('POST', 'admin-lock/lock', undefined, { 'x-zarvo-admin-unlock': next });
  await expect(changePlace(next)).rejects.toMatchObject(LOCKED);

  // The computer's date was a day ahead when the PIN was typed.
  const ahead = await unlock();
  // The last use now lies a day in the future. A check for a long pause alone would find a
  // negative one and keep the unlock open until the clock had caught up.
  clock.now -= 24 * 3_600_000;
  await expect(changePlace(ahead)).rejects.toMatchObject(LOCKED);
});

test('neither an unlock nor the recovery code is written down', async () => {
  const { database, call, unlock } = openLock();
  const { recovery_code } = await call('PUT', 'admin-lock', { pin: '2468', current: '' });
  const secrets = [recovery_code, await unlock()];
  // This takes in the whole database as bytes, so a secret kept as plain text is found whichever
  // table or setting holds it.
  const file = database.serialize();
  expect(secrets.filter(secret => file.includes(secret))).toEqual([]);
});

test('a device that edits through the main device brings its unlock with its name', async () => {
  const { call, unlock } = openLock();
  await call('PUT', 'admin-lock', { pin: '2468', current: '' });
  // The relayed request has no unlock header of its own: the token travels inside the encoded
  // actor, beside the name. The test passes if the guarded save below isn't refused.
  const actor = Buffer.from(JSON.stringify({ name: 'Asha', admin_unlock: await unlock() })).toString(
    'base64',
  );
  const relayed = { 'x-zarvo-relay-job': 'job', 'x-zarvo-actor': actor };
  await call('PUT', 'company-particulars', { place: 'Tenali' }, relayed);
});

test('the recovery code opens what the PIN opens, and a new PIN ends every unlock', async () => {
  const { call, unlock, changePlace } = openLock();
  const { recovery_code: code } = await call('PUT', 'admin-lock', { pin: '2468', current: '' });
  expect(code.length).toBeLessThanOrEqual(16);
  const token = await unlock();
  const wrong = call('PUT', 'admin-lock', { pin: '1357', current: '9999' });
  await expect(wrong).rejects.toMatchObject({ status: 403, code: 'admin_pin_wrong' });
  await expect(call('POST', 'admin-lock/unlock', { pin: '9999' })).rejects.toMatchObject({
    code: 'admin_pin_wrong',
  });
  // Neither of the two wrong tries above ends an unlock that is already open.
  await changePlace(token);

  // The recovery code is accepted in place of the current PIN, in lower case too. Although the PIN
  // stays 2468, this save ends the earlier token and replaces the recovery code, so the old code
  // no longer removes the lock.
  const { recovery_code: nextCode } = await call('PUT', 'admin-lock', {
    pin: '2468',
    current: code.toLowerCase(),
  });
  await expect(changePlace(token)).rejects.toMatchObject(LOCKED);
  await expect(call('DELETE', 'admin-lock', { current: code })).rejects.toMatchObject({ status: 403 });
  await call('DELETE', 'admin-lock', { current: nextCode });
  await changePlace();
});

test('wrong PINs make the next try wait longer and longer', () => {
  const tries = new PinTries();
  const at = (seconds: number) => new Date(START + seconds * 1000);
  // A try counts as wrong from begin() until succeeded() is called. Five at 0 seconds pass, then
  // there is a wait of 5: at 4 seconds one is left, at 5 the sixth try passes. The wait after that
  // is 10, so 14 is refused and 15 passes. Success clears the count, and another try in the same
  // second goes through.
  for (let count = 0; count < 5; count += 1) tries.begin(at(0));
  expect(() => tries.begin(at(4))).toThrow('Try again in 1 second');
  tries.begin(at(5));
  expect(() => tries.begin(at(14))).toThrow('Too many wrong PINs');
  tries.begin(at(15));
  tries.succeeded();
  tries.begin(at(15));
});

test('a list that comes without one of its records asks for the PIN, one with a new name does not', async () => {
  const { database, call, unlock } = openLock();
  const company = new Change(database).insert('item_companies', { name: 'ACME' });
  const other = new Change(database).insert('item_companies', { name: 'AGRO' });
  const packing = value(database, "SELECT id FROM packings WHERE label = '45KG'");
  await call('PUT', 'places', { names: ['Guntur', 'Tenali'] });
  await call('PUT', 'admin-lock', { pin: '2468', current: '' });
  // Leaving a name out of the list, marking a record for deletion and merging it into another all
  // remove a record. The merge has to stand before the deletion of the company it merges into.
  const removals: [path: string, body: object][] = [
    ['places', { names: ['Guntur'] }],
    ['packings', { packings: [{ id: packing, delete: true }] }],
    ['item-companies', { companies: [{ id: company, merge_into: other }] }],
    ['item-companies', { companies: [{ id: other, delete: true }] }],
  ];
  const token = await unlock();
  // The same bodies are sent again below with the token, so a refused save has to leave the
  // records in place for them.
  for (const [path, body] of removals) await expect(call('PUT', path, body)).rejects.toMatchObject(LOCKED);
  // One name more and a changed name delete no record, so both lists pass without a token.
  await call('PUT', 'places', { names: ['Guntur', 'Tenali', 'Bapatla'] });
  await call('PUT', 'item-companies', { companies: [{ id: company, name: 'Acme Seeds' }] });
  for (const [path, body] of removals) await call('PUT', path, body, { 'x-zarvo-admin-unlock': token });
  // The first company was merged into the second, and the second was then deleted, so none is
  // left.
  expect(value(database, 'SELECT count(*) FROM item_companies')).toBe(0);
});

test('what an account or an item opens with asks for the PIN, all else in their forms does not', async () => {
  const { database, masters } = openSample(SMALL_YEAR);
  const books = answeringBooks(database, AREAS);
  const [customer] = masters.customers;
  const group = { classification: '', schedule_number: 0 };
  // The group is made before there is a PIN, so that an account can be moved into it below.
  await books.write('POST', 'account-groups', { ...group, name: 'Dealers' });
  const other = (table: string, id: unknown) => value(database, `SELECT id FROM ${table} WHERE id <> ?`, id);
  const { addresses, ...account } = await books.read(`accounts/${customer?.account}`);
  const itemId = value<string>(database, 'SELECT item FROM inventory_opening_lots') ?? '';
  const { lots } = (await books.read(`items/${itemId}/opening-lots`)).data;
  const item = (await books.read('items')).find(({ id }: { id: string }) => id === itemId);
  await books.write('PUT', 'admin-lock', { pin: '2468', current: '' });

  // The inner IS NOT NULL is needed: with a null among the packings of the stock, NOT IN would be
  // true for no row and no label would be found.
  const unused = value(
    database,
    'SELECT label FROM packings WHERE id NOT IN (SELECT packing FROM stock WHERE packing IS NOT NULL)',
  );
  const withMore = lots.map((lot: OpeningLot) => ({ ...lot, quantity: lot.quantity + 1 }));
  // Each body is what was just read with one thing changed, so a refusal points to that one field.
  const asked: [path: string, body: object][] = [
    [`accounts/${account.id}`, { ...account, opening_balance: account.opening_balance + 1 }],
    [`accounts/${account.id}`, { ...account, account_type: other('account_types', account.account_type) }],
    [`accounts/${account.id}`, { ...account, financial_statement: 'trading' }],
    [`accounts/${account.id}`, { ...account, account_group: 'Dealers' }],
    [`items/${itemId}/opening-lots`, withMore],
    [`stock/${itemId}`, { ...item, price: item.price + 1 }],
    [`stock/${itemId}`, { ...item, packing_label: unused }],
  ];
  for (const [path, body] of asked) {
    // The path is the message of the expectation, which shows where in the list a failure
    // happened.
    await expect(books.write('PUT', path, body), path).rejects.toMatchObject(LOCKED);
  }
  // The route itself isn't guarded, so the PIN depends on what the save turns out to change. Phone
  // and area are no opening figures.
  await books.write('PUT', `accounts/${account.id}`, { ...account, phone: '9848012345', area: 'North' });
  // The saved lots go back unchanged with a new one behind them. Adding passes, while a larger
  // quantity for saved lots was refused above.
  await books.write('PUT', `items/${itemId}/opening-lots`, [
    ...lots,
    { stock_batch: '', batch: 'NEW 1', manufactured: '', expiry: '', quantity: 5 },
  ]);
  await books.write('PUT', `stock/${itemId}`, { ...item, mrp: item.mrp + 1 });
  // The copy brings along the opening figures of the account, which is allowed because the account
  // is new and no saved figure changes.
  await books.write('POST', 'accounts', { ...account, display_name: 'New one', addresses: [] });
});

test('a new purchase price is saved without the PIN, an opening price that somebody types, changes or clears is not', async () => {
  const { database } = openSample(SMALL_YEAR);
  const books = answeringBooks(database, AREAS);
  const id = value<string>(database, 'SELECT item FROM inventory_opening_lots') ?? '';
  // Read afresh for each save, so that a body holds the prices as they are now, except for those a
  // test sets.
  const listed = async () => (await books.read('items')).find((item: StockItem) => item.id === id);
  const save = async (prices: Partial<StockItem>) =>
    books.write('PUT', `stock/${id}`, { ...(await listed()), ...prices });
  // Done while there is no PIN: the opening price is 0 and the purchase price 90, which is what
  // the stock is valued from below.
  await save({ price: 0, purchase_price: 90 });
  const { account_id, value: worth } = (
    await books.read('financial-reports/trading-account?as_on_date=2025-06-30&tax_mode=exclusive')
  ).data.unbooked_opening_stock;
  await books.write('PUT', 'admin-lock', { pin: '2468', current: '' });
  await expect(save({ price: 80 })).rejects.toMatchObject(LOCKED);

  // What the stock has cost stays: the books fill in the opening price themselves.
  new Change(database).update('accounts_master', account_id, { opening_balance: worth * 100 });
  // Nobody types an opening price here: the body repeats the saved 0. The books put in 90, the
  // purchase price until now, so that the new 120 doesn't change what the opening stock has cost.
  // This passes although it changes the opening price.
  await save({ purchase_price: 120 });
  expect(await listed()).toMatchObject({ price: 90, purchase_price: 120 });
  await expect(save({ price: 80 })).rejects.toMatchObject(LOCKED);

  new Change(database).update('accounts_master', account_id, { opening_balance: 0 });
  // The price is 90 by now, so a typed 0 clears it, and that is refused like any other typed
  // price.
  await expect(save({ price: 0 })).rejects.toMatchObject(LOCKED);
});

// The second value lists further receipts of the same goods. With none, the bill takes all that
// waits; with 20 more, it takes 10 and leaves the rest.
test.each([
  ['all that waits', []],
  ['a part of what waits', [20]],
])(
  'a purchase in April that names the batch of the goods of March is saved without the PIN: %s',
  async (_, others) => {
    const { database: old, masters, random } = openSample(SMALL_YEAR);
    const change = new Change(old);
    const goods = {
      ...goodsReceipt({ masters }, '2026-03-25'),
      batch_number: '',
      manufactured: '',
      expiry: '',
    };
    const movement_id = createMovement(change, goods);
    for (const quantity_change of others) createMovement(change, { ...goods, quantity_change });
    // The receipts have to be saved before the books of the next year are made from the old ones,
    // so that the goods are waiting there when the bill of April comes.
    const database = nextBooks(old);
    const books = answeringBooks(database, AREAS);
    const page = new BillPage(books, masters, random);
    const bill = await page.plainBill('PIN', '2026-04-05', 10);
    const taken = { movement_id, quantity: 10, reference: '', movement_date: '2026-03-25' };
    // The receipt had no batch number. Here the bill names K5 for the goods it takes, which
    // touches the opening lots of the new year without anybody editing them.
    const lines = bill.lines.map(line => ({
      ...line,
      batch_id: '',
      batch_number: 'K5',
      goods_allocations: [taken],
    }));
    await books.write('PUT', 'admin-lock', { pin: '2468', current: '' });
    await page.save({ ...bill, draft: { ...bill.draft, invoice_number: 'KV/1' }, lines });
    // Quantities are kept in thousandths, so 10 is 10000. SQLite's total() gives a float, which
    // keeps the division from cutting off a remainder, and 0 instead of null where no lot has the
    // batch.
    const held = `SELECT total(lot.quantity) / 1000 FROM inventory_opening_lots lot JOIN stock_batches batch
    ON batch.id = lot.batch WHERE number = 'K5'`;
    // Exactly 10 also shows that the further receipt of 20 wasn't drawn into the named batch.
    expect(value(database, held)).toBe(10);
  },
);

test('an unfinished entry is thrown away without the PIN, also one that changes a saved document', async () => {
  const { database, call } = openLock();
  await call('PUT', 'admin-lock', { pin: '2468', current: '' });
  const draft = {
    family: 'voucher',
    kind: '',
    number: '',
    party: '',
    lines: 0,
    amount: 0,
    opener: { path: '/transactions/accounting/new', search: {} },
    value: {},
    revision: 0,
  };
  // The first is a new entry, the second a change of a saved voucher. Both use the same draft id,
  // which works because the first is deleted before the second is put.
  const drafts = [
    { document_id: '', source: null },
    { document_id: 'voucher00000001', source: '{}' },
  ];
  for (const fields of drafts) {
    await call('PUT', 'entry-drafts/draft0000000001', { ...draft, ...fields });
    // Two rules let this through: FREE_TO_DELETE matches the path, and entry_drafts stands in
    // FREE_RECORDS. Without the second, the deleted record would itself count as changed saved
    // work.
    await call('DELETE', 'entry-drafts/draft0000000001', undefined);
  }
  expect(value(database, 'SELECT count(*) FROM entry_drafts')).toBe(0);
});

const WRITES = AREAS.flatMap(area => area.writes ?? []);
/**
 * These names keep :id as it stands in the route, unlike those in guarded.ts, which have an
 * asterisk there.
 */
const nameOf = ({ endpoint: { method, path } }: WriteRoute) => `${method} ${path.replace('/api/zarvo/', '')}`;

// The flag tells what is known before a save runs. PUT accounts/:id is false here, yet a save that
// changes the opening balance is still refused, by what it changed.
test.each([
  ['PUT invoice/:id', true],
  ['POST invoice/:id/cancel-irn', true],
  ['PUT account-types/order', true],
  ['PUT company-gstin', true],
  ['PUT stock-pools/transfers/:id', true],
  ['POST company-gstin/follow', false],
  ['POST outward-invoice', false],
  ['PUT accounts/:id', false],
])('%s asks for the PIN: %s', (name, expected) => {
  // A name that fits no route gives undefined, which is neither true nor false, so a renamed route
  // fails here instead of passing unnoticed.
  expect(WRITES.find(route => nameOf(route) === name)?.asksPin).toBe(expected);
});

test('whatever deletes asks for the PIN, but for drafts, which were never saved, and the lock itself', () => {
  // A DELETE route asks unless FREE_TO_DELETE matches its path. Another exception shows up as an
  // additional name in this list and fails the test.
  const free = WRITES.filter(({ endpoint, asksPin }) => endpoint.method === 'DELETE' && !asksPin);
  expect(free.map(nameOf).sort()).toEqual(['DELETE admin-lock', 'DELETE entry-drafts/:id']);
});
