import { runAtOnce } from '@zarvo/values/steps';
import { expect, test } from 'vitest';
import type { ReportPrintModel } from './print-model';
import { reportTable } from './report-table';

/** "H" is a heading over the whole width, "-" a line, and any other letter a group with figures. */
function rowsOf(rows: string, more: Partial<ReportPrintModel> = {}) {
  const model: ReportPrintModel = {
    title: '',
    footer: '',
    columns: [{ key: 'name', title: '', kind: 'text', fill: true, value: String }],
    rows: [...rows],
    groupLabel: row => (row === '-' ? undefined : String(row)),
    groupWide: row => row === 'H',
    ...more,
  };
  return runAtOnce(reportTable(model, 'print')).rows;
}

const closing = (rows: string, more?: Partial<ReportPrintModel>) =>
  rowsOf(rows, more)
    .map(row => (row.kind === 'group' && row.closes ? '^' : '.'))
    .join('');

test('figures under their lines stay with these, figures over them with what follows', () => {
  expect([closing('H--TH-TT'), closing('G--G-'), closing('GGG')]).toEqual(['...^..^^', '.....', '...']);
  // A product's total, with the next product right below it.
  expect(closing('H--T-T')).toBe('...^.^');
  // Days with their products: a day's figures are no total of the product before it.
  expect(closing('DP--P-DP-', { depth: row => 'DP-'.indexOf(String(row)) })).toBe('.........');
});

test('a heading goes along to the page that its first row begins', () => {
  const rows = rowsOf('CI-I-CI-', {
    depth: row => 'CI-'.indexOf(String(row)),
    breakBefore: (row, place) => row === 'I' && place > 0,
  });
  expect(rows.map(({ breakBefore }) => (breakBefore ? '|' : '.')).join('')).toBe('...|.|..');
});
