/*
 * Checks how a typed packing label is tidied, compared with other labels and read for a size, and
 * which sizes are accepted.
 */
import { expect, test } from 'vitest';
import { blankPacking, type PackingRow, renamePacking, resizePacking, sizeProblem } from './model';

const litre: PackingRow = { id: 'p1', label: '1LTR', quantity: 1000, unit: 'ml', items: 2 };

// '1LT' agrees with 1000 ml and keeps it; '500ML' contradicts 1 kg and replaces it; 'bag' states
// no size, so 5 kg stays.
test.each<[string, PackingRow, object]>([
  [' 500  ml ', blankPacking(), { label: '500 ML', quantity: 500, unit: 'ml' }],
  ['1LT', litre, { label: '1LT', quantity: 1000, unit: 'ml' }],
  ['500ML', { ...litre, quantity: 1, unit: 'kg' }, { label: '500ML', quantity: 500, unit: 'ml' }],
  ['bag', { ...litre, quantity: 5, unit: 'kg' }, { label: 'BAG', quantity: 5, unit: 'kg' }],
  ['25kg', litre, { error: '25KG is already listed.' }],
  ['2 5 kg', litre, { error: '2 5 KG is already listed as 25KG.' }],
  [' ', litre, { error: 'Enter the packing, as bills print it (for example 500ML).' }],
])('the label %j brings the size that it states, unless that agrees', (text, row, outcome) => {
  // The row itself is among the others and is skipped by its id, so it does not clash with its own
  // label.
  const others = [row, { ...litre, id: 'p2', label: '25KG' }];
  expect(renamePacking(row, text, others)).toMatchObject(outcome);
});

test('a size must be there and agree with the label', () => {
  expect(resizePacking(litre, '1,500')).toMatchObject({ quantity: 1500 });
  // Empty text reads as 0, which is refused.
  expect(resizePacking(litre, '')).toEqual({ error: 'Enter how much one pack holds, more than zero.' });
  expect(sizeProblem({ ...litre, unit: '' })).toBe('Choose the unit of the size.');
  expect(sizeProblem({ ...litre, quantity: 1.5 })).toBe('1LTR says 1 l; the size is 1.5 ml.');
});
