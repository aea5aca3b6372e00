import { type BillLine, lineUnits } from '@zarvo/bill-model/bill-line';
import { sampleLine } from '@zarvo/bill-model/sample-bill';
import type { ListedInventoryMovement } from '@zarvo/native-contract/books/goods-movements/inventory-movements';
import { expect, test } from 'vitest';
import { goodsEntry } from '../../testing/goods-entry';
import { findGoodsDoubts, findOtherBatchDoubts } from '../goods-doubts';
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

test('a link empties nothing that was typed, and shows where the goods lie', () => {
  const entry = goodsEntry({ document_reference: 'DC 1', reference: 'R 9' });
  const typed = { batch_number: 'B1', expiry: '31/05/2027', stock_location: 'proposed', quantity: 10 };
  const linked = linkGoods(sampleLine(typed, TAX), entry, TAX);
  expect(linked).toMatchObject({ batch_number: 'B1', expiry: '31/05/2027', stock_location: '' });
  expect(linked.goods_allocations).toMatchObject([{ reference: 'DC 1' }]);

  const stored = { ...entry, stock_locations: [{ location: 'store', quantity: 10 }] };
  const godownOf = (changes: Partial<BillLine>) =>
    linkGoods(sampleLine({ ...typed, ...changes }, TAX), stored, TAX).stock_location;
  expect(godownOf({})).toBe('store');
  expect(godownOf({ godown_chosen: true })).toBe('proposed');
  // A part of the line's units has no delivery note, and still goes to the godown where it was to go.
  expect(godownOf({ quantity: 12 })).toBe('proposed');
});

const NEEM = { product_id: 'neem', name: 'Neem Gold 500ml', quantity: 24 };
const CAME = { id: 'm1', pending_quantity: 24, document_reference: '55', item_name: 'Neem Gold 500ml' };
const linkTo = (quantity: number) => ({
  goods_allocations: [{ movement_id: 'm1', quantity, reference: '55', movement_date: '2026-05-02' }],
});

test.each<[string, Partial<BillLine>[], Partial<ListedInventoryMovement>[], string[]]>([
  ['none is linked', [{}, {}], [{}], ["24 Neem Gold 500ml came with D.C. 55 and aren't linked."]],
  [
    'one of several is',
    [linkTo(23)],
    [{}, { id: 'm2', document_reference: '', pending_quantity: 1 }],
    ["1 Neem Gold 500ml came on 02-05-2026 and isn't linked."],
  ],
  ['all units are linked', [linkTo(24)], [{}], []],
  ['another line has linked them', [linkTo(24), {}], [{}], []],
  ['the bill has none of them', [{ product_id: 'urea' }], [{}], []],
  [
    'they came as another batch',
    [{ ...linkTo(24), batch_number: 'B1' }],
    [{ stock_batch: 'x1', batch_number: 'X1' }],
    ["Line 1 (Neem Gold 500ml): the goods came as batch X1. This bill's batch B1 will count."],
  ],
])('goods that came before their bill are asked about where %s', (_, lines, entries, doubts) => {
  const billed = lines.map(line => sampleLine({ ...NEEM, ...line }, TAX));
  const waiting = new Map([['neem', entries.map(entry => goodsEntry({ ...CAME, ...entry }))]]);
  const found = [...findOtherBatchDoubts(billed, waiting), ...findGoodsDoubts(billed, waiting)];
  expect(found.map(({ text }) => text)).toEqual(doubts);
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
