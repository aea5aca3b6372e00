/*
 * Runs raw rows through the search parser and the model, then checks the order, the filter and the
 * ids of the lines that come out. The searches go in as raw values, so parser and model are tested
 * as one path. The second test checks the words that paper prints for the chosen dates and bounds.
 */
import { expect, test } from 'vitest';
import { batchWiseColumns, batchWisePaper, closingRange } from './columns';
import { buildBatchWiseStock } from './model';
import { parseBatchWiseStockSearch } from './route';

const batch = (name: string, number: string, expiry: string, quantity: number) => ({
  item_id: name,
  item_name: name,
  batch_number: number,
  manufactured: '',
  expiry,
  quantity,
});
/**
 * Two lines share item and number but differ in expiry, one has no batch, and one stands at
 * exactly zero.
 */
const rows = [
  batch('Neem', 'B2', '2027-01-05', 4),
  batch('Neem', '', '', 9),
  batch('Neem', 'B2', '2026-11-20', -2),
  batch('Urea', 'A1', '2026-12-01', 0),
];

// The line without an expiry comes last in both directions of the sort. A least of 5 with a most
// of 4 matches nothing.
test.each([
  [{}, 'B2 4, B2 -2, No batch 9, A1 0'],
  [{ sort: 'exp' }, 'B2 -2, A1 0, B2 4, No batch 9'],
  [{ sort: '-exp' }, 'B2 4, A1 0, B2 -2, No batch 9'],
  [{ min: 0, max: '4' }, 'B2 4, A1 0'],
  [{ min: 5, max: 4 }, ''],
  [{ min: '5 kg', q: 'no batch' }, 'No batch 9'],
])('with %j it lists %s', (search, lines) => {
  const view = buildBatchWiseStock(rows, parseBatchWiseStockSearch({ ...search }), batchWiseColumns);
  const texts = view.lines.map(({ text, figures }) => `${text.batch || 'No batch'} ${figures.quantity}`);
  expect(texts.join(', ')).toBe(lines);
  // Both B2 lines of Neem need an id of their own, which they get because the expiry is part of
  // it.
  expect(new Set(view.lines.map(({ id }) => id)).size).toBe(view.lines.length);
});

test('paper tells the days and the amounts that were asked for', () => {
  const search = parseBatchWiseStockSearch({ exp_from: '2026-12-01', min: -2.5, negative: 'show' });
  const paper = batchWisePaper({ marked: '', find: '' }, search, '* All');
  expect(paper.lines?.[1]).toEqual({ label: 'Expiry From : 01-12-2026  To : —' });
  expect(paper.choices).toEqual(['Batches below zero included', 'Closing >= −2.5', '']);
  expect([closingRange({ min: 1, max: 2 }), closingRange({ min: undefined, max: undefined })]).toEqual([
    'Closing 1 to 2',
    '',
  ]);
});
