/*
 * Tests how accounts that stand in several books are joined into one, through the requests that
 * the program itself answers. Each test starts from linkedCustomer, which links two years of one
 * company and makes one consolidated account of the same customer in both. The tests then change
 * the books, the links or the list of own companies, and read the ledger or the lists again. Some
 * changes go past the requests, straight into the database or its file, to bring about states that
 * a request would not make.
 */
import { copyFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { OWN_COMPANIES_FILE } from '@zarvo/native-contract/own-companies';
import { run } from '@zarvo/service/database';
import Database from 'better-sqlite3';
import { expect, test } from 'vitest';
import { twoYears } from '../../testing/two-years';
import { accountRows } from '../figures/account-rows';

const YEARS = 'start_date=2025-04-01&end_date=2027-03-31';

/** One customer of both years of a company, linked. */
async function linkedCustomer() {
  const shop = twoYears();
  const { books, database, masters } = shop;
  // Both members below use this one id, as the customer has the same id in either year's books.
  const account = masters.customers[0]?.account ?? '';
  const save = async (path: string, label: string) =>
    (await books.write('POST', 'company-databases', { path, label, entity: 'Sri Lakshmi' })).data;
  // The awaits run one after the other, so the older books are linked first. Later tests count on
  // that order in lists and in members.
  const [last, own] = [await save('shop/last', 'Old'), await save('shop/own', 'New')];
  const members = [last, own].map(database_id => ({ database_id, account_id: account, not_created: false }));
  const linked = (await books.write('POST', 'consolidated-accounts', { name: 'Ravi', members })).data;
  // Reads the books directly, without the consolidated report, as an independent figure to compare
  // it with. It covers the second year and turns hundredths into whole units: 70000 becomes 700.
  const closing = () => {
    const [statement] = accountRows(database, [account], { start: '2026-04-01', end: '2027-03-31' });
    return (statement?.closing ?? 0) / 100;
  };
  return { ...shop, account, linked, last, own, members, closing };
}

test('two years of an account are one ledger, which names an opening that differs', async () => {
  const { books, database, account, linked, closing } = await linkedCustomer();
  const read = async () =>
    (await books.read(`financial-reports/consolidated-ledger?${YEARS}&account=${linked}`)).data;
  const before = await read();
  expect(before.opening_differences).toEqual([]);
  // The report gives an amount and its side apart, while closing() is signed with credit below
  // zero. A credit of 50 thus becomes -50 before the two are compared.
  expect(before.closing * (before.closing_is_credit ? -1 : 1)).toBe(closing());
  expect(before.databases.map(({ label }: { label: string }) => label)).toEqual(['Old', 'New']);
  // Both books are read, yet the rows all bear the label of the older ones.
  expect(new Set(before.rows.map(({ company }: { company: string }) => company))).toEqual(new Set(['Old']));

  // Adds 7.00 to the opening of the newer year alone, so it no longer equals what the older year
  // closed with. The statement must keep its closing and tell the difference instead of adding it
  // in.
  run(database, 'UPDATE accounts_master SET opening_balance = opening_balance + 700 WHERE id = ?', account);
  const after = await read();
  expect(after).toMatchObject({ closing: before.closing, opening_differences: [{ entity: 'Sri Lakshmi' }] });

  // The same 12 percent on 360 days is asked of both interest reports, so that the single account
  // and the list of parties must come to the same figures.
  const terms = 'method=single&debit_rate=12&credit_rate=12&debit_basis=360&credit_basis=360';
  const interest = await books.read(
    `financial-reports/consolidated-interest?${YEARS}&account=${linked}&${terms}`,
  );
  const parties = await books.read(
    `financial-reports/consolidated-outstanding-interest?${YEARS}&rate=12&basis=360&include_unassigned=true&include_settled=true`,
  );
  const { total, interest: charged } = interest.data;
  // Without this, two reports that both charged nothing would also agree.
  expect(charged).toBeGreaterThan(0);
  expect(parties.data.rows).toMatchObject([
    { account_id: linked, total, interest: charged, closing: after.closing },
  ]);
});

test('the year that follows linked books is linked with its accounts, and says when it can’t be read', async () => {
  const { books, linked, own, members, closing, database } = await linkedCustomer();
  const read = async () =>
    (await books.read(`financial-reports/consolidated-ledger?${YEARS}&account=${linked}`)).data;
  // No WHERE here: the opening of each account is moved, so the followed year has a difference to
  // report as well.
  run(database, 'UPDATE accounts_master SET opening_balance = opening_balance + 700');
  const both = await read();
  // Takes the newer books out of the account's members. The ledger must come out the same, since
  // the year after a linked one is found without being a member.
  await books.write('PUT', `consolidated-accounts/${linked}`, { name: 'Ravi', members: members.slice(0, 1) });
  expect(await read()).toEqual(both);
  // Now the link itself goes too. The year is still followed, but its label went with the link, so
  // the second entry is matched by an empty object, which fits whatever it holds.
  await books.write('DELETE', `company-databases/${own}`);
  const followed = await read();
  expect(followed).toMatchObject({
    closing: both.closing,
    rows: both.rows,
    databases: [{ label: 'Old' }, {}],
  });
  expect(followed.opening_differences).toHaveLength(1);
  expect(closing()).not.toBe(0);
  // Marks the open books with a schema version above what the program knows. The followed year
  // must then stop the statement, not drop out of it silently.
  database.pragma('user_version = 99');
  await expect(read()).rejects.toThrow('These books were made by a newer version');
});

test('only books of this computer can be linked; a removed link leaves the linked accounts', async () => {
  const { books, last, linked, members } = await linkedCustomer();
  // A path that climbs out of the folder, an absolute one, books that don't exist and an empty
  // path all get the same refusal.
  for (const path of ['../../etc', '/etc/passwd', 'shop/none', '']) {
    const sent = books.write('POST', 'company-databases', { path, label: '', entity: 'Other' });
    await expect(sent).rejects.toThrow('Choose books that are on this computer');
  }
  // Another label and entity don't make it another link: the path decides.
  const again = books.write('POST', 'company-databases', { path: 'shop/own', label: 'Again', entity: 'X' });
  await expect(again).rejects.toThrow('in the list already');
  await books.write('DELETE', `company-databases/${last}`);
  const { data } = await books.read('consolidated-accounts');
  // Deleting the link took its member out of the consolidated account, which lives on with the one
  // that is left.
  expect(data).toMatchObject([{ id: linked, members: [members[1]] }]);
  await expect(
    books.write('PUT', `consolidated-accounts/${linked}`, { name: 'Ravi', members: [] }),
  ).rejects.toThrow('at least one');
});

test('books of another account are neither offered nor read, also where they are linked already', async () => {
  const { books, root, place, lastFile } = await linkedCustomer();
  // The copy is complete and readable, so what keeps it out below is ownership and nothing about
  // the file.
  copyFileSync(lastFile, place('branch/last'));
  // Rewrites the whole list of own companies each time. Calling it with shop alone therefore takes
  // branch away again.
  const own = (...companies: string[]) =>
    writeFileSync(join(root, OWN_COMPANIES_FILE), JSON.stringify({ account: 'asha', companies }));
  const offered = async () => {
    const { data } = await books.read('company-books');
    return data.map(({ path }: { path: string }) => path);
  };
  const link = { path: 'branch/last', label: 'Branch', entity: 'Branch' };

  await expect(books.write('POST', 'company-databases', link)).rejects.toThrow('Choose books');
  own('shop', 'branch');
  expect(await offered()).toEqual(['branch/last', 'shop/last', 'shop/own']);
  const { data: id } = await books.write('POST', 'company-databases', link);
  expect((await books.read(`company-databases/${id}/accounts`)).data).not.toHaveLength(0);

  // The link was made while branch was still listed. It stays in the list of links with an error
  // and no start date, but its accounts can't be read any more.
  own('shop');
  expect(await offered()).toEqual(['shop/last', 'shop/own']);
  const refusal = 'Only the account that owns these books may read them.';
  expect((await books.read('company-databases')).data).toContainEqual(
    expect.objectContaining({ id, start_date: '', error: refusal }),
  );
  await expect(books.read(`company-databases/${id}/accounts`)).rejects.toThrow(`Branch: ${refusal}`);
});

test('books that can’t be read say so in the list, and a statement isn’t made without them', async () => {
  const { books, linked, last, lastFile } = await linkedCustomer();
  // Changes the version in the file through a second connection, closed at once so that the engine
  // finds the change on its next read.
  const other = new Database(lastFile);
  other.pragma('user_version = 99');
  other.close();
  const { data } = await books.read('company-databases');
  expect(data).toMatchObject([{ id: last, error: expect.stringContaining('newer version') }, { error: '' }]);
  await expect(
    books.read(`financial-reports/consolidated-ledger?${YEARS}&account=${linked}`),
  ).rejects.toThrow('Old: These books were made by a newer version');
});

test('an account that has been merged away stops the statement, which names it', async () => {
  const { books, linked, members } = await linkedCustomer();
  // Saving accepts an id that the older books don't have. It comes to light when the statement
  // looks the account up there.
  const merged = [{ ...members[0], account_id: 'merged' }, members[1]];
  await books.write('PUT', `consolidated-accounts/${linked}`, { name: 'Ravi', members: merged });
  await expect(
    books.read(`financial-reports/consolidated-ledger?${YEARS}&account=${linked}`),
  ).rejects.toThrow('Ravi: its account in Old was deleted or merged meanwhile');
});

test('a linked account follows a merge in these books, unless the account that stays is linked too', async () => {
  const { books, masters, account, linked, own, members } = await linkedCustomer();
  const [, second = '', third = ''] = masters.customers.map(customer => customer.account);
  const membersOf = async () => {
    const { data } = await books.read('consolidated-accounts');
    return data.find(({ id }: { id: string }) => id === linked).members;
  };
  // The merge happens in the newer books, so the member of those books moves to the second
  // account. The member of the older books keeps its id, as nothing was merged there.
  await books.write('POST', 'account-merge', { remove: account, keep: second });
  const followed = [members[0], { ...members[1], account_id: second }];
  expect(await membersOf()).toEqual(followed);

  // Links the third account to another consolidated account. If the next merge moved the member
  // along, one account would belong to two of them, so it stays with the second.
  const other = [{ database_id: own, account_id: third, not_created: false }];
  await books.write('POST', 'consolidated-accounts', { name: 'Other', members: other });
  await books.write('POST', 'account-merge', { remove: second, keep: third });
  expect(await membersOf()).toEqual(followed);
});
