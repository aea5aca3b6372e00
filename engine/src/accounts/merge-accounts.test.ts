/*
 * Merges accounts through the books' own routes and compares the books before and after. The
 * sample is built and serialized once; each test works in a copy of its own, so a merge in one
 * can't be seen in another. Tests that need a special case write it into their copy with a Change
 * or plain SQL, then ask for the preview, the merge or both. The preview's figures and refusals
 * are checked against what the merge does.
 */
import type { AccountMergePreview } from '@zarvo/native-contract/books/accounts/account-merge';
import type { TrialBalanceEntry } from '@zarvo/native-contract/books/reports/financial/trial-balance';
import { type BooksDatabase, row, rows, run, value, values } from '@zarvo/service/database';
import Database from 'better-sqlite3';
import { expect, test } from 'vitest';
import { expectBooksToAgree } from '../../testing/agreeing-books';
import { answeringBooks } from '../../testing/answering-books';
import { readTrialBalance } from '../../testing/read-written';
import { yearBounds } from '../figures/year-bounds';
import { openSample } from '../sample/open-sample';
import { SMALL_YEAR } from '../sample/sample-books';
import { Change } from '../writing/change';
import * as accounts from './routes';

const sample = openSample(SMALL_YEAR);
const file = sample.database.serialize();
const { masters } = sample;
const [first, second] = masters.customers;
const [supplier] = masters.suppliers;
if (!first || !second || !supplier) throw new Error('The sample has too few parties.');

/**
 * Opens the serialized bytes as a separate database and offers the two calls under test. What the
 * sample told about itself, such as account and address ids, holds in every copy, since the copies
 * have the same rows.
 */
function openCopy() {
  const database = new Database(file);
  // SQLite keeps this setting with the connection and not in the file, so the serialized bytes
  // don't bring it along.
  database.pragma('foreign_keys = ON');
  const books = answeringBooks(database, [accounts]);
  return {
    database,
    merge: (remove: string, keep: string) => books.write('POST', 'account-merge', { remove, keep }),
    preview: async (remove: string, keep: string): Promise<AccountMergePreview> =>
      (await books.read(`account-merge?remove=${remove}&keep=${keep}`)).data,
  };
}

/** Opening, debit, credit and closing of each account, in paise and above zero in debit. */
function figures(database: BooksDatabase): Map<string, number[]> {
  // Rupees are rounded to whole paise so that sums compare exactly: 12.34 in credit becomes -1234.
  const signed = (amount: number, isCredit: boolean) => Math.round(amount * 100) * (isCredit ? -1 : 1);
  const of = (entry: TrialBalanceEntry) => [
    signed(entry.opening_balance, entry.opening_balance_is_credit),
    signed(entry.period_debit, false),
    signed(entry.period_credit, false),
    signed(entry.closing_balance, entry.closing_balance_is_credit),
  ];
  return new Map(
    readTrialBalance(database, yearBounds(database)).map(entry => [entry.account_id, of(entry)]),
  );
}

test.each([
  ['a customer into another', first.account, second.account],
  ['a supplier into a customer', supplier.account, first.account],
  ['an expense into another', masters.expenses[0] ?? '', masters.expenses[1] ?? ''],
])('%s takes every entry along and changes no other figure', async (_, remove, keep) => {
  const { database, merge, preview } = openCopy();
  // Must be read before the merge, after which the removed account has no figures of its own.
  const before = figures(database);
  const told = await preview(remove, keep);
  await merge(remove, keep);

  const expected = new Map(before);
  const [gone, kept] = [before.get(remove) ?? [], before.get(keep) ?? []];
  expected.delete(remove);
  // The four figures add up one by one. As openings and closings have a sign, a debit of 500 and a
  // credit of 200 make 300, while the period's debits and credits stay separate sums.
  expected.set(
    keep,
    kept.map((figure, index) => figure + (gone[index] ?? 0)),
  );
  // The whole map is compared, so a figure that moved in any third account fails here too.
  expect(figures(database)).toEqual(expected);
  // Positions 0 and 3 are opening and closing: the preview has to foretell what the trial balance
  // shows after the merge.
  expect([told.opening_after, told.balance_after].map(amount => Math.round(amount * 100))).toEqual([
    expected.get(keep)?.[0],
    expected.get(keep)?.[3],
  ]);
  // An account without postings would pass the comparison above without proving that entries move.
  expect(told.postings).toBeGreaterThan(0);
  expect(row(database, 'SELECT 1 FROM accounts_master WHERE id = ?', remove)).toBeUndefined();
  // SQLite answers with one row for each reference that points nowhere, so an empty list means
  // that nothing still names the removed row.
  expect(database.pragma('foreign_key_check')).toEqual([]);
});

test('a bill that posted to both accounts then posts as if it were saved again', async () => {
  const { database, merge } = openCopy();
  const [cgst = '', sgst = ''] = values<string>(
    database,
    "SELECT account FROM gst_accounts WHERE direction = 'output' ORDER BY tax",
  );
  // A bill that charges both taxes has a line for each of these accounts. Once they are one, its
  // entry has two lines for the same account, the case that joinPostings handles.
  await merge(cgst, sgst);
  expectBooksToAgree(database, '2025-09-30');
});

test('equal addresses become one, and bills, drafts and settings follow', async () => {
  const { database, merge, preview } = openCopy();
  const change = new Change(database);
  const [same = ''] = values<string>(
    database,
    'SELECT id FROM accounts_addresses WHERE account = ?',
    second.account,
  );
  const columns = 'address_1, place, mandal, district, state, state_code, pincode, phone, gstin';
  // Gives the first customer's address the text of the second's, but in capitals and with a blank
  // at the end, which contentOf must overlook. The inner placeholder comes first, so the address
  // to copy from is bound before the one to change.
  run(
    database,
    `UPDATE accounts_addresses SET (${columns}) =
         (SELECT upper(address_1) || ' ', place, mandal, district, state, state_code, pincode, phone, gstin
          FROM accounts_addresses WHERE id = ?)
       WHERE id = ?`,
    same,
    first.address,
  );
  // This one has no equal at the kept account, so it has to move along instead of being dropped.
  change.insert('accounts_addresses', { account: first.account, place: 'Repalle' });
  // A draft names its account and address inside JSON text, where no foreign key reaches them.
  change.insert('entry_drafts', {
    value: JSON.stringify({ party: { account_id: first.account, address_id: first.address } }),
    revision: 1,
    updated: '',
  });
  change.insert('issued_cheques', {
    bank_account: masters.bank,
    payee_account: first.account,
    issued_date: '2025-05-01',
    amount: 100,
  });
  // One has the phone of its account, which the other has written down.
  change.update('accounts_master', second.account, {
    phone: value<string>(database, 'SELECT phone FROM accounts_addresses WHERE id = ?', same) ?? '',
  });
  change.update('accounts_addresses', same, { phone: '' });
  const bills = "SELECT count(*) FROM invoice_party_details WHERE account_id = ? AND address_id <> ''";
  const count = (account: string) => Number(value(database, bills, account));
  // Counted for both accounts before the merge, because afterwards all these bills should stand
  // under the second. A bill that lost its address on the way would lower the later count.
  const billed = count(first.account) + count(second.account);

  expect(await preview(first.account, second.account)).toMatchObject({
    addresses: 1,
    same_addresses: 1,
    cheques: 1,
    drafts: 1,
  });
  await merge(first.account, second.account);
  expect(count(second.account)).toBe(billed);
  expect(value(database, 'SELECT value FROM entry_drafts')).toBe(
    JSON.stringify({ party: { account_id: second.account, address_id: same } }),
  );
  const places = 'SELECT count(*) FROM accounts_addresses WHERE account = ?';
  // The address that both had, once, and the one in Repalle that came along.
  expect(value(database, places, second.account)).toBe(2);
});

// An address with no phone, in an account with none, matches on its other content alone. As soon
// as it has a number of its own, 9000000000 against 9848099999, the same two addresses count as
// different.
test('an address without any phone is the one of the kept account, whatever phone that has', async () => {
  const { database, preview } = openCopy();
  const change = new Change(database);
  run(database, "UPDATE accounts_addresses SET phone = '' WHERE account = ?", first.account);
  change.update('accounts_master', first.account, { phone: '' });
  change.update('accounts_master', second.account, { phone: '9848099999' });
  const [address] = rows<Record<string, string>>(
    database,
    'SELECT * FROM accounts_addresses WHERE id = ?',
    first.address,
  );
  // Without the old id the copy is inserted as a new address.
  const { id: _, ...copy } = address ?? {};
  change.insert('accounts_addresses', { ...copy, account: second.account, phone: '9848099999' });
  expect(await preview(first.account, second.account)).toMatchObject({ addresses: 0, same_addresses: 1 });
  change.update('accounts_addresses', first.address, { phone: '9000000000' });
  expect(await preview(first.account, second.account)).toMatchObject({ addresses: 1, same_addresses: 0 });
});

test('the kept account gets what it lacks, and keeps what it has', async () => {
  const { database, merge, preview } = openCopy();
  const lacking = {
    trade_name: 'Ravi Traders',
    email: 'r@example.com',
    pan: 'ABCDE1234F',
    representative: 'SURESH',
  };
  const full = {
    ...lacking,
    city: 'Tenali',
    area: 'TENALI',
    phone: '9848012345',
    financial_statement: 'trading',
  };
  const own = { city: 'Repalle', area: 'REPALLE', phone: '9848099999', financial_statement: '' };
  // A single blank counts as lacking, because lackingDetails trims before it compares.
  const empty = Object.fromEntries(Object.keys(lacking).map(field => [field, ' ']));
  const change = new Change(database);
  change.update('accounts_master', first.account, full);
  change.update('accounts_master', second.account, { ...empty, ...own });
  // Bills to this address have had the account's phone.
  change.update('accounts_addresses', first.address, { phone: '' });
  // City, area and phone are left out as the kept account has its own. Its empty statement isn't
  // filled either, and the preview doesn't list it.
  expect((await preview(first.account, second.account)).taken).toEqual(lacking);
  await merge(first.account, second.account);
  const kept = row(database, 'SELECT * FROM accounts_master WHERE id = ?', second.account);
  expect(kept).toMatchObject({ ...lacking, ...own });
  const phone = 'SELECT phone FROM accounts_addresses WHERE id = ?';
  // The kept account has another number, so keepPhone writes the removed account's number into the
  // address that relied on it.
  expect(value(database, phone, first.address)).toBe(full.phone);
});

// Both calls go through mergeableAccounts, so each pair must fail with the same sentence. The
// third word of a case is only a part of the message, which toThrow looks for.
test.each([
  [first.account, first.account, 'two different accounts'],
  [first.account, masters.cash, 'only into an account of its own type'],
  [masters.bank, masters.cash, 'only into an account of its own type'],
  ['nobody', first.account, 'meanwhile'],
])('the preview refuses what the merge refuses: %s into %s', async (remove, keep, sentence) => {
  const { merge, preview } = openCopy();
  await expect(preview(remove, keep)).rejects.toThrow(sentence);
  await expect(merge(remove, keep)).rejects.toThrow(sentence);
});
