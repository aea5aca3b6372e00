/*
 * Tests account groups through their routes on sample books, together with the accounts that hold
 * a group by name. The first test is one long story: its steps build on each other, so their order
 * matters. The second sends faulty groups and checks that none is stored.
 */
import type { AccountGroup } from '@zarvo/native-contract/books/account-groups/account-groups';
import type { Account } from '@zarvo/native-contract/books/accounts/accounts';
import { expect, test } from 'vitest';
import { answeringBooks } from '../../testing/answering-books';
import * as accounts from '../accounts/routes';
import { openSample } from '../sample/open-sample';
import * as groups from './routes';

const group = { name: 'Sundry Debtors', classification: 'asset', schedule_number: 4 };

test('accounts follow their group when it is renamed, and keep it from being deleted', async () => {
  const { database, masters } = openSample();
  const books = answeringBooks(database, [accounts, groups]);
  const [first, second] = masters.customers.map(party => party.account);
  const { data: id } = await books.write('POST', 'account-groups', group);
  // The area has stray blanks and small letters on purpose, to show that it is saved as OLD TOWN.
  const place = (account: string | undefined, account_group: string) => ({
    id: account,
    account_group,
    representative: 'ravi',
    area: ' old  town ',
  });
  const save = (...rows: object[]) => books.write('PUT', 'account-grouping', { accounts: rows });
  const read = (account = ''): Promise<Account> => books.read(`accounts/${account}`);

  await save(place(first, 'sundry debtors'));
  expect(await read(first)).toMatchObject({
    account_group: 'Sundry Debtors',
    representative: 'RAVI',
    area: 'OLD TOWN',
  });
  // The first row alone would be accepted and would clear the group. The second is refused, and
  // the check below shows that the first was not kept either.
  await expect(save(place(first, ''), place(second, 'Debtors'))).rejects.toThrow('not an account group');
  expect((await read(first)).account_group).toBe('Sundry Debtors');

  // Lists show the name with one blank, and send it so.
  await books.write('PUT', `account-groups/${id}`, { ...group, name: 'Sundry  Debtors' });
  // The saved name has two blanks and the sent one has a single blank, yet both mean the same
  // group. The accounts receive the name as it is saved.
  await save(place(first, 'Sundry Debtors'), place(second, 'Sundry Debtors'));
  expect((await read(second)).account_group).toBe('Sundry  Debtors');
  // Leaves one account in the group, which the sentence about the refused deletion counts below.
  await save(place(second, ''));

  await books.write('PUT', `account-groups/${id}`, { ...group, name: 'Debtors' });
  expect((await read(first)).account_group).toBe('Debtors');
  await expect(books.write('DELETE', `account-groups/${id}`)).rejects.toThrow('1 account is still in');
  await save(place(first, ''));
  await books.write('DELETE', `account-groups/${id}`);
  expect((await books.read('account-groups')).data).toEqual([]);
});

test.each([
  [{ name: ' ' }, 'Enter a group name.'],
  [{ name: 'sundry  DEBTORS' }, 'already a group'],
  [{ name: 'Loans', classification: 'other' }, 'Choose the type'],
  [{ name: 'Loans', schedule_number: 100 }, 'from 0 to 99'],
])('refuses a group with %o', async (changes, sentence) => {
  const books = answeringBooks(openSample().database, [groups]);
  // Gives the case with other capitals and blanks a name to collide with.
  await books.write('POST', 'account-groups', group);
  await expect(books.write('POST', 'account-groups', { ...group, ...changes })).rejects.toThrow(sentence);
  const { data }: { data: AccountGroup[] } = await books.read('account-groups');
  // An array matches only at equal length, so this also proves that no second group was added.
  expect(data).toMatchObject([group]);
});
