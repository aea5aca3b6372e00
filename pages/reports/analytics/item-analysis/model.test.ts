/*
 * Checks the order of register pages and the average price, the latter through the same line,
 * column and view builders that the screen uses.
 */
import { expect, test } from 'vitest';
import { itemAnalysisColumns } from './columns';
import { buildItemAnalysisLines, itemAnalysisLine, pageOrderKey } from './model';

/**
 * `quantity` counts the priced units and `unpriced` comes on top: Zinc with 30 and 7 is a row of
 * 37 units. Only a line without priced units counts as an unpriced line.
 */
const line = (product: string, quantity: number, analysis_amount: number, register_page = '', unpriced = 0) =>
  itemAnalysisLine({
    ...{ product_id: product, product, sku: '', hsn: ' 3808a ', register_page },
    ...{ quantity: quantity + unpriced, analysis_amount, unpriced_lines: quantity ? 0 : 1 },
    unpriced_quantity: unpriced,
  });

test('pages of the register stand by their number, and by what follows it', () => {
  const pages = ['13', '12-3', '12', '2-10', '12/11', '', ' 2'];
  expect(pages.sort((a, b) => pageOrderKey(a) - pageOrderKey(b))).toEqual([
    ...['', ' 2', '2-10', '12', '12-3', '12/11', '13'],
  ]);
});

test('the average price is that of all units with a price, and nothing without any', () => {
  const lines = [line('Urea', 10, 100, '2'), line('Zinc', 30, 60, '1-4', 7), line('Free', 0, 0)];
  const table = itemAnalysisColumns('sales');
  const view = buildItemAnalysisLines(lines, { q: '', sort: 'page' }, table);
  expect(view.lines.map(({ name, figures }) => [name, figures.rate])).toEqual([
    ['Free', 0],
    ['Zinc', 2],
    ['Urea', 10],
  ]);
  // Amounts of 160 over 40 priced units make 4; the 7 unpriced units of Zinc stay out. The `in`
  // check narrows the type, as not every column has `ofSums`.
  const { rate } = table;
  expect('ofSums' in rate && rate.ofSums?.(view.totals)).toBe(4);
  expect([view.unpriced, buildItemAnalysisLines(lines, { q: 'urea', sort: '' }, table).unpriced]).toEqual([
    1, 0,
  ]);
});
