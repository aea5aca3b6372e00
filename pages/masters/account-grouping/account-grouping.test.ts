import { expect, test } from 'vitest';
import { sampleAccount } from '../testing/sample-account';
import { chooseGroupingRows, groupingRows, isSameGrouping, matchGroupings, resolveGroupName } from './model';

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
  expect(isSameGrouping({ ...row, area: 'OLD GUNTUR' }, row)).toBe(true);
  const found = (choices: object) => chooseGroupingRows([row], { type: '', place: '', ...choices }).length;
  expect([found({ place: 'old guntur' }), found({ type: 'x' })]).toEqual([1, 0]);
  expect([row].filter(matchGroupings('moh'))).toEqual([row]);
});
