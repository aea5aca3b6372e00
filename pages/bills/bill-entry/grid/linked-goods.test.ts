import { lineUnits } from '@zarvo/bill-model/bill-line';
import { sampleLine } from '@zarvo/bill-model/sample-bill';
import { expect, test } from 'vitest';
import { goodsEntry } from '../../testing/goods-entry';
import { linkedUnits, linkGoods, offeredGoods } from './linked-goods';

const TAX = { hasGstin: true, isIgst: false };

test('a line takes what it lacks, or grows by all that came, and keeps to one batch', () => {
  const first = goodsEntry({ id: 'm1', pending_quantity: 50, stock_batch: 'b1', batch_number: 'B1' });
  const entries = [
    first,
    goodsEntry({ id: 'm2', pending_quantity: 5, stock_batch: 'b1' }),
    goodsEntry({ id: 'm3', stock_batch: 'b2' }),
    goodsEntry({ id: 'gone', pending_quantity: 0 }),
    goodsEntry({ id: 'other', party_account: 'somebody' }),
    goodsEntry({ id: 'out', movement_type: 'delivery' }),
  ];
  const offered = (line: Parameters<typeof offeredGoods>[0]) =>
    offeredGoods(line, entries, 'receipt', 'party').map(({ id }) => id);
  const empty = sampleLine({ quantity: 0 }, TAX);
  expect(offered(empty)).toEqual(['m1', 'm2', 'm3']);

  const linked = linkGoods(empty, first, TAX);
  expect(linked).toMatchObject({ quantity: 50, batch_id: 'b1', batch_number: 'B1' });
  expect(offered(linked)).toEqual(['m2']);
  expect(linkedUnits(linkGoods(sampleLine({ quantity: 8 }, TAX), first, TAX))).toBe(8);
});

test('a line counted in cases holds all the units linked to it', () => {
  const cases = sampleLine(
    { conversion_basis: 'cases', case_quantity: 1, pieces_per_case: 12, quantity: 12 },
    TAX,
  );
  const full = linkGoods(cases, goodsEntry({ id: 'm1', pending_quantity: 12 }), TAX);
  expect(full).toMatchObject({ case_quantity: 1, quantity: 12 });
  const grown = linkGoods(full, goodsEntry({ id: 'm2', pending_quantity: 3 }), TAX);
  expect([lineUnits(grown), linkedUnits(grown)]).toEqual([15, 15]);
});
