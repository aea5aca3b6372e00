/*
 * Checks the trial balance from parsed search choices through to the printed paper. A small set of
 * accounts, whose closing balances cancel out, is parsed, given its columns and built into a view
 * by one helper, so the search, column and model code are exercised together. The last test
 * carries such a view on through the print model and its table, and compares the cells as text.
 */
import type { TrialBalanceEntry } from '@zarvo/native-contract/books/reports/financial/trial-balance';
import { runAtOnce } from '@zarvo/values/steps';
import { expect, test } from 'vitest';
import { printedReports } from '~/kit/report/list-prints';
import { reportTable } from '~/kit/report/print/report-table';
import { trialBalanceColumns, trialBalancePaper } from './columns';
import { buildTrialBalance, type TrialBalance, trialBalanceFigures } from './model';
import { parseTrialBalanceSearch, trialBalanceSortKeys } from './route';

/** An account whose amounts are debits above zero and credits below it. */
function account(name: string, type: string, closing: number, opening = 0): TrialBalanceEntry {
  // The period's movement is what lies between opening and closing, put on one side only. Ravi
  // goes from 100 to 400, which gives a period debit of 300 and a credit of 0.
  const moved = closing - opening;
  return {
    account_id: name.toLowerCase(),
    account_name: name,
    account_type: type,
    period_debit: Math.max(0, moved),
    period_credit: Math.max(0, -moved),
    opening_balance: Math.abs(opening),
    opening_balance_is_credit: opening < 0,
    closing_balance: Math.abs(closing),
    closing_balance_is_credit: closing < 0,
  };
}

/**
 * The closings add up to zero: 250 + 350 + 400 + 30 in debit against 900 + 70 + 60 in credit.
 * Tests take the first entry away to get a difference of 900, so Capital has to stay first and a
 * new account needs its counterpart.
 */
const entries = [
  account('Capital', 'Capital', -900, -900),
  account('Canara', 'Bank', 250),
  account('Cash', 'Bank', 350),
  account('Unused', 'Bank', 0),
  account('Ravi', 'Customer', 400, 100),
  account('Sita', 'Customer - Supplier', -70),
  account('Gopal', 'farmer', 30),
  account('Zinc', 'Supplier', -60),
];

const searchFor = (search: object) => parseTrialBalanceSearch({ ...search });
function build(search: object, from = entries) {
  const choices = searchFor(search);
  return buildTrialBalance(from, choices, trialBalanceColumns(choices));
}
/**
 * Writes a group row as its label and count in brackets and an account as its bare name, so that
 * one string shows both order and grouping.
 */
const shown = ({ rows }: Pick<TrialBalance, 'rows'>) =>
  rows.map(row => (row.kind === 'group' ? `[${row.label} ${row.count}]` : row.name)).join(' ');

// The option picks the source of the figures. With transactions only the period counts, so 500
// against 800 gives 300 credit and the 40 brought forward is left out; with opening the closing
// balance of 340 credit is shown.
test.each([
  ['transactions', 500, 800, { debit: 0, credit: 300 }],
  ['transactions', 200, 200, { debit: 0, credit: 0 }],
  ['opening', 500, 800, { debit: 0, credit: 340 }],
  ['detailed', 500, 800, { opening: -40, trnDebit: 500, trnCredit: 800, debit: 0, credit: 340 }],
] as const)('%s of %d debits and %d credits after 40 Cr', (option, debit, credit, figures) => {
  const entry = { ...account('A', 'Bank', -340, -40), period_debit: debit, period_credit: credit };
  expect(trialBalanceFigures(entry, option)).toEqual(figures);
});

// Unused, with no balance and no movement, is in none of these lists. In the summary, Capital and
// Sundry Creditors both have no debit, so the second sort key puts them in order of name. Sorting
// by account alone turns the accounts round inside their groups and leaves the groups where they
// were.
test.each([
  [
    {},
    '[Capital 1] Capital [Bank 2] Canara Cash [Sundry Debtors 1] Ravi [Sundry Creditors 2] Sita Zinc [Farmers Debtors 1] Gopal',
  ],
  [
    { summary: true, sort: '-debit,account' },
    '[Bank 2] [Sundry Debtors 1] [Farmers Debtors 1] [Capital 1] [Sundry Creditors 2]',
  ],
  [
    { sort: '-account' },
    '[Capital 1] Capital [Bank 2] Cash Canara [Sundry Debtors 1] Ravi [Sundry Creditors 2] Zinc Sita [Farmers Debtors 1] Gopal',
  ],
  [{ group: '' }, 'Capital Canara Cash [Sundry Debtors 1] [Sundry Creditors 2] [Farmers Debtors 1]'],
  [{ group: '', option: 'detailed', q: 'supplier' }, 'Sita Zinc'],
])('with %j it lists %s', (search, rows) => {
  expect(shown(build(search))).toBe(rows);
});

test('books are judged over every account, whatever Find shows', () => {
  const { difference, totals } = build({ q: 'bank' });
  // Only Canara and Cash are found, 250 + 350 in debit with no credit beside them, yet the
  // difference stays 0 because it is taken before Find.
  expect([difference, totals.debit, totals.credit]).toEqual([0, 600, 0]);
  expect(build({ q: 'bank' }, entries.slice(1)).difference).toBe(900);
});

test('marked accounts print under their groups with totals of their own', () => {
  const print = (search: object, from = entries) => {
    const parsed = searchFor({ start_date: '2025-04-01', end_date: '2025-06-30', ...search });
    const view = build(parsed, from);
    const [model] = printedReports(
      {
        title: 'Trial Balance',
        things: 'accounts',
        table: trialBalanceColumns(parsed),
        view,
        search: parsed,
        sortKeys: trialBalanceSortKeys,
        hasHeadings: true,
        emptyText: '',
      },
      printed => [trialBalancePaper(printed, view, parsed)],
    );
    if (!model) throw new Error('Nothing was printed.');
    const { rows, totals } = runAtOnce(reportTable(model, 'print'));
    // Keeps only the strings of a row, also those in nested lists. Blank cells stay as empty
    // strings, which is why two bars in a row mark an empty amount.
    const line = (row: object) =>
      Object.values(row)
        .flat()
        .filter(value => typeof value === 'string')
        .join('|');
    return { model, rows: rows.map(line), totals: totals.map(line) };
  };
  // Marks are account ids, which the account helper makes by lowering the name.
  const marked = print({ sel: ['cash', 'zinc'], sort: '-debit' });
  expect(marked.model.lines).toEqual([
    { label: 'Date Range : 01-04-2025  To : 30-06-2025', value: 'Marked accounts only' },
  ]);
  expect(marked.model.choices).toContain('Order : Debit (largest / Z first)');
  expect(marked.rows).toEqual([
    'group|Bank (1)|Bank|350.00|',
    'line|Cash|350.00|',
    'group|Sundry Creditors (1)|Sundry Creditors||60.00',
    'line|Zinc||60.00',
  ]);
  // The marked lines total 350 against 60, but no difference line follows, since the books as a
  // whole agree.
  expect(marked.totals).toEqual(['Totals · 2 accounts||350.00|60.00']);
  // Seven entries are left and Unused is not printed, hence six accounts; 1,030 less 130 gives the
  // 900 Dr.
  expect(print({}, entries.slice(1)).totals).toEqual([
    'Totals · 6 accounts||1,030.00|130.00',
    'Trial Balance Difference : 900.00 Dr|||',
  ]);
});
