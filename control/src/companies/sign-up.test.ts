/*
 * Exercises the sign-up call over HTTP against a running service: repeats under one key, a second
 * company for an existing account, the question about a known GSTIN, the limit on new accounts,
 * the first backup and the refusals. Each test opens a service or shop of its own, and those with
 * a shop build on the account and the company Asha Seeds that come with it.
 */
import { tuples } from '@zarvo/service/database';
import Database from 'better-sqlite3';
import { expect, test } from 'vitest';
import { call } from '../../testing/client';
import { install, NEW_COMPANY, openService, openShop, registerDevice, signUp } from '../../testing/shop';
import { TryLimit } from '../accounts/try-limit';

test('a sign-up sent again, even at once, makes one company', async () => {
  const { origin } = await openService();
  const send = () =>
    call('POST', `${origin}/api/control/signup`, { 'idempotency-key': 'one-key-1' }, NEW_COMPANY);
  // Both calls may find no account and start hashing. The later one then meets the account when it
  // asks again, and the key leads it to the company that is already made.
  const [first, second] = await Promise.all([send(), send()]);
  const third = await send();
  expect(first?.json).toMatchObject({ store_id: expect.any(String), verification_status: 'verified' });
  expect([second?.json, third.json]).toEqual([first?.json, first?.json]);
});

test('another company joins the account that its e-mail has, given its password', async () => {
  const shop = await openShop();
  const branch = { store: { ...NEW_COMPANY.store, trade_name: 'Asha Tools' } };
  const url = `${shop.origin}/api/control/signup`;
  const wrong = await call(
    'POST',
    url,
    { 'idempotency-key': 'second-key' },
    {
      ...NEW_COMPANY,
      ...branch,
      password: 'some other password',
    },
  );
  // The refused try records nothing under its key, so the same key still makes a company below.
  expect(wrong.status).toBe(400);
  await signUp(shop.origin, branch, 'second-key');
  const { items } = (await call('GET', `${shop.origin}/api/control/stores`, shop.owner)).json;
  expect(items.map(({ trade_name }: { trade_name: string }) => trade_name)).toEqual([
    'Asha Seeds',
    'Asha Tools',
  ]);
});

test('a second company with the same GSTIN is asked about, where the password is right and the page can ask', async () => {
  const shop = await openShop();
  // All three calls share one key: the two refusals leave no trace of it, so the last call makes a
  // company instead of repeating an answer.
  const create = (changes: object) =>
    call(
      'POST',
      `${shop.origin}/api/control/signup`,
      { 'idempotency-key': 'another-key' },
      { ...NEW_COMPANY, ...changes },
    );
  expect(await create({ asks_about_gstin: true })).toMatchObject({
    status: 409,
    json: {
      code: 'GSTIN_KNOWN',
      data: { 'store.gstin': { message: expect.stringContaining('Asha Seeds, Warangal') } },
    },
  });
  // The password is checked before the GSTIN is looked up, so a wrong one gets an answer without
  // the company's name.
  const wrong = await create({ asks_about_gstin: true, password: 'some other password' });
  expect([wrong.status, JSON.stringify(wrong.json).includes('Asha Seeds')]).toEqual([400, false]);
  const store = { ...NEW_COMPANY.store, gstin: '37ABCDE1234F1Z5' };
  expect((await create({ asks_about_gstin: true, store })).status).toBe(200);
  expect((await call('GET', `${shop.origin}/api/control/stores`, shop.owner)).json.items).toHaveLength(2);
});

test('one network makes only so many accounts an hour, while companies join those it has', async () => {
  const shop = await openShop();
  const { now } = shop.control;
  // Put in after the shop's own sign-up, which therefore doesn't count: ravi's account takes the
  // single place, and mina's is one too many.
  shop.control.newAccounts = new TryLimit({ most: 1, windowMs: 3_600_000, of: 'new accounts', now });
  await signUp(shop.origin, { email: 'ravi@other.example' });
  const third = { ...NEW_COMPANY, email: 'mina@third.example' };
  const url = `${shop.origin}/api/control/signup`;
  expect((await call('POST', url, { 'idempotency-key': 'third-key' }, third)).status).toBe(429);
  // An e-mail that has an account needs no new password hash, and only that path counts against
  // the limit.
  expect((await call('POST', url, { 'idempotency-key': 'fourth-key' }, NEW_COMPANY)).status).toBe(200);
});

test('the first backup holds the books of the new company', async () => {
  const shop = await openShop();
  const device = await registerDevice(shop, shop.owner, 'Counter');
  const { last_verified_backup_id } = (await call('GET', `${shop.storeUrl}/authority`, shop.owner)).json;
  const books = new Database(await install(device, last_verified_backup_id), { readonly: true });
  const particulars = new Map(tuples<[string, string]>(books, 'SELECT key, value FROM company_info'));
  books.close();
  expect(particulars.get('name')).toBe('Asha Seeds');
  expect(particulars.get('fy_start_date')).toBe('2026-04-01');
});

// Each row breaks one rule: 9 characters for a password, 13 for a GSTIN, an end a year before its
// start, and a span of 24 months.
test.each([
  [{ password: 'too short' }, 'at least 12 characters'],
  [{ store: { ...NEW_COMPANY.store, gstin: '36ABCDE1234F1' } }, '15-character GSTIN'],
  [{ financial_year: { start: '2027-04-01', end: '2026-04-01' } }, 'must end after it starts'],
  [{ financial_year: { start: '2026-04-01', end: '2028-03-31' } }, 'twelve months at most'],
])('a sign-up is refused with its sentence: %o', async (changes, sentence) => {
  const { origin } = await openService();
  const answer = await call(
    'POST',
    `${origin}/api/control/signup`,
    { 'idempotency-key': 'a-new-key' },
    {
      ...NEW_COMPANY,
      ...changes,
    },
  );
  expect(answer).toMatchObject({ status: 400, json: { message: expect.stringContaining(sentence) } });
});
