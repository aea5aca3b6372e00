/*
 * Checks the rules for signs, conversion, remainders and lots with small literal records. Each
 * test calls pure functions and compares what they return, so no screen or setup is needed.
 */
import { expect, test } from 'vitest';
import { remainingQuantity, signedQuantity, updateLot, withConversionBasis } from './stock-operations';

test('the operation alone gives a quantity its sign', () => {
  expect(signedQuantity(-5, 'receipt')).toBe(5);
  expect(signedQuantity(5, 'delivery')).toBe(-5);
  expect(signedQuantity(0, 'remove')).toBe(0);
});

test('cases count once there are cases and packs in them', () => {
  // −3 cases still count as cases, because the rule rules out zero alone; the pack size of 0 is
  // what keeps the second call on units.
  const record = { case_quantity: -3, pieces_per_case: 0 };
  expect(withConversionBasis(record, { pieces_per_case: 10 })).toEqual({
    pieces_per_case: 10,
    conversion_basis: 'cases',
  });
  expect(withConversionBasis(record, { case_quantity: 4 }).conversion_basis).toBe('units');
});

test('what allocations leave has no tail of binary fractions, and may be too little', () => {
  const rows = [
    { id: 'a', quantity: 4 },
    { id: 'b', quantity: 6.0000000001 },
  ];
  expect(remainingQuantity(-10, rows)).toBe(0);
  // Leaving out `b` gives 10 − 4 = 6. With both rows, 10 − 10.0000000001 lies within the tolerance
  // and becomes 0.
  expect(remainingQuantity(10, rows, 'b')).toBe(6);
  expect(remainingQuantity(8, rows)).toBeCloseTo(-2);
});

test('a date typed on one row of a batch shows on all its rows, and nothing else does', () => {
  const lot = (stock_batch: string) => ({ stock_batch, manufactured: '', expiry: '2027-01-01', quantity: 1 });
  const rows = [lot('b1'), lot('b1'), lot('b2'), lot('')];
  const changed = updateLot(rows, 0, { manufactured: '2026-01-01', quantity: 9 });
  expect(changed).toEqual([
    { ...lot('b1'), manufactured: '2026-01-01', quantity: 9 },
    { ...lot('b1'), manufactured: '2026-01-01' },
    ...rows.slice(2),
  ]);
  // An empty string is a change too, so clearing a date clears it across the batch.
  expect(updateLot(rows, 1, { expiry: '' })[0]?.expiry).toBe('');
  expect(updateLot([lot(''), lot('')], 0, { expiry: '' })[1]?.expiry).toBe('2027-01-01');
});
