/*
 * Checks the grouped balance sheet from answer to paper: headings over runs of lines, the schedule
 * column, row ids and the difference row. `entry` and `sheet` build small answers in which each
 * test fills in only what it is about.
 */
import type { GroupedBalanceSheetEntry } from '@zarvo/native-contract/books/reports/financial/grouped-balance-sheet';
import { expect, test } from 'vitest';
import { isGroupRow } from '~/kit/report/report-view';
import { groupedBalanceSheetColumns, groupedBalanceSheetPaper } from './columns';
import { buildGroupedBalanceSheet } from './model';
import { parseGroupedBalanceSheetSearch } from './route';

/**
 * The name serves as id, so names within a test must differ. Credit is always 1, which makes a
 * credit total equal to the number of lines.
 */
const entry = (account_name: string, category: string, debit: number): GroupedBalanceSheetEntry => ({
  kind: 'account',
  account_id: account_name,
  account_name,
  category,
  group_name: category,
  schedule: '0',
  debit,
  credit: 1,
});

const sheet = (account_entries: GroupedBalanceSheetEntry[]) => ({
  account_entries,
  group_entries: [],
  schedule_entries: [],
  closing_stock: 0,
  tax_mode: 'inclusive' as const,
});

test('each run of one type has a heading with its own sums, and what has none stands alone', () => {
  // "Safe" returns to type A after "Loan", so A gets a second heading rather than joining the
  // first, whose sum stays 10 + 5 = 15.
  const lines = [entry('Cash', 'A', 10), entry('Till', 'A', 5), entry('Loan', 'B', 2), entry('Safe', 'A', 3)];
  const view = buildGroupedBalanceSheet(sheet([...lines, entry('Profit', '', 7)]), 'accounts');
  expect(
    view.rows.map(row => (isGroupRow(row) ? `[${row.label} ${row.count} ${row.figures.debit}]` : row.name)),
  ).toEqual(['[A 2 15]', 'Cash', 'Till', '[B 1 2]', 'Loan', '[A 1 3]', 'Safe', 'Profit']);
  // Headings are not added again: 10 + 5 + 2 + 3 + 7 = 27.
  expect(view.totals).toEqual({ debit: 27, credit: 5 });
  // Both A headings need ids of their own; the row count at their start tells them apart, as
  // `group:A:0` and `group:A:5`.
  expect(new Set(view.rows.map(row => row.id)).size).toBe(view.rows.length);
});

test('schedules have a column only where a group has one', () => {
  const shown = (schedule: string) => {
    const line = { ...entry('Cash', 'A', 10), schedule };
    const answer = { ...sheet([]), schedule_entries: [line] };
    return groupedBalanceSheetColumns('schedules', buildGroupedBalanceSheet(answer, 'schedules').lines)
      .schedule.shown;
  };
  // "0" and empty text both mean no schedule.
  expect(['0', '', '4'].map(shown)).toEqual([false, false, true]);
});

test('a group stays the current row when another comes to stand above it', () => {
  const group = (name: string): GroupedBalanceSheetEntry => ({
    ...entry(name, '', 5),
    ...{ kind: 'group', account_id: '', group_name: name },
  });
  const idOfLoans = (...groups: string[]) =>
    buildGroupedBalanceSheet({ ...sheet([]), group_entries: groups.map(group) }, 'groups').rows.at(-1)?.id;
  // Loans is second in one sheet and first in the other, so an id made from its place would
  // differ.
  expect(idOfLoans('Capital', 'Loans')).toBe(idOfLoans('Loans'));
});

test('paper tells by how much its sides differ', () => {
  const total = { label: '', values: {} };
  const totals = (difference: number) =>
    groupedBalanceSheetPaper({ total }, parseGroupedBalanceSheetSearch({}), {
      closingStock: '',
      difference,
      notes: [],
    }).totals?.map(({ label }) => label);
  expect([totals(0), totals(-900)]).toEqual([
    ['Totals :'],
    ['Totals :', 'Difference : 900.00 (credit more)'],
  ]);
});
