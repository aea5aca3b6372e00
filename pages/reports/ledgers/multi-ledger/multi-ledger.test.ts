/*
 * Checks which ledgers each choice leads to, and whose representatives are listed, on four
 * accounts of three types.
 */
import type { Account } from '@zarvo/native-contract/books/accounts/accounts';
import { expect, test } from 'vitest';
import { accountLookupOptions } from '~/masters/account-lookup';
import { chooseAccounts } from './model';
import { OTHER_ACCOUNTS } from './route';

const types = [
  { id: 'c', name: 'Customer' },
  { id: 's', name: 'Supplier' },
  { id: 'b', name: 'Bank' },
];
/**
 * The trailing space and the small letters are there on purpose: "East Zone " has to match "EAST
 * ZONE".
 */
const accounts = [
  ['Ravi', 'c', 'East Zone '],
  ['Sita', 'c', 'west'],
  ['Agro', 's', 'south'],
  ['Canara', 'b', ''],
].map(([id, account_type, representative]) => ({
  ...({} as Account),
  id: id ?? '',
  display_name: id ?? '',
  account_type: account_type ?? '',
  representative: representative ?? '',
}));
const choose = (choice: { type?: string; rep?: string; accounts?: string[] }) =>
  chooseAccounts(accountLookupOptions(accounts), accounts, types, {
    type: '',
    rep: '',
    accounts: [],
    ...choice,
  });

// No choice shows nothing, and a picked account wins over its type. Canara is found by the name of
// its type, "Bank", not by the id "b".
test.each([
  [{}, []],
  [{ type: 'c' }, ['Ravi', 'Sita']],
  [{ type: 'c', rep: 'EAST ZONE' }, ['Ravi']],
  [{ type: OTHER_ACCOUNTS }, ['Canara']],
  [{ type: 'c', accounts: ['Sita'] }, ['Sita']],
])('the choice %j shows the ledgers of %j', (choice, shown) => {
  expect(choose(choice).accounts).toEqual(shown);
});

// "south" is missing because Agro is a supplier.
test('salesmen are those of customers', () => {
  expect(choose({}).representatives).toEqual(['EAST ZONE', 'WEST']);
});
