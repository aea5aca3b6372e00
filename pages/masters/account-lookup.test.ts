import { expect, test } from 'vitest';
import { closeFirst } from '~/kit/choose/close-matches';
import { indexOptions, rankOptions } from '~/kit/choose/fuzzy-search';
import { accountLookupOptions, accountOptionsFor } from './account-lookup';
import { sampleAccount } from './testing/sample-account';

const ACCOUNTS = {
  Customer: [
    'Sri Salim Khan, Melur',
    'Cashew Traders, Palasa',
    'Rentala Srinu',
    'Ramesh, Intur',
    'Bhavani Traders, Kodad',
    'Sairam Rao',
  ],
  Farmer: ['Purnaiah, Ongole', 'Kota'],
  Supplier: [
    'Purna Steels, Madurai',
    'Elegant Seeds, Nellore',
    'Ramesha',
    'Bhavani Traders, Vijayawada',
    'Sai Ram Seeds, Ongole',
  ],
  'Customer - Supplier': ['Kota Agencies'],
  Sales: ['Sales'],
  'Sales Returns': ['Sales Returns'],
  Purchases: ['Purchases'],
  Expense: ['Salaries', 'Electricity', 'Rent, Tenali', 'Bank Charges'],
  Cash: ['Cash'],
  Bank: ['Canara Bank'],
  Income: ['Interest Received'],
  Capital: ['K. Srinu Capital'],
};
const TYPES = Object.keys(ACCOUNTS).map(name => ({ id: name, name }));
const OPTIONS = accountLookupOptions(
  Object.entries(ACCOUNTS).flatMap(([account_type, names]) =>
    names.map(name => {
      const [titled = '', city = ''] = name.split(', ');
      const legal_name = titled.replace('Sri ', '');
      return sampleAccount({ id: name, legal_name, display_name: name, city, account_type });
    }),
  ),
);

test.each([
  ['Customer', 'sal', 'Sri Salim Khan, Melur'],
  ['Customer', 'pur', 'Purnaiah, Ongole'],
  ['Supplier', 'pur', 'Purna Steels, Madurai'],
  ['Supplier', 'kota', 'Kota Agencies'],
  ['party', 'ca', 'Cashew Traders, Palasa'],
  ['receipt', 'sal', 'Sri Salim Khan, Melur'],
  ['receipt', 'ele', 'Elegant Seeds, Nellore'],
  ['receipt', 'ca', 'Cash'],
  ['receipt', 'bank', 'Canara Bank'],
  // Nobody who pays is meant by the letters of his town.
  ['receipt', 'int', 'Interest Received'],
  // A partner may be called as his customers are.
  ['receipt', 'srinu', 'Rentala Srinu'],
  ['payment', 'srinu', 'Rentala Srinu'],
  ['payment', 'sal', 'Salaries'],
  ['payment', 'pur', 'Purna Steels, Madurai'],
  ['payment', 'sairam', 'Sai Ram Seeds, Ongole'],
  ['payment', 'ele', 'Electricity'],
  ['journal', 'sal', 'Sales'],
  // Whoever types a whole name means that account, but no bill is made out to one of the shop's own.
  ['receipt', 'rent', 'Rent, Tenali'],
  ['payment', 'ramesh', 'Ramesh, Intur'],
  ['payment', 'bhavani traders', 'Bhavani Traders, Vijayawada'],
  ['Customer', 'rent', 'Rentala Srinu'],
] as const)('for a %s, "%s" means %s', (use, typed, meant) => {
  const found = closeFirst(rankOptions(indexOptions(accountOptionsFor(use, OPTIONS, TYPES)), typed), typed);
  expect(found.options.slice(0, found.close)[0]?.label).toBe(meant);
});
