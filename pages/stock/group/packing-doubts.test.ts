/*
 * Checks when typing over a saved packing raises a doubt, and how the question about it is worded
 * for stock, bills or neither.
 */
import { expect, test } from 'vitest';
import { stockItem } from '../testing/stock-item';
import { packingDoubt, repackedRows } from './packing-doubts';
import { blankPackingRow, groupPackingRows } from './packing-rows';

test('only a saved packing that is typed over counts as changed', () => {
  // The second item was saved without a packing, so filling one in isn't a change; nor is
  // respelling "1LTR" as "1 ltr".
  const rows = groupPackingRows(
    [stockItem({ id: 'a', packing_label: '1LTR' }), stockItem({ id: 'b', packing_label: '' })],
    [],
  );
  const typed = rows.map(row => ({ ...row, packing_label: '5LTR' }));
  expect(repackedRows([...typed, { ...blankPackingRow(), packing_label: '5LTR' }])).toMatchObject([
    { key: 'a' },
  ]);
  expect(repackedRows(rows.map(row => ({ ...row, packing_label: '1 ltr' })))).toMatchObject([]);
});

test.each([
  [200, 12, '200 on hand and 12 bills are of 45KG. F9 adds another packing. Save again to change them all.'],
  [0, 1, '1 bill is of 45KG. F9 adds another packing. Save again to change it.'],
  [0, 0, ''],
])('%i on hand and %i bills: %s', (onHand, bills, doubt) => {
  expect(packingDoubt('45KG', onHand, bills)).toBe(doubt);
});
