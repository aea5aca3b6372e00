/*
 * Checks the grouping rules without a screen: what a typed group name resolves to, which accounts
 * are named as staying in their statement, and how an account gets its area and is found by it.
 */
import { expect, test } from 'vitest';
import { sampleAccount } from '../testing/sample-account';
import { accountsStaying } from './group-statements';
import { chooseGroupingRows, groupingRows, isSameGrouping, matchGroupings, resolveGroupName } from './model';

/**
 * "Sundry" is a group itself and also begins four others, so typing it in full must win over the
 * longer names. Five groups begin with "s", one more than a refusal lists, hence the ellipsis
 * expected below.
 */
const groups = ['Sundry Debtors', 'Sundry Creditors', 'Loans', 'Sundry Assets', 'Sundry Dues', 'Sundry'].map(
  name => ({ id: name, name, classification: '', schedule_number: 0 }),
);

test.each([
  ['  ', ''],
  ['LOANS', 'Loans'],
  ['sundry', 'Sundry'],
  ['sundry  c', 'Sundry Creditors'],
  ['sundry d', { error: 'sundry d could be Sundry Debtors, Sundry Dues: type more of the group.' }],
  [
    's',
    {
      error:
        's could be Sundry Debtors, Sundry Creditors, Sundry Assets, Sundry Dues…: type more of the group.',
    },
  ],
  ['Cash', { error: 'Cash is not an account group. Add it under Show A/c groups in 2 A.' }],
])('%j typed as a group means %j', (text, outcome) => {
  expect(resolveGroupName(text, groups)).toEqual(outcome);
});

test('an expense in a group of assets stays where its type says, and one that says otherwise itself does not', () => {
  const types = [{ id: 'e', name: 'Expense', statement: 'profit_loss' }];
  // The first and the last account leave the statement to their type, which says profit and loss.
  // The middle one chooses the balance sheet itself.
  const accounts = ['', 'balance_sheet', ''].map((financial_statement, index) =>
    sampleAccount({ id: `${index}`, display_name: `A${index}`, account_type: 'e', financial_statement }),
  );
  const books = {
    ...{ accounts, types },
    groups: [{ id: 'g', name: 'Advances', classification: 'asset', schedule_number: 5 }],
  };
  // Groups of assets belong in the balance sheet, so A0 and A2 stay behind while A1 is already
  // there. The three slices give one name, a name with a count, and nothing.
  const grouped = groupingRows(accounts, types).map(row => ({ ...row, group: 'Advances' }));
  expect(accountsStaying(grouped.slice(0, 2), books)).toMatch(/^A0 stays under Profit & Loss: its type/);
  expect(accountsStaying(grouped, books)).toMatch(/^A0 and 1 other stay in their statements/);
  expect(accountsStaying(grouped.slice(1, 2), books)).toBe('');
});

test('an account without an area is in its city, and is found by it', () => {
  const [row] = groupingRows(
    [
      sampleAccount({
        display_name: 'Ravi',
        city: 'Old  Guntur',
        account_type: 'c',
        representative: 'mohan',
      }),
    ],
    [{ id: 'c', name: 'Customer' }],
  );
  if (!row) throw new Error('The account is missing');
  expect(row).toMatchObject({ area: 'OLD GUNTUR', representative: 'MOHAN', typeName: 'Customer' });
  // Typing the city as the area is no change, since the row has that area already.
  expect(isSameGrouping({ ...row, area: 'OLD GUNTUR' }, row)).toBe(true);
  // Fills in empty choices, which let every row through, so that each case tests one choice.
  const found = (choices: object) => chooseGroupingRows([row], { type: '', place: '', ...choices }).length;
  expect([found({ place: 'old guntur' }), found({ type: 'x' })]).toEqual([1, 0]);
  expect([row].filter(matchGroupings('moh'))).toEqual([row]);
});
