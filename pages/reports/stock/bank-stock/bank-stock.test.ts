/*
 * Checks the values, prices and marking rules of the statement on plain functions, without a
 * screen. The lines built by value from one small set of rows serve the tests of marks too; the
 * functions return new arrays and leave those lines as they are.
 */
import { expect, test } from 'vitest';
import { bankStockColumns } from './columns';
import { buildBankStock, markedAmount, markToTarget, toggleMarkToTarget } from './model';
import { parseBankStockSearch } from './route';

const row = (item_id: string, closing_stock: number, rate: number, group = '') => ({
  item_id,
  item_name: item_id,
  closing_stock,
  rate,
  group,
});
/**
 * Out of order by value, so that sorting has work to do. 'gone' has no stock and drops out of both
 * reports; 'short' stays by value alone.
 */
const ROWS = [
  row('c', 3, 100, 'Seeds'),
  row('a', 6, 100),
  row('short', -5, 10),
  row('gone', 0, 9),
  row('b', 5, 100),
];
const { lines } = buildBankStock(ROWS, parseBankStockSearch({}), bankStockColumns('new'));

test('a bank sees the largest values first, or each category with its prices raised', () => {
  expect(lines.map(line => [line.id, line.figures.amount])).toEqual([
    ['a', 600],
    ['b', 500],
    ['c', 300],
    ['short', -50],
  ]);
  // Target and city belong to 'new' and are emptied for 'old'. The price of 100 becomes 110, so
  // 'a' is worth 6 × 110 = 660.
  const search = parseBankStockSearch({ report: 'old', rate: 'increase', pct: '10', target: '9', city: 'X' });
  expect(search).toMatchObject({ target: '', city: '' });
  expect(parseBankStockSearch({ report: 'old', rate: 'decrease', pct: '150' }).pct).toBe('99.99');
  const { rows } = buildBankStock(ROWS, search, bankStockColumns('old'));
  expect(rows.map(({ id, figures }) => [id, figures.amount])).toEqual([
    ['group:', 1_210],
    ['a', 660],
    ['b', 550],
    ['group:Seeds', 330],
    ['c', 330],
  ]);
});

// 147 raised by 7.5% is 158.025, printed as 158.03, and 326 × 158.03 = 51,517.78. The unrounded
// price would give 51,516.15.
test('each amount is the printed quantity at the printed price', () => {
  const search = parseBankStockSearch({ report: 'old', rate: 'increase', pct: '7.5' });
  const { lines, totals } = buildBankStock(
    [row('urea', 326, 147), row('dap', 0.5, 13.01)],
    search,
    bankStockColumns('old'),
  );
  expect(lines.map(({ figures }) => [figures.price, figures.amount])).toEqual([
    [13.99, 7],
    [158.03, 51_517.78],
  ]);
  expect(totals.amount).toBe(51_524.78);
});

// For 1,000 the marks end at 'b', since 600 + 500 passes it, though 'c' would still fit.
test('marks go from the top up to the amount, and end at the first item that would pass it', () => {
  expect(markToTarget(lines, [], 1_000)).toEqual(['a']);
  expect(markToTarget(lines, [], 1_100)).toEqual(['a', 'b']);
  expect(markToTarget(lines, ['b'], 1_000)).toEqual([]);
  expect(markToTarget(lines, [], 0)).toHaveLength(4);
});

// 'a' is marked beforehand, worth 600. Reaching the target exactly is allowed, and unmarking isn't
// refused even where the target is far below the sum.
test.each([
  ['c', 900, '', 900],
  ['c', 899.99, 'over', 600],
  ['short', 900, 'empty', 600],
  ['short', 0, '', 550],
  ['a', 1, '', 0],
])('marking %s up to %s is refused as "%s" and leaves %s', (id, target, refused, amount) => {
  const line = lines.find(other => other.id === id);
  if (!line) throw new Error(`There is no line ${id}.`);
  const result = toggleMarkToTarget(lines, ['a'], line, target);
  expect([result.refused, markedAmount(lines, result.selected)]).toEqual([refused, amount]);
});
