/*
 * Checks the texts made from accounts: balances with their side, the options of the lookups with
 * their search words, and the choice of account types.
 */
import { expect, test } from 'vitest';
import { accountLookupOptions, recordPickerOptions } from './account-lookup';
import { accountBalanceText, accountTypeOptions, formatAccountBalance } from './account-rules';
import { sampleAccount } from './testing/sample-account';

test.each([
  [{ opening_balance: 100, total_debit: 250, total_credit: 50 }, '₹100.00 Dr'],
  [{ opening_balance: 1500, opening_balance_type: 'debit' }, '₹1,500.00 Dr'],
  [{ total_credit: 123456.5 }, '₹1,23,456.50 Cr'],
  [{ total_debit: 0.3, total_credit: 0.1, opening_balance: 0.2 }, '₹0.00'],
] as const)('%o', (figures, text) => {
  const account = sampleAccount(figures);
  expect(accountBalanceText(account)).toBe(text);
  expect(formatAccountBalance(accountLookupOptions([account])[0]?.balance)).toBe(text);
});

test('an account is found by every name it has, and stands by the one that lists show', () => {
  // The second account comes first: without a display name it stands by its trade name, and its
  // small “a” still sorts before “Ravi”.
  const accounts = [
    sampleAccount({ id: '1', display_name: 'Ravi', city: 'Guntur', phone: '98480' }),
    sampleAccount({ id: '2', display_name: '', trade_name: 'anand seeds', legal_name: 'K Anand' }),
  ];
  expect(accountLookupOptions(accounts)).toMatchObject([
    { value: '2', label: 'anand seeds', keywords: 'anand seeds K Anand' },
    { value: '1', label: 'Ravi', description: 'Guntur', keywords: 'Guntur 98480' },
  ]);
  // The default address b gives the description, while the places of both addresses can be
  // searched.
  const addresses = [
    { id: 'a', place: 'Tenali' },
    { id: 'b', place: 'Repalle' },
  ];
  expect(
    recordPickerOptions([{ id: '3', name: 'Sita', code: 'S1', default_address_id: 'b', addresses }]),
  ).toEqual([{ value: '3', label: 'Sita', description: 'Repalle', keywords: 'Sita S1 Tenali Repalle' }]);
});

test('a saved type that is listed no longer stays selected', () => {
  const types = [{ id: 't1', name: 'Customer' }];
  expect(accountTypeOptions(types, 't1')).toEqual([{ value: 't1', label: 'Customer' }]);
  // Only the id of an unlisted type is known, so it serves as the label too, ahead of the others.
  expect(accountTypeOptions(types, 'gone')[0]).toEqual({ value: 'gone', label: 'gone' });
});
