/*
 * Checks how monthly answers become grouped, sorted and filtered lines, and how an address is read
 * for each report. The same four rows go through the parser, the line builder and the columns, so
 * the expectations cover these working together.
 */
import type { MonthlyRow } from '@zarvo/native-contract/books/reports/analytics/monthly';
import { noMonths } from '@zarvo/values/months';
import { expect, test } from 'vitest';
import { isGroupRow } from '~/kit/report/report-view';
import { monthlyColumns } from './columns';
import { buildMonthlyLines, monthlyFilterChoices, monthlyLines } from './model';
import { type MonthlyReport, parseMonthlySearch } from './route';

/**
 * Fills the months not named with zeros and makes the id the name in small letters, so that a
 * choice by id can be told from one by name.
 */
const row = (name: string, group_name: string, months: Partial<MonthlyRow>): MonthlyRow => ({
  ...{ ...noMonths(), id: name.toLowerCase(), name, group_name },
  ...months,
});

/**
 * 'Tenali' and 'TENALI ' must fall into one group, and Ravi without a group must come last.
 */
const rows = [
  row('Ravi', '', { apr: 10 }),
  row('Anil', 'Tenali', { apr: 0.333333, may: 0.333333, jun: 0.333333 }),
  row('Bala', 'TENALI ', { mar: 5 }),
  row('Chandu', 'Guntur', { mar: -2 }),
];

/**
 * Parses the choices first, so a filter that a report does not have is dropped before the lines
 * are built.
 */
function shown(report: MonthlyReport, search: object) {
  const choices = parseMonthlySearch(report, { ...search });
  return buildMonthlyLines(
    report,
    monthlyLines(report, choices.rows, rows),
    choices,
    monthlyColumns(report, choices.rows),
  );
}

// Sorting by total reorders the lines within a group but not the groups. Bala then leads Tenali,
// and its heading takes his spelling, 'TENALI'.
test.each([
  ['customers', {}, '[Guntur] Chandu [Tenali] Anil Bala [* General] Ravi'],
  ['receipts', { sort: '-total' }, '[Guntur] Chandu [TENALI] Bala Anil [* General] Ravi'],
  ['receipts', { group: ['tenali'], party: ['bala'] }, '[TENALI] Bala'],
  ['products', { sort: '-total' }, 'Ravi Bala Anil Chandu'],
  ['products', { rows: 'technical', party: ['Ravi'] }, 'Ravi'],
  ['purchases', { group: ['GUNTUR'], party: ['Ravi'] }, 'Chandu'],
] as const)('the months of %s with %o stand as %s', (report, search, text) => {
  // Headings are written in brackets, which lets one string show both order and grouping.
  const view = shown(report, search);
  expect(view.rows.map(row => (isGroupRow(row) ? `[${row.label}]` : row.name)).join(' ')).toBe(text);
});

// Anil's three months of 0.333333 become 0.33 each for money, 0.99 together, where the unrounded
// sum would round to 1.
test('a line adds up as it stands there: money to the paisa, quantities to five decimals', () => {
  const totalOf = (report: MonthlyReport) =>
    shown(report, {}).lines.find(({ name }) => name === 'Anil')?.figures.total;
  expect([totalOf('customers'), totalOf('purchases')]).toEqual([0.99, 0.99999]);
});

test('the choices of groups and parties are those of the answer', () => {
  expect(monthlyFilterChoices('customers', monthlyLines('customers', 'group', rows))).toEqual({
    groups: ['GUNTUR', 'TENALI'],
    parties: ['Anil', 'Bala', 'Chandu', 'Ravi'].map(name => ({ value: name.toLowerCase(), label: name })),
  });
});

test.each([
  ['receipts', { mfr: ['Iffco'], returns: false, pay: 'cash' }, { mfr: [], returns: true, pay: '' }],
  ['products', { rows: 'technical', mfr: ['Iffco'], category: '1' }, { mfr: [], category: '1' }],
  [
    'purchases',
    { by: 'representative', supplier: 's', party: ['x'] },
    { by: 'area', supplier: 's', party: [] },
  ],
  ['customers', { rows: 'technical', returns: 'false' }, { rows: 'group', returns: false }],
] as const)('the address of %s with %o reads as %o', (report, search, read) => {
  // Compares only the fields named in the case; others may have any value.
  expect(parseMonthlySearch(report, { ...search })).toMatchObject(read);
});
