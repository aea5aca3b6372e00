/*
 * Checks the statements without a browser, from the raw address to the printed sheet. Searches are
 * made by the real parser and passed on to the real columns, lines and paper, so the tests cover
 * the rules that these parts share. Small builders supply the accounts, and rows are reduced to
 * short texts to compare. Figures are plain amounts here, so 20 prints as 20.00.
 */
import { expect, test } from 'vitest';
import type { Figures } from '~/kit/figures/sum-figures';
import { printedReports } from '~/kit/report/list-prints';
import { isGroupRow, type ReportLine } from '~/kit/report/report-view';
import { outstandingColumns } from './columns';
import { buildOutstandingLines } from './model';
import { outstandingPaper } from './paper';
import { outstandingHideable, outstandingSortKeys, parseOutstandingSearch } from './route';
import type { OutstandingKind } from './variants';

// Each case gives a kind, a raw address and the fields expected from it. They cover a value that
// is no number, numbers outside the limits, rounding, and choices that another kind offers but
// this one does not: unsecured is kept for creditors and becomes all for customers.
test.each<[OutstandingKind, object, object]>([
  ['book-debits', { days: 'abc', balance: 'all' }, { days: 90, balance: 'debit', sort: 'date,name' }],
  ['book-debits', { days: -3, start_date: '2025-04-01' }, { days: 0, start_date: undefined }],
  ['book-debits', { days: 1500 }, { days: 999 }],
  ['book-debits', { days: 45.5 }, { days: 46 }],
  ['creditors', { min: 1e9, balance: 'unsecured' }, { min: 99_999_999.99, balance: 'unsecured' }],
  ['customer', { balance: 'unsecured', sort: 'item,-closing' }, { balance: 'all', sort: '-closing' }],
  ['supplier', { party: 'farmer', hide: ['name', 'mobile'] }, { party: 'all', hide: ['mobile'] }],
  ['detail', { summary: true }, { summary: false, sort: 'name' }],
])('the address of %s with %j means %j', (kind, raw, expected) => {
  // Compares the named fields alone, so a case need not list the rest of the search.
  expect(parseOutstandingSearch(kind, { ...raw })).toMatchObject(expected);
});

/**
 * Makes a line as the model expects it. The defaults put an account among the customers of North;
 * text and more override them, but the name given first always stands.
 */
function account(name: string, closing: number, text: Record<string, string> = {}, more: Figures = {}) {
  // Splits a signed closing into its two sides: -30 gives 0 debit and 30 credit.
  const [closing_dr, closing_cr] = [Math.max(0, closing), Math.max(0, -closing)];
  return {
    ...{ kind: 'line', id: name, item: '', name },
    text: { type: 'customer', group: 'North', select: 'North', ...text, name },
    figures: { opening: 0, opening_dr: 0, opening_cr: 0, closing, closing_dr, closing_cr, ...more },
  } satisfies ReportLine;
}

/**
 * Runs an address through parser, columns and model. A group comes out as its label and closing,
 * an account as its id, so one list shows membership, order and sums at once.
 */
function shown(kind: OutstandingKind, accounts: ReportLine[], raw: object = {}) {
  const search = parseOutstandingSearch(kind, { ...raw });
  const view = buildOutstandingLines(kind, accounts, search, outstandingColumns(kind, search));
  return view.rows.map(row => (isGroupRow(row) ? `${row.label}: ${row.figures.closing}` : row.id));
}

test('choices leave out accounts, and groups stand in their order with the general one last', () => {
  const accounts = [
    account('Anand', 5, { group: '* General', select: '' }),
    account('Bala', -30, { type: 'farmer' }),
    account('Chandra', 0),
    account('Devi', 20, { group: 'East 10', select: 'East 10' }),
    account('Eswar', 7, { group: 'East 9', select: 'East 9', mobile: '98480' }),
  ];
  // Chandra comes to nothing and is left out. East 9 stands before East 10 because numbers in
  // names are compared as numbers, and the general group goes last although its sign would sort
  // first.
  const all = ['East 9: 7', 'Eswar', 'East 10: 20', 'Devi', 'North: -30', 'Bala', '* General: 5', 'Anand'];
  expect(shown('customer', accounts)).toEqual(all);
  // Sorting by closing arranges accounts within their group. With one account left in each,
  // nothing moves, though Devi's 20 is the largest.
  expect(shown('customer', accounts, { sort: '-closing' })).toEqual(all);
  // Groups are chosen in capitals, so NORTH has to match North. With zero balances allowed Chandra
  // appears, and the sum stays -30.
  expect(shown('customer', accounts, { zero: true, groups: ['NORTH'] })).toEqual([
    'North: -30',
    'Bala',
    'Chandra',
  ]);
  expect(shown('customer', accounts, { balance: 'credit' })).toEqual(['North: -30', 'Bala']);
  // Part of a mobile number is enough to find Eswar.
  expect(shown('customer', accounts, { party: 'customer', q: '9848' })).toEqual(['East 9: 7', 'Eswar']);
});

test('creditors and debtors are parties; other lenders show as unsecured loans alone', () => {
  // Uncle is no party but a lender whose group is written with a leading blank and a small letter;
  // it must still count as Unsecured Loans.
  const accounts = [
    account('Uncle', -900, { type: 'liabilities', accountGroup: ' unsecured Loans' }),
    account('Ravi', -1000, { accountGroup: 'Unsecured Loans' }),
    account('Jaya', -999.99, { type: 'supplier', accountGroup: 'Sundry Creditors' }),
    account('Kisan', 500.01),
  ];
  // Creditors stand in one list by name, without groups.
  expect(shown('creditors', accounts)).toEqual(['Jaya', 'Kisan', 'Ravi']);
  expect(shown('creditors', accounts, { balance: 'unsecured' })).toEqual(['Ravi', 'Uncle']);
  // The bound looks at the size of a balance on either side and includes its own value: Ravi's
  // 1000 in credit passes, Jaya's 999.99 does not.
  expect(shown('creditors', accounts, { min: 1000 })).toEqual(['Ravi']);
  // Kisan misses the upper bound of 500 by 0.01, and the others are larger still.
  expect(shown('creditors', accounts, { max: 500 })).toEqual([]);
});

test('book debits begin with who has not moved all year, and can leave out whoever owes for longer', () => {
  // Silent has no date and carries 0 for it, which sorts before any real day. New comes next with
  // April, then Old with May.
  const accounts = [
    account('Old', 9, { date: '2025-05-01' }, { date: Date.parse('2025-05-01'), below: 4, above: 5 }),
    account('New', 4, { date: '2025-04-01' }, { date: Date.parse('2025-04-01'), below: 4, above: 0 }),
    account('Silent', 7, { date: '' }, { date: 0, below: 0, above: 7 }),
  ];
  expect(shown('book-debits', accounts)).toEqual(['Silent', 'New', 'Old']);
  // Below keeps whoever owes nothing beyond the limit. Old has 4 below but also 5 above and drops
  // out, as does Silent.
  expect(shown('book-debits', accounts, { aged: 'below' })).toEqual(['New']);
});

test('paper tells the choices, and the openings of each side of what is printed', () => {
  const accounts = [
    account('Anand', 50, { area: 'GUNTUR' }, { opening: 40, opening_dr: 40, debit: 10 }),
    account('Bala', -30, { area: 'TENALI' }, { opening: -30, opening_cr: 30 }),
    account('Devi', 20, { area: 'TENALI' }, { opening: 20, opening_dr: 20 }),
  ];
  // Prints one sheet through the same steps as the screen. The period is passed separately, since
  // the paper takes its dates from there and not from the search.
  const print = (kind: OutstandingKind, raw: object) => {
    const search = parseOutstandingSearch(kind, { end_date: '2025-05-31', ...raw });
    const table = outstandingColumns(kind, search);
    const view = buildOutstandingLines(kind, accounts, search, table);
    const [paper] = printedReports(
      {
        title: 'x',
        things: 'accounts',
        table,
        view,
        search,
        sortKeys: outstandingSortKeys,
        hasHeadings: true,
        emptyText: '',
      },
      printed => [outstandingPaper(kind, printed, { start: '2025-05-01', end: '2025-05-31' }, search, [])],
    );
    return paper;
  };
  // Two of three accounts are marked. Anand must vanish from the rows, and his opening of 40 from
  // the totals.
  const marked = print('representative', { sel: ['Bala', 'Devi'] });
  // The prefix belongs to the outer group alone; the area within keeps its plain label, and
  // accounts have none.
  expect(marked?.rows.map(row => marked.groupLabel?.(row) ?? '-')).toEqual([
    'Representative : North (2)',
    'TENALI (2)',
    '-',
    '-',
  ]);
  // The account type is printed even though it is the default.
  expect(marked?.choices).toEqual(['A/c type : Dealer']);
  // Openings are kept apart by side, 20 for Devi and 30 for Bala, so the opening in the first line
  // is empty.
  expect(marked?.totals).toMatchObject([
    { label: 'Totals · 2 accounts', values: { closing_dr: '20.00', closing_cr: '30.00', opening: '' } },
    { label: 'Opening Balance Dr', values: { opening: '20.00' } },
    { label: 'Opening Balance Cr', values: { opening: '30.00' } },
  ]);
  // The side shows in the title, which leaves the least balance as the one choice to print.
  const creditors = print('creditors', { balance: 'credit', min: 10 });
  expect(creditors).toMatchObject({ title: 'CREDITORS STATEMENT', choices: ['Balance >= 10.00'] });
  // With a single side chosen one amount column is enough, in place of one for debit and one for
  // credit.
  expect(creditors?.columns.filter(({ kind }) => kind === 'figure').map(({ title }) => title)).toEqual([
    'Amount',
  ]);
  expect(outstandingHideable).not.toContain('name');
});
