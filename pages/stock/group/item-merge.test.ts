import { expect, test } from 'vitest';
import { stockItem } from '../testing/stock-item';
import { describeMergeMoves, mergeCandidates } from './item-merge';

test('an item merges into items of the same packing and factor', () => {
  const item = stockItem();
  const others = [
    stockItem({ id: 'z', name: 'Zinc 1 ltr', packing_label: '1 ltr' }),
    stockItem({ id: 'b', name: 'Boron 1ltr' }),
    stockItem({ id: 'no factor', quantity_conversion_factor: 0 }),
    stockItem({ id: 'other label', packing_label: '1L' }),
    stockItem({ id: 'charge', entry_type: 'ADD' }),
  ];
  expect(mergeCandidates(item, [item, ...others]).map(({ id }) => id)).toEqual(['b', 'z']);
});

test('what moves is counted in words', () => {
  const nothing = {
    from_name: 'A',
    into_name: 'B',
    into: 'b',
    stock_on_hand: 0,
    invoice_lines: 0,
    batches_moved: 0,
    batches_joined: 0,
    opening_lots: 0,
    goods_movements: 0,
    adjustments: 0,
    godown_entries: 0,
    transfers: 0,
    drafts: 0,
  };
  expect(describeMergeMoves(nothing)).toBe('it has no transactions');
  expect(
    describeMergeMoves({ ...nothing, invoice_lines: 1200, batches_moved: 1, batches_joined: 2, drafts: 1 }),
  ).toBe(
    "1,200 bill lines, 3 batches (2 joining the kept item's batch of the same number and dates), 1 unfinished entry",
  );
});
