/*
 * Follows turnover from raw bill lines to the screen's rows and the printed paper. The tests share
 * one set of names and one year of lines, joined once; build then takes a search through the
 * parser, the choice of lines and the view, as a single call. The expected sums can be worked out
 * by hand from these few lines.
 */
import type { GroupTurnover } from '@zarvo/native-contract/books/reports/analytics/party-product-analysis';
import type { RegisterNames } from '@zarvo/native-contract/books/reports/lines/registers';
import { thousandths } from '@zarvo/values/thousandths';
import { expect, test } from 'vitest';
import type { PrintedList } from '~/kit/report/list-prints';
import { isGroupRow, type ReportLine } from '~/kit/report/report-view';
import { groupTurnoverColumns } from './columns';
import { joinTurnovers } from './joined-turnover';
import { buildGroupTurnoverView, chosenTurnover, groupTurnoverOptions } from './model';
import { groupTurnoverPaper } from './paper';
import { parseGroupTurnoverSearch } from './route';

/** Products of groups with these codes; a unit of urea has 45 kg. */
function names(groups: readonly (readonly [group: string, code: string])[]): RegisterNames {
  // Each product is its group's name in small letters, so 'Urea' has the one product 'urea'. The
  // lists belong together by place and must stay equally long.
  const ids = groups.map(([name]) => name.toLowerCase());
  return {
    products: {
      ...{ id: ids, name: ids, company: ids, group: groups.map(([name]) => name) },
      ...{
        group_code: groups.map(([, code]) => code),
        packing_factor: ids.map(id => (id === 'urea' ? 45 : 0.5)),
      },
    },
    parties: {
      ...{ id: ['ravi', 'dev', 'new'], name: ['Ravi, Tenali', 'Dev', 'New'] },
      trade_name: ['Ravi, Tenali & Co', 'Dev & Co', 'New & Co'],
      ...{ area: ['TENALI', 'TENALI', 'TENALI'], representative: ['Kiran', '', ''] },
    },
  };
}

/**
 * Zinc has no code, to show that its name stands in.
 */
const known = names([
  ['Urea', 'U45'],
  ['Zinc', ''],
]);

/**
 * Read the lists across: the last line is a return by Dev of one unit for 250 rupees. 'Anil\n' has
 * no account, and the empty town after the line break leaves him without an area.
 */
const year: GroupTurnover = {
  party: ['ravi', 'ravi', 'Anil\n', 'dev'],
  product_id: ['urea', 'zinc', 'zinc', 'urea'],
  units: [4000, 1000, 2000, -1000].map(thousandths),
  paise: [100_050, 5000, 10_000, -25_000],
};
const answer = joinTurnovers(known, [year]);

/** The turnover as its screen makes it of an answer. */
function build(search: object, joined = answer) {
  // What the search leaves out gets the parser's defaults, here sales in kilograms. In the result
  // the view's keys win over those of the turnover, so the lines come in the view's order.
  const choices = parseGroupTurnoverSearch({ ...search });
  const turnover = chosenTurnover(joined, choices);
  const view = buildGroupTurnoverView(turnover.lines, choices, groupTurnoverColumns(turnover, choices));
  return { ...turnover, ...view };
}

/**
 * Headings stand in brackets, so one string shows both the order and the sums.
 */
const shown = (view: ReturnType<typeof build>) =>
  view.rows
    .map(row => (isGroupRow(row) ? `[${row.label}]` : `${row.name} ${row.figures.turnover}`))
    .join(', ');

// Ravi has 1000.50 + 50 = 1050.50 rupees; with urea alone the 50 for zinc drops out, and so does
// Anil. The summary takes Dev's return from it: 1050.50 - 250 = 800.50. Sorting by urea moves
// parties within their area but doesn't mix the areas.
test.each([
  [{}, '[TENALI], Dev -250, Ravi 1050.5, [* No area], Anil 100'],
  [{ groups: ['UREA'] }, '[TENALI], Dev -250, Ravi 1000.5'],
  [{ rep: ['KIRAN'] }, '[TENALI], Ravi 1050.5'],
  [{ view: 'summary' }, '* No area 100, TENALI 800.5'],
  [{ area: ['* NO AREA'] }, '[* No area], Anil 100'],
  [{ sort: '-g:UREA' }, '[TENALI], Ravi 1050.5, Dev -250, [* No area], Anil 100'],
  [{ kind: 'purchases', area: ['TENALI'] }, '[TENALI], Dev & Co -250, Ravi, Tenali & Co 1050.5'],
])('with %j the turnover stands as %s', (search, lines) => {
  expect(shown(build(search))).toBe(lines);
});

// The two spellings of cash in Tenali are one party with 5 + 5 = 10 rupees. The line of the
// unknown product is skipped, so its one rupee is in no sum.
test('the parts of a period add up; whoever paid at once without a name has one here', () => {
  const later: GroupTurnover = {
    party: ['new', 'ravi', 'CASH\ntenali', 'Cash\nTenali', 'ravi'],
    product_id: ['zinc', 'urea', 'zinc', 'zinc', 'unknown'],
    units: [2000, 1000, 1000, 1000, 1000].map(thousandths),
    paise: [3000, 20_000, 500, 500, 100],
  };
  const view = build({}, joinTurnovers(known, [year, later]));
  expect(shown(view)).toBe(
    '[TENALI], Cash / Counter Party 10, Dev -250, New 30, Ravi 1250.5, [* No area], Anil 100',
  );
  // The year's 900.50 grows by 30, 200 and 10. Urea is 135 + 45 kg, and zinc 1.5 kg plus 4 units
  // of 0.5 kg.
  expect(view.totals).toEqual({ turnover: 1140.5, 'g:UREA': 180, 'g:ZINC': 3.5 });
});

// The ends add up sales and returns apart: urea has 4 × 45 = 180 and -1 × 45 = -45. Zinc isn't
// whole because its first line is 0.5 kg.
test('each group has a column, in the chosen unit', () => {
  expect(build({}).columns).toEqual([
    { key: 'g:UREA', name: 'Urea', code: 'U45', ends: { least: -45, most: 180, isWhole: true } },
    { key: 'g:ZINC', name: 'Zinc', code: 'Zinc', ends: { least: 0, most: 1.5, isWhole: false } },
  ]);
  expect(build({}).totals).toEqual({ turnover: 900.5, 'g:UREA': 135, 'g:ZINC': 1.5 });
  // In units both groups come to 3: urea as 4 - 1, zinc as 1 + 2.
  expect(build({ unit: 'units' }).totals).toMatchObject({ 'g:UREA': 3, 'g:ZINC': 3 });
  // Values are in capitals, as the choices are compared, while labels keep their spelling. Parties
  // without a representative add no empty choice.
  expect(groupTurnoverOptions(answer)).toEqual({
    groups: [
      { value: 'UREA', label: 'Urea (U45)' },
      { value: 'ZINC', label: 'Zinc' },
    ],
    areas: [
      { value: '* NO AREA', label: '* No area' },
      { value: 'TENALI', label: 'TENALI' },
    ],
    reps: [{ value: 'KIRAN', label: 'Kiran' }],
  });
});

// A comma parts the sorts in the address, so the key has a semicolon in its place: 'g:2;4-D
// AMINE'. The amounts are all equal, so that the order can come from the quantities alone: 3, 2
// and 1 units.
test('the address keeps the sort by a group whose name has a comma', () => {
  const { products, parties } = names([['2,4-D AMINE', '']]);
  const turnover = joinTurnovers({ products, parties }, [
    {
      party: ['dev', 'new', 'ravi'],
      product_id: ['2,4-d amine', '2,4-d amine', '2,4-d amine'],
      units: [2000, 1000, 3000].map(thousandths),
      paise: [100, 100, 100],
    },
  ]);
  const [column] = build({}, turnover).columns;
  expect(build({ sort: `-${column?.key}` }, turnover).lines.map(({ name }) => name)).toEqual([
    'Ravi',
    'Dev',
    'New',
  ]);
});

// Nine groups are one more than fit as columns. Each has 10 rupees, 90 in all, and as many units
// as its place, so G0 has none.
test('more than eight groups stand under their parties on paper', () => {
  const places = Array.from({ length: 9 }, (_, place) => place);
  const groups = places.map(place => [`G${place}`, ''] as const);
  const many = joinTurnovers(names(groups), [
    {
      party: places.map(() => 'ravi'),
      product_id: places.map(place => `g${place}`),
      units: places.map(place => thousandths(place * 1000)),
      paise: places.map(() => 1000),
    },
  ]);
  const search = parseGroupTurnoverSearch({ unit: 'units' });
  const view = build(search, many);
  const total = { label: '', values: { turnover: '90.00' } };
  // Made by hand in place of what the screen hands over for printing; its total is already written
  // text.
  const printed: PrintedList<ReportLine> = {
    ...{
      rows: view.rows,
      shown: view.rows,
      lines: view.lines,
      filled: undefined,
      totals: view.totals,
      count: 1,
      total,
      marked: '',
      find: '',
      order: '',
    },
  };
  // The printed lines stay the same in both calls; the number of groups alone changes the layout.
  const paper = (groups: typeof view.groups) =>
    groupTurnoverPaper(printed, { groups, search, things: 'customers', areaName: name => name });
  expect(paper(view.groups.slice(0, 8)).columns).toBeUndefined();
  const { rows = [], columns = [], totals } = paper(view.groups);
  // G0 has no row under the party, as its quantity is zero, yet it does stand among the totals
  // below.
  expect(rows.map(row => columns.map(column => column.value(row)).join('|')).slice(0, 3)).toEqual([
    ...['Ravi, TENALI||90.00', 'G1|1|', 'G2|2|'],
  ]);
  // The first total has a turnover and the groups have quantities, so whichever is there is
  // compared.
  expect(totals?.slice(0, 3).map(({ label, values }) => [label, values.turnover ?? values.quantity])).toEqual(
    [
      ['Totals · 1 customer', '90.00'],
      ['G0', '0'],
      ['G1', '1'],
    ],
  );
});
