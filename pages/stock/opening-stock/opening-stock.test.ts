/*
 * Checks the opening lot rules on plain rows: the least quantity a used batch may open with, the
 * date problems, and the rows made from batches where there are no lots. The quantity cases vary
 * one used lot, of which 6 have gone out.
 */
import { expect, test } from 'vitest';
import { blankLot, type LotRow, lotProblems, lotRows, quantityProblem } from './model';

const used: LotRow = {
  key: 'l1',
  id: 'l1',
  stock_batch: 'b1',
  batch: 'B7',
  manufactured: '',
  expiry: '',
  quantity: 10,
  lines: 3,
  out: 6,
  on_hand: 4,
};

test('a used batch keeps open what went out of it, counted over all its lots', () => {
  const refusal = '6 have gone out of batch B7 on bills; its opening cannot be less.';
  // The least opening is the smaller of 6 gone out and 10 loaded, so 5 is refused and 6 passes.
  expect(quantityProblem([used], [used], { ...used, quantity: 5 })).toBe(refusal);
  expect(quantityProblem([used], [used], { ...used, quantity: 6 })).toBe('');
  const second = { ...used, key: 'l2', quantity: 1 };
  const rows = [{ ...used, quantity: 4 }, second];
  // With a second lot of the same batch the single-cell check stays silent. lotProblems then adds
  // up 4 and 1, finds 5 below 6, and reports the batch once.
  expect(quantityProblem([used, second], [used, second], { ...used, quantity: 4 })).toBe('');
  expect(lotProblems(rows, [used, second])).toEqual([
    'Batch B7: 6 have gone out of it on bills, so it cannot open with less.',
  ]);
});

test('a batch that was oversold before can be saved as it is, and raised, but not lowered', () => {
  const oversold = { ...used, quantity: 4 };
  // Loaded with 4 against 6 gone out, the least is 4, so just 3 is a problem.
  const opensWith = (quantity: number) => lotProblems([{ ...used, quantity }], [oversold]).length;
  expect([opensWith(4), opensWith(5), opensWith(3)]).toEqual([0, 0, 1]);
});

test('dates are checked for every lot, by its number or its place', () => {
  const late = { ...blankLot(), batch: 'B8', manufactured: '2025-06-01', expiry: '2025-05-01' };
  const unnumbered = { ...blankLot(), expiry: '2026-05-01' };
  // A lot without a number is named by its place, index 1 plus 1.
  expect(lotProblems([late, unnumbered], [])).toEqual([
    'Batch B8: the expiry date is before the manufacturing date.',
    'Batch 2: stock without a batch has no dates: enter the batch number or clear the dates.',
  ]);
});

test('without opening lots the batches say what the item opened with', () => {
  const dates = { manufacturing_date: '', expiry_date: '2027-01-31', closing_stock: 0 };
  const rows = lotRows(
    [],
    [
      { ...dates, id: 'b1', number: 'B1', opening_stock: 5 },
      { ...dates, id: 'b2', number: 'B2', opening_stock: 0 },
    ],
  );
  expect(rows).toMatchObject([{ stock_batch: 'b1', batch: 'B1', expiry: '2027-01-31', quantity: 5 }]);
  // The row is keyed by its batch; an id would stand for a stored lot.
  expect(rows[0]).not.toHaveProperty('id');
});
