import { expect, test } from 'vitest';
import { summedView } from '~/kit/report/column-sums';
import { gridColumns, paperColumns, totalsRow } from '~/kit/report/list-columns';
import { blankAddress } from '../account-addresses';
import { sampleAccount } from '../testing/sample-account';
import { accountColumns } from './columns';
import { accountListRows, chooseAccountRows, sortAccountRows } from './model';
import { accountsSortKeys } from './route';

const address = { ...blankAddress, id: 'a', account: 'debtor', gstin: '37ABCDE1234F1Z5' };
const accounts = [
  sampleAccount({ id: 'none', display_name: 'Zero', account_type: 'c' }),
  sampleAccount({
    id: 'debtor',
    display_name: 'Ravi',
    account_type: 'c',
    opening_balance: 500,
    opening_balance_type: 'debit',
    total_debit: 200,
    total_credit: 100,
    addresses: [
      { ...address, place: 'Tenali' },
      { ...address, place: 'Repalle', gstin: '' },
    ],
  }),
  sampleAccount({
    id: 'creditor',
    display_name: 'anand',
    account_type: 's',
    total_credit: 50,
    city: 'Guntur',
  }),
];
const rows = accountListRows(accounts, new Map([['c', 'Customer']]));
const TABLE = accountColumns({ type: true, rep: true });
const order = (sort: string) => sortAccountRows(rows, sort, TABLE).map(({ id }) => id);

test.each([
  ['name', ['creditor', 'debtor', 'none']],
  ['balance', ['debtor', 'none', 'creditor']],
  ['-balance', ['creditor', 'none', 'debtor']],
  ['place', ['creditor', 'debtor', 'none']],
  // Accounts without a place stay last.
  ['-place', ['debtor', 'creditor', 'none']],
])('sorted by %s', (sort, expected) => {
  expect(order(sort)).toEqual(expected);
});

test.each([
  [{ type: '', q: '' }, ['none', 'debtor', 'creditor'], 600, 50],
  [{ type: 'c', q: '' }, ['none', 'debtor'], 600, 0],
  [{ type: '', q: 'repalle 37abcde' }, ['debtor'], 600, 0],
])('%o shows its accounts with their totals', (search, ids, debit, credit) => {
  const { lines, totals } = summedView(chooseAccountRows(rows, search), TABLE);
  expect(lines.map(({ id }) => id)).toEqual(ids);
  expect(totals).toMatchObject({ debit, credit });
});

test('the list and its print say the same of every account', () => {
  const list = summedView(chooseAccountRows(rows, { type: '', q: '' }), TABLE);
  const shown = { type: true, rep: false };
  const table = accountColumns(shown);
  const { totals } = list;
  const columns = gridColumns(table, { hide: [] }, accountsSortKeys, list.rows, { totals, totalLabel: '' });
  const cells = list.rows.map(row => Object.fromEntries(columns.map(({ key, cell }) => [key, cell(row)])));
  expect(cells[1]).toMatchObject({
    name: 'Ravi',
    place: 'Tenali, Repalle',
    type: 'Customer',
    gstin: '37ABCDE1234F1Z5',
    opening: '500.00 Dr',
    balance: '600.00 Dr',
  });
  expect(cells[0]).toMatchObject({ opening: '', balance: '0.00' });
  expect(cells[2]?.type).toBe('s');
  expect(columns.at(-1)?.total).toBe('550.00 Dr');

  const paper = paperColumns(table, { hide: [] }, list.rows);
  const printed = paper.map(({ key, value }) => [key, list.rows.map(value)]);
  expect(Object.fromEntries(printed)).toMatchObject({
    debit: ['', '600.00', ''],
    credit: ['', '', '50.00'],
  });
  expect(totalsRow(table, { totals, totalLabel: '' }).values).toMatchObject({
    debit: '600.00',
    credit: '50.00',
  });
});
