import { expect, test } from 'vitest';
import { closeFirst } from '~/kit/choose/close-matches';
import { indexOptions, rankOptions } from '~/kit/choose/fuzzy-search';
import { accountLookupOptions, accountOptionsFor } from './account-lookup';
import { sampleAccount } from './testing/sample-account';

const ACCOUNTS = {
  Customer: ['Salim Khan, Melur', 'Cashew Traders, Palasa', 'Rentala Srinu'],
  Supplier: ['Purna Steels, Madurai', 'Elegant Seeds, Nellore'],
  Sales: ['Sales'],
  'Sales Returns': ['Sales Returns'],
  Purchases: ['Purchases'],
  Expense: ['Salaries', 'Electricity', 'Rent, Tenali'],
  Cash: ['Cash'],
  Bank: ['Canara Bank'],
};
const TYPES = Object.keys(ACCOUNTS).map(name => ({ id: name, name }));
const OPTIONS = accountLookupOptions(
  Object.entries(ACCOUNTS).flatMap(([account_type, names]) =>
    names.map(name => {
      const [, city = ''] = name.split(', ');
      return sampleAccount({ id: name, display_name: name, city, account_type });
    }),
  ),
);

test.each([
  ['party', 'sal', 'Salim Khan, Melur'],
  ['party', 'pur', 'Purna Steels, Madurai'],
  ['party', 'ca', 'Cashew Traders, Palasa'],
  ['receipt', 'sal', 'Salim Khan, Melur'],
  ['receipt', 'ele', 'Elegant Seeds, Nellore'],
  ['receipt', 'ca', 'Cash'],
  ['payment', 'sal', 'Salaries'],
  ['payment', 'pur', 'Purna Steels, Madurai'],
  ['payment', 'ele', 'Electricity'],
  ['journal', 'sal', 'Sales'],
  // Whoever types a whole name means that account.
  ['party', 'cash', 'Cash'],
  ['receipt', 'rent', 'Rent, Tenali'],
] as const)('for a %s, "%s" means %s', (use, typed, meant) => {
  const found = closeFirst(rankOptions(indexOptions(accountOptionsFor(use, OPTIONS, TYPES)), typed), typed);
  expect(found.options.slice(0, found.close)[0]?.label).toBe(meant);
});
