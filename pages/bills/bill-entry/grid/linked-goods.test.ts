import { type BillLine, lineUnits, linkedUnits } from '@zarvo/bill-model/bill-line';
import { sampleLine } from '@zarvo/bill-model/sample-bill';
import type { ListedInventoryMovement } from '@zarvo/native-contract/books/goods-movements/inventory-movements';
import { expect, test } from 'vitest';
import { goodsEntry } from '../../testing/goods-entry';
import {
  findGoodsDoubts,
  findOpenGoods,
  findOtherBatchDoubts,
  findOtherSupplierDoubts,
} from '../goods-doubts';
import { fittingFirst, linkGoods, offeredGoods } from './linked-goods';

const TAX = { hasGstin: true, isIgst: false };

/** A bill of one line after these goods were linked to it, one after the other. */
function linked(line: Partial<BillLine>, ...entries: ListedInventoryMovement[]): BillLine[] {
  return entries.reduce<BillLine[]>(
    (lines, entry, index) => linkGoods(lines, '1', { entry, others: entries }, `new ${index}`, TAX),
    [sampleLine(line, TAX)],
  );
}

test('a line takes what it lacks, or grows by all that came, and is offered the rest', () => {
  const first = goodsEntry({ id: 'm1', pending_quantity: 50, stock_batch: 'b1', batch_number: 'B1' });
  const entries = [
    first,
    goodsEntry({ id: 'm2', pending_quantity: 5 }),
    goodsEntry({ id: 'gone', pending_quantity: 0 }),
    goodsEntry({ id: 'other', party_account: 'somebody' }),
    goodsEntry({ id: 'out', movement_type: 'delivery' }),
  ];
  const offered = (lines: BillLine[]) =>
    offeredGoods(lines, entries, 'receipt', 'party').map(({ id, pending_quantity: left }) => [id, left]);
  expect(offered([])).toEqual([
    ['m1', 50],
    ['m2', 5],
  ]);

  const whole = linked({ quantity: 0 }, first);
  expect(whole).toMatchObject([{ quantity: 50, batch_id: 'b1', batch_number: 'B1' }]);
  expect(offered(whole)).toEqual([['m2', 5]]);
  const part = linked({ quantity: 8 }, first);
  expect(offered(part)).toEqual([
    ['m1', 42],
    ['m2', 5],
  ]);
  const [rest = first] = offeredGoods(part, entries, 'receipt', 'party');
  const raised = linkGoods(part, '1', { entry: rest, others: entries }, '2', TAX);
  expect(raised).toMatchObject([{ quantity: 50, goods_allocations: [{ movement_id: 'm1', quantity: 50 }] }]);
});

test('goods of another batch get a line of their own, with their units', () => {
  const b1 = goodsEntry({ id: 'm1', pending_quantity: 10, stock_batch: 'b1', batch_number: 'B1' });
  const b2 = goodsEntry({ id: 'm2', pending_quantity: 5, stock_batch: 'b2', batch_number: 'B2' });
  const unnamed = goodsEntry({ id: 'm3', pending_quantity: 3 });
  const quantitiesOf = (lines: BillLine[]) =>
    lines.map(line => [line.batch_number, lineUnits(line), linkedUnits(line)]);
  expect(quantitiesOf(linked({ quantity: 15 }, b1, b2))).toEqual([
    ['B1', 10, 10],
    ['B2', 5, 5],
  ]);
  expect(quantitiesOf(linked({ quantity: 10 }, b1, b2))).toEqual([
    ['B1', 10, 10],
    ['B2', 5, 5],
  ]);
  expect(quantitiesOf(linked({ quantity: 18 }, b1, unnamed, b2))).toEqual([
    ['B1', 13, 13],
    ['B2', 5, 5],
  ]);
});

test('the goods that fit a line are offered first, and take the place of others on a full line', () => {
  const entries = [
    goodsEntry({ id: 'nobody' }),
    goodsEntry({ id: 'supplier', party_account: 'party', stock_batch: 'b1', batch_number: 'B1' }),
    goodsEntry({ id: 'note', document_reference: 'D.C. No. 72' }),
    goodsEntry({ id: 'number', stock_batch: 'old', batch_number: 'B2' }),
    goodsEntry({ id: 'batch', stock_batch: 'b2', batch_number: 'B2' }),
    goodsEntry({ id: 'both', stock_batch: 'b2', batch_number: 'B2', document_reference: '72' }),
  ];
  const typed = { quantity: 10, batch_id: 'b2', batch_number: 'B2', delivery_reference: '72' };
  const order = (line: Partial<BillLine>) => fittingFirst(sampleLine(line, TAX), entries).map(({ id }) => id);
  expect(order(typed)).toEqual(['both', 'batch', 'number', 'note', 'supplier', 'nobody']);
  expect(order({})).toEqual(['supplier', 'nobody', 'note', 'number', 'batch', 'both']);

  const [, ofB1 = goodsEntry(), , , ofB2 = goodsEntry()] = entries;
  expect(linked(typed, ofB1, ofB2)).toMatchObject([
    { quantity: 10, goods_allocations: [{ movement_id: 'batch', quantity: 10 }] },
  ]);
});

test('a link empties nothing that was typed, and shows where the goods lie', () => {
  const entry = goodsEntry({ document_reference: 'DC 1', reference: 'R 9' });
  const typed = { batch_number: 'B1', expiry: '31/05/2027', stock_location: 'proposed', quantity: 10 };
  expect(linked(typed, entry)).toMatchObject([
    {
      batch_number: 'B1',
      expiry: '31/05/2027',
      stock_location: '',
      goods_allocations: [{ reference: 'DC 1' }],
    },
  ]);

  const stored = { ...entry, stock_locations: [{ location: 'store', quantity: 10 }] };
  const godownOf = (changes: Partial<BillLine>) =>
    linked({ ...typed, ...changes }, stored)[0]?.stock_location;
  expect(godownOf({})).toBe('store');
  expect(godownOf({ godown_chosen: true })).toBe('proposed');
  // A part of the line's units has no delivery note, and still goes to the godown where it was to go.
  expect(godownOf({ quantity: 12 })).toBe('proposed');
});

const NEEM = { product_id: 'neem', name: 'Neem Gold 500ml', quantity: 24 };
const CAME = { id: 'm1', pending_quantity: 24, document_reference: '55', item_name: 'Neem Gold 500ml' };
const linkTo = (quantity: number, movement_id = 'm1') => ({
  goods_allocations: [{ movement_id, quantity, reference: '55', movement_date: '2026-05-02' }],
});
const OF_X1 = { stock_batch: 'x1', batch_number: 'X1' };
const OF_B1 = { id: 'm2', stock_batch: 'b1', batch_number: 'B1' };
const B1_TOO =
  'Line 1 (Neem Gold 500ml): the goods came as batch X1, and B1 came, too. Link that one here, or save again to count these as B1.';

const waitingOf = (...entries: Partial<ListedInventoryMovement>[]) =>
  new Map([['neem', entries.map(entry => goodsEntry({ ...CAME, ...entry }))]]);

test.each<[string, Partial<BillLine>[], Partial<ListedInventoryMovement>[], string[]]>([
  [
    'none is linked',
    [{}, {}],
    [{}],
    [
      "24 Neem Gold 500ml came with D.C. 55 and aren't linked. Link them, or they count twice. Save again if this bill brings others.",
    ],
  ],
  [
    'one is left',
    [linkTo(23)],
    [{}],
    [
      "1 Neem Gold 500ml came with D.C. 55 and isn't linked. Link it, or it counts twice. Save again if this bill brings another.",
    ],
  ],
  [
    'some are',
    [linkTo(23)],
    [{}, { id: 'm2', document_reference: '', pending_quantity: 1, stock_batch: 'b2' }],
    [expect.stringMatching(/^2 Neem Gold 500ml came with D\.C\. 55 and on 02-05-2026 and aren't linked\./)],
  ],
  ['all units are linked', [linkTo(24)], [{}, { id: 'm2' }], []],
  ['another line has linked them', [linkTo(24), {}], [{}], []],
  ['the bill has none of them', [{ product_id: 'urea' }], [{}], []],
  [
    'they came as another batch',
    [{ ...linkTo(24), batch_number: 'B1' }],
    [OF_X1],
    [
      "Line 1 (Neem Gold 500ml): the goods came as batch X1. Save again to count them as this bill's batch B1.",
    ],
  ],
  ["the bill's own batch waits", [{ ...linkTo(24), batch_number: 'B1' }], [OF_X1, OF_B1], [B1_TOO]],
  [
    'another line has taken that batch',
    [
      { ...linkTo(24), batch_number: 'B1' },
      { ...linkTo(24, 'm2'), batch_number: 'X1' },
    ],
    [OF_X1, OF_B1],
    [B1_TOO, expect.stringContaining('came as batch B1, and X1 came, too.')],
  ],
  [
    'another supplier brought them',
    [linkTo(24)],
    [{ id: 'm2', pending_quantity: 5 }],
    [
      "Line 1 (Neem Gold 500ml): the goods of D.C. 55 aren't from Vindhya. Unlink them, or save again to bill them here.",
    ],
  ],
])('goods that came before their bill are asked about where %s', (_, lines, entries, doubts) => {
  const billed = lines.map((line, index) => sampleLine({ ...NEEM, id: `${index}`, ...line }, TAX));
  const waiting = waitingOf(...entries);
  const found = findGoodsDoubts(billed, findOpenGoods(billed, waiting), 'PIN', '2026-05-04');
  const ofLinked = [
    ...findOtherBatchDoubts(billed, waiting),
    ...findOtherSupplierDoubts(billed, waiting, 'Vindhya'),
  ];
  expect([...ofLinked, ...found].map(({ text }) => text)).toEqual(doubts);
});

test.each([
  ['as it was saved', { ...linkTo(6) }, false],
  ['with more units', { ...linkTo(6), quantity: 25 }, true],
  ['with fewer links', {}, true],
  ['on a new line', { ...linkTo(6), invoice_item_id: '' }, true],
])('a saved purchase that brings 18 unlinked units is asked %s', (_, changes, isAsked) => {
  const saved = sampleLine({ ...NEEM, ...linkTo(6), invoice_item_id: 'saved' }, TAX);
  const now = sampleLine({ ...NEEM, invoice_item_id: 'saved', ...changes }, TAX);
  expect(findOpenGoods([now], waitingOf({}), [saved]).size > 0).toBe(isAsked);
});

test.each([
  ['that nobody named', '2026-06-01', { document_reference: '' }, true],
  ['that nobody named, and much later', '2026-06-02', { document_reference: '' }, false],
  ['that nobody named, and much earlier', '2026-04-01', { document_reference: '' }, false],
  ['of a delivery note', '2027-03-31', {}, true],
  ['of a party', '2027-03-31', { document_reference: '', party_account: 'vindhya' }, true],
])('a purchase asks about goods %s: %s', (_, received, entry, isAsked) => {
  const line = sampleLine(NEEM, TAX);
  const open = findOpenGoods([line], waitingOf(entry));
  expect([open.size, findGoodsDoubts([line], open, 'PIN', received).length]).toEqual([1, Number(isAsked)]);
});

test('a return names the entry that has its goods already', () => {
  const line = sampleLine(NEEM, TAX);
  const [doubt] = findGoodsDoubts([line], findOpenGoods([line], waitingOf({})), 'SR', '2026-05-04');
  expect(doubt?.text).toBe(
    '24 Neem Gold 500ml came with D.C. 55, as Goods In / Out says. Delete them there or here, or they count twice.',
  );
});

test('a line counted in cases holds all the units linked to it', () => {
  const cases = { conversion_basis: 'cases', case_quantity: 1, pieces_per_case: 12, quantity: 12 } as const;
  const whole = goodsEntry({ id: 'm1', pending_quantity: 12 });
  expect(linked(cases, whole)).toMatchObject([{ case_quantity: 1, quantity: 12 }]);
  const [grown] = linked(cases, whole, goodsEntry({ id: 'm2', pending_quantity: 3 }));
  expect(grown && [lineUnits(grown), linkedUnits(grown)]).toEqual([15, 15]);
});
