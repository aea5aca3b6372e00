/*
 * Tests accounts, their addresses and the order of account types through the routes, as a client
 * would call them. Fresh sample books are opened before each test, so accounts made in one don't
 * trouble the names in another. The helpers build valid bodies, and a test overrides just the
 * fields it is about. Most checks read the account back after a write, since what is saved may
 * differ from what was sent.
 */
import type { Account } from '@zarvo/native-contract/books/accounts/accounts';
import { beforeEach, expect, test } from 'vitest';
import { type AnsweringBooks, answeringBooks } from '../../testing/answering-books';
import * as places from '../places/routes';
import * as records from '../records/routes';
import { openSample } from '../sample/open-sample';
import * as accounts from './routes';

let books: AnsweringBooks;
let customer: string;

beforeEach(async () => {
  books = answeringBooks(openSample().database, [accounts, places, records]);
  // Needs the books opened above, because the id of the type is read from them.
  customer = await typeId('Customer');
});

async function typeId(name: string): Promise<string> {
  const { data } = await books.read('account-types');
  return data.find((type: { name: string }) => type.name === name).id;
}

/**
 * The GSTIN is in small letters and the state code is empty, so that a test can see both filled in
 * properly.
 */
const address = {
  address_1: '4-12, Main Road',
  address_2: '',
  place: 'Tenali',
  mandal: '',
  district: '',
  state: 'Andhra Pradesh',
  state_code: '',
  pincode: '522201',
  phone: '9848012345',
  alternate_phone: '',
  contact_person: '',
  default_transport: 'Navata',
  email: '',
  gstin: '37abcde1234f1z5',
  aadhaar: '',
  pan: '',
  licenses: { seed_license_number: 'S-12', other: 'X' },
};

/**
 * A function rather than a constant, since `customer` has no value until beforeEach has run. The
 * doubled blanks in name and city are there to be reduced.
 */
const account = (changes: object = {}) => ({
  salutation: 'Sri',
  legal_name: 'Rama  Rao',
  trade_name: '',
  display_name: '',
  alias: '',
  city: 'chinna  ganjam',
  area: 'ward 5',
  phone: '',
  email: '',
  pan: '',
  account_type: customer,
  account_group: '',
  representative: '',
  financial_statement: '',
  opening_balance: 1250.07,
  opening_balance_type: 'debit',
  addresses: [],
  ...changes,
});

const create = async (changes?: object): Promise<string> =>
  (await books.write('POST', 'accounts', account(changes))).data;
const read = (id: string): Promise<Account> => books.read(`accounts/${id}`);

test('an account is saved with its address, its built name and its city among the places', async () => {
  const id = await create({ addresses: [address] });
  const saved = await read(id);
  // The display name is built from salutation, name and city with single blanks. The state code 37
  // comes from the first two digits of the GSTIN.
  expect(saved).toMatchObject({
    display_name: 'Sri Rama Rao, chinna ganjam',
    area: 'WARD 5',
    opening_balance: 1250.07,
    total_debit: 0,
    addresses: [
      { ...address, id: saved.default_address_id, account: id, gstin: '37ABCDE1234F1Z5', state_code: '37' },
    ],
  });
  const all: Account[] = await books.read('accounts');
  expect(all.find(one => one.id === id)).toEqual(saved);
  // Compared in small letters, so the list must be ordered without regard to capitals.
  const names = all.map(one => one.display_name.toLowerCase());
  expect(names).toEqual([...names].sort());
  expect((await books.read('places')).data).toContainEqual({ id: expect.any(String), name: 'CHINNA GANJAM' });
});

test('an edit takes the record as it was read and leaves its addresses alone', async () => {
  const id = await create({ addresses: [address] });
  const saved = await read(id);
  // Sends back the whole record with two fields that an edit must not touch: a total of 99 and an
  // empty list of addresses. The comparison below expects both as they were.
  await books.write('PUT', `accounts/${id}`, {
    ...saved,
    legal_name: 'Ramarao',
    opening_balance: 10,
    total_debit: 99,
    addresses: [],
  });
  expect(await read(id)).toEqual({ ...saved, legal_name: 'Ramarao', opening_balance: 10 });
});

test('an address that has the phone and the town of its account follows when they are corrected', async () => {
  const id = await create({ city: 'Tenali', phone: '9848012345', addresses: [address] });
  // This address shares neither town nor phone with the account, so the correction has to pass it
  // by.
  await books.write('POST', 'account-addresses', {
    ...{ ...address, account: id, place: 'Repalle', phone: '9848099999' },
  });
  const saved = await read(id);
  await books.write('PUT', `accounts/${id}`, { ...saved, city: 'Chirala', phone: '0863-223344' });
  // The first address takes the new town. Its phone ends up empty: the old number is gone and
  // 0863-223344 isn't carried over.
  expect((await read(id)).addresses).toMatchObject([
    { place: 'Chirala', phone: '' },
    { place: 'Repalle', phone: '9848099999' },
  ]);
});

// Characters 3 to 12 of a GSTIN are the PAN, so 37ABCDE1234F1Z5 holds ABCDE1234F. A PAN equal to
// that part counts as taken from the GSTIN.
test('the PAN of a mistyped GSTIN is corrected with it, and any other PAN stays', async () => {
  const mistyped = { ...address, gstin: '37ABCDE1234F1Z5', pan: 'ABCDE1234F' };
  // Creates an account, changes the GSTIN of its address and answers the PAN of the account, then
  // that of the address.
  const pansAfter = async (changes: object, gstin: string) => {
    const id = await create({ ...changes, addresses: [mistyped] });
    const { addresses } = await read(id);
    const path = `account-addresses/${addresses[0]?.id}`;
    await books.write('PATCH', path, { ...mistyped, gstin, account: id });
    const saved = await read(id);
    return [saved.pan, saved.addresses[0]?.pan];
  };
  const now = '37AAAPL1111A1ZP';
  // Both PANs matched the mistyped GSTIN, so both change to the part of the new one.
  expect(await pansAfter({ pan: 'ABCDE1234F' }, now)).toEqual(['AAAPL1111A', 'AAAPL1111A']);
  // The account has a PAN of its own here, which stays, while the address follows. A different
  // display name is needed, as ledger names must be unique.
  expect(await pansAfter({ display_name: 'Other', pan: 'BBBPL2222B' }, now)).toEqual([
    'BBBPL2222B',
    'AAAPL1111A',
  ]);
  // Without a new GSTIN there is nothing to take a PAN from, so the address keeps the old one and
  // the account stays without.
  expect(await pansAfter({ display_name: 'Closed' }, '')).toEqual(['', 'ABCDE1234F']);
});

test.each([
  [{ legal_name: ' ' }, 'Enter a name.'],
  [{ account_type: 'nobody' }, 'Choose the type of this account.'],
  [{ account_group: 'Nowhere' }, 'Nowhere is not an account group.'],
  [{ financial_statement: 'other' }, 'Choose the statement'],
  [{ opening_balance: 'ten' }, 'Enter an amount'],
  [{ opening_balance: -1 }, 'Enter an amount'],
  [{ display_name: ' sri  RAMA rao' }, 'Another account already has the ledger name'],
  [{ legal_name: 'x'.repeat(130) }, 'at most 120 characters'],
  [{ addresses: [{ ...address, pincode: '5222' }] }, 'Enter a 6-digit pincode.'],
  [
    { addresses: [{ ...address, gstin: '', state_code: '28' }] },
    'Enter a 2-digit state code that a state has',
  ],
  [{ addresses: [{ ...address, gstin: '37ABCDE1234' }] }, 'Enter a valid 15-character GSTIN.'],
])('refuses an account with %o and saves nothing of it', async (changes, sentence) => {
  // Takes the ledger name that one of the cases repeats with other capitals and blanks. The
  // remaining cases build a name that ends in the city and don't meet it.
  await create({ display_name: 'Sri Rama Rao' });
  const before = await books.read('accounts');
  await expect(create(changes)).rejects.toThrow(sentence);
  // Comparing the whole list shows that a refusal, even one about an address, leaves no account
  // behind.
  expect(await books.read('accounts')).toEqual(before);
});

test('further addresses join the account, and the first stays its default', async () => {
  const id = await create();
  const body = { ...address, account: id };
  const { data: first } = await books.write('POST', 'account-addresses', body);
  // The same body goes to another path, which must add to the same account.
  const { data: second } = await books.write('POST', '/api/collections/accounts_addresses/records', body);
  await books.write('PATCH', `account-addresses/${second}`, { ...body, place: 'Repalle' });
  expect(await read(id)).toMatchObject({
    default_address_id: first,
    addresses: [
      { id: first, place: 'Tenali' },
      { id: second, place: 'Repalle' },
    ],
  });
  // The address belongs to the first account, so sending it with the id of another is refused
  // instead of moving it.
  const other = { ...body, account: await create({ display_name: 'Other' }) };
  await expect(books.write('PATCH', `account-addresses/${second}`, other)).rejects.toThrow('meanwhile');
});

test('the order of the types is saved whole', async () => {
  // Reversed, so that the order to save differs from the one the books had.
  const ids = (await books.read('account-types')).data.map((type: { id: string }) => type.id).reverse();
  await books.write('PUT', 'account-types/order', { ids });
  expect((await books.read('account-types')).data.map((type: { id: string }) => type.id)).toEqual(ids);
  const order = (changed: string[]) => books.write('PUT', 'account-types/order', { ids: changed });
  await expect(order(ids.slice(1))).rejects.toThrow('have changed meanwhile');
  // As many ids as before, but the second stands twice and the first is missing. A check of the
  // count alone would let this through.
  await expect(order([ids[1], ...ids.slice(1)])).rejects.toThrow('have changed meanwhile');
});
