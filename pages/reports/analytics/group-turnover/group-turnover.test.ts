import type { GroupTurnover } from '@zarvo/native-contract/books/reports/analytics/party-product-analysis';
import { expect, test } from 'vitest';
import type { PrintedList } from '~/kit/report/list-prints';
import { isGroupRow, type ReportLine } from '~/kit/report/report-view';
import { buildGroupTurnoverView, groupTurnoverOptions, joinTurnovers } from './model';
import { groupTurnoverPaper } from './paper';
import { parseGroupTurnoverSearch } from './route';

const party = (id: string, name: string, area: string, representative = '') => ({
  ...{ id, name, area, representative, trade_name: `${name} & Co` },
});

const answer: GroupTurnover = {
  groups: [
    { name: 'Urea', code: 'U45' },
    { name: 'Zinc', code: '' },
  ],
  parties: [
    party('ravi', 'Ravi, Tenali', 'TENALI', 'Kiran'),
    party('', 'Anil', ''),
    party('dev', 'Dev', 'TENALI'),
  ],
  cells: [
    [0, 0, 1, 2],
    [0, 1, 1, 0],
    [4, 1, 2, -1],
    [180, 0.5, 1, -45],
    [1000.5, 50, 100, -250],
  ],
};

const build = (search: object) => buildGroupTurnoverView(answer, parseGroupTurnoverSearch({ ...search }));
const shown = (view: ReturnType<typeof build>) =>
  view.rows
    .map(row => (isGroupRow(row) ? `[${row.label}]` : `${row.name} ${row.figures.turnover}`))
    .join(', ');

test.each([
  [{}, '[TENALI], Dev -250, Ravi 1050.5, [* No area], Anil 100'],
  [{ groups: ['UREA'] }, '[TENALI], Dev -250, Ravi 1000.5'],
  [{ rep: ['KIRAN'] }, '[TENALI], Ravi 1050.5'],
  [{ view: 'summary' }, '* No area 100, TENALI 800.5'],
  [{ sort: '-g:UREA' }, '[TENALI], Ravi 1050.5, Dev -250, [* No area], Anil 100'],
  [{ kind: 'purchases', area: ['TENALI'] }, '[TENALI], Dev & Co -250, Ravi, Tenali & Co 1050.5'],
])('with %j the turnover stands as %s', (search, lines) => {
  expect(shown(build(search))).toBe(lines);
});

test('the parts of a period add up, whatever places their parties and groups have', () => {
  const { groups, parties } = answer;
  const later: GroupTurnover = {
    groups: groups.toReversed(),
    parties: [party('new', 'New', 'TENALI'), ...parties],
    cells: [
      [1, 0],
      [1, 0],
      [1, 2],
      [45, 1],
      [200, 30],
    ],
  };
  const view = buildGroupTurnoverView(joinTurnovers([answer, later]), parseGroupTurnoverSearch({}));
  expect(shown(view)).toBe('[TENALI], Dev -250, New 30, Ravi 1250.5, [* No area], Anil 100');
  expect(view.totals).toEqual({ turnover: 1130.5, 'g:UREA': 180, 'g:ZINC': 2.5 });
});

test('each group has a column, in the chosen unit', () => {
  expect(build({}).columns).toEqual([
    { key: 'g:UREA', name: 'Urea', code: 'U45' },
    { key: 'g:ZINC', name: 'Zinc', code: 'Zinc' },
  ]);
  expect(build({}).totals).toEqual({ turnover: 900.5, 'g:UREA': 135, 'g:ZINC': 1.5 });
  expect(build({ unit: 'units' }).totals).toMatchObject({ 'g:UREA': 3, 'g:ZINC': 3 });
  expect(groupTurnoverOptions(answer)).toEqual({
    groups: [
      { value: 'UREA', label: 'Urea (U45)' },
      { value: 'ZINC', label: 'Zinc' },
    ],
    areas: [{ value: 'TENALI', label: 'TENALI' }],
    reps: [{ value: 'KIRAN', label: 'Kiran' }],
  });
});

test('more than eight groups stand under their parties on paper', () => {
  const places = Array.from({ length: 9 }, (_, place) => place);
  const many: GroupTurnover = {
    groups: places.map(place => ({ name: `G${place}`, code: '' })),
    parties: [party('ravi', 'Ravi', 'TENALI')],
    cells: [Array(9).fill(0), places, places, places, Array(9).fill(10)],
  };
  const search = parseGroupTurnoverSearch({ unit: 'units' });
  const view = buildGroupTurnoverView(many, search);
  const total = { label: '', values: { turnover: '90.00' } };
  const printed: PrintedList<ReportLine> = {
    ...{ rows: view.rows, totals: view.totals, count: 1, total, marked: '', find: '', order: '' },
  };
  const paper = (groups: typeof view.groups) =>
    groupTurnoverPaper(printed, { groups, search, things: 'customers', areaName: name => name });
  expect(paper(view.groups.slice(0, 8)).columns).toBeUndefined();
  const { rows = [], columns = [], totals } = paper(view.groups);
  expect(rows.map(row => columns.map(column => column.value(row)).join('|')).slice(0, 3)).toEqual([
    ...['Ravi, TENALI||90.00', 'G1|1|', 'G2|2|'],
  ]);
  expect(totals?.slice(0, 3).map(({ label, values }) => [label, values.turnover ?? values.quantity])).toEqual(
    [
      ['Totals · 1 customers', '90.00'],
      ['G0', '0'],
      ['G1', '1'],
    ],
  );
});
