/*
 * Checks the account confirmation from the search choices through the list to the printed letter.
 * The helpers build small accounts and trial balance entries, and `list` runs them through the
 * real search parser and column table, so the defaults of the address are tested along with the
 * model.
 */
import type { Account } from '@zarvo/native-contract/books/accounts/accounts';
import type { TrialBalanceEntry } from '@zarvo/native-contract/books/reports/financial/trial-balance';
import { expect, test } from 'vitest';
import { nodeText } from '~/kit/report/print/node-text';
import { blankAddress } from '~/masters/account-addresses';
import { companyInfo } from '~/runtime/company/company-info';
import { CONFIRMATION_COLUMNS } from './columns';
import { ConfirmationLetter } from './confirmation-letter';
import { buildAccountConfirmationLines } from './model';
import { confirmationPaper } from './print';
import { parseConfirmationSearch } from './route';

/**
 * Holds just the fields that these tests need, hence the cast by way of `unknown`.
 */
const account = (id: string, account_type: string) =>
  ({
    ...{ id, display_name: id, account_type, area: '', city: 'Tenali', legal_name: `${id} & Sons` },
    ...{ default_address_id: '', addresses: [{ ...blankAddress, id: 'a1', pincode: '522201' }] },
  }) as unknown as Account;
/**
 * Takes a signed closing and splits it as the trial balance does: -30 becomes 30 with the credit
 * flag set.
 */
const entry = (account_id: string, closing: number) =>
  ({
    ...{
      account_id,
      period_debit: 7,
      period_credit: 0,
      opening_balance: 0,
      opening_balance_is_credit: false,
    },
    ...{ closing_balance: Math.abs(closing), closing_balance_is_credit: closing < 0 },
  }) as TrialBalanceEntry;

/**
 * Nil gets no entry below, so it has no figures and shows up only when `zero` is set.
 */
const accounts = [account('Sita', 'c'), account('Canara', 'b'), account('Ravi', 'c'), account('Nil', 'b')];
/**
 * Zonal Bank stands before Customer against the alphabet, which shows that the sort follows the
 * place of a type and not its name.
 */
const types = [
  { id: 'b', name: 'Zonal Bank', display_order: 1 },
  { id: 'c', name: 'Customer', display_order: 2 },
];
const list = (address: Record<string, unknown>) =>
  buildAccountConfirmationLines(
    accounts,
    types,
    [entry('Sita', 100), entry('Canara', -30), entry('Ravi', -5)],
    parseConfirmationSearch(address),
    CONFIRMATION_COLUMNS,
  );

// Without choices the order is by type, then name: the bank's Canara, then the customers Ravi and
// Sita. Descending by closing gives 100, -5, -30. The last case finds its rows by the name of
// their type, since no account name contains "customer".
test.each([
  [{}, 'Canara Ravi Sita'],
  [{ sort: '-closing' }, 'Sita Ravi Canara'],
  [{ zero: true, types: ['b'] }, 'Canara Nil'],
  [{ q: 'customer' }, 'Ravi Sita'],
])('the choices %j list %s', (address, names) => {
  expect(list(address).lines.map(({ name }) => name)).toEqual(names.split(' '));
});

test('closing balances are told side by side', () => {
  // Sita's 100 stands in debit, Canara's 30 and Ravi's 5 add up to 35 in credit, and the net is
  // 65.
  expect(list({})).toMatchObject({ closingDr: 100, closingCr: 35, totals: { closing: 65 } });
});

test('a letter names the party, its place and the balance of the statement above it', () => {
  const company = companyInfo([{ key: 'name', value: 'Lakshmi Agro' }]);
  const ledger = { id: 'Ravi', name: 'Ravi', opening: 0, postings: [], closing: -5 };
  const period = { start: '2025-04-01', end: '2026-03-31' };
  // The account at index 2 is Ravi, the same as in `ledger`.
  const letter = { company, account: accounts[2], dated: '2026-04-02' };
  const { rows, totals, after } = confirmationPaper(ledger, period, letter);
  expect(rows).toEqual([]);
  expect(totals?.at(-1)?.label).toBe('Closing Balance 5.00 Cr');
  expect(after).toMatchObject({ type: ConfirmationLetter, props: { balance: -5, ...letter, ...period } });
  // The letter can be called as a plain function because it uses no hooks. Its dates and balance
  // sit in elements of their own, so the sentence is compared as joined text.
  expect(nodeText(ConfirmationLetter({ ...letter, ...period, name: 'Ravi', balance: -5 }))).toContain(
    'The Balance as on 31-03-2026 shown in your Account Statement is Rs. 5.00 Cr.',
  );
});
