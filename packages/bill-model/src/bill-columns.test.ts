import type { BillType } from '@zarvo/native-contract/books/document-fields';
import { expect, test } from 'vitest';
import { billColumns, lineCellOrder, OPTIONAL_BILL_COLUMNS } from './bill-columns';
import { type BillLine, blankBillLine } from './bill-line';
import { SAMPLE_BATCH } from './sample-bill';
import { strayLines, strayLineWarnings, straySummary } from './stray-lines';

const all = new Set(OPTIONAL_BILL_COLUMNS.map(({ key }) => key));
const tax = { hasGstin: true, isIgst: false };
const item: BillLine = { ...blankBillLine('1'), product_id: 'item', pieces_per_case: 12, unit_price: 10 };
const batches = [SAMPLE_BATCH, { ...SAMPLE_BATCH, id: 'other' }];

const orders: [string, BillType, BillLine, boolean, boolean, string][] = [
  [
    'a sale',
    'SIN',
    { ...item, batches },
    true,
    false,
    'item godown cases units incl rate disc discAmt disc2 batch',
  ],
  [
    'an amount',
    'SIN',
    { ...item, calculation_mode: 'amount' },
    false,
    false,
    'item cases incl rate disc discAmt disc2',
  ],
  [
    'a purchase',
    'PIN',
    { ...item, batch_number: 'B' },
    false,
    false,
    'item cases units incl rate gross disc discAmt disc2 batch mfg exp',
  ],
  ['a copy for another batch', 'SIN', { ...item, batches }, false, true, 'item units batch'],
  ['a copy without a rate', 'PIN', { ...item, unit_price: 0 }, false, true, 'item units rate batch'],
  [
    'a return with a typed batch',
    'SR',
    { ...item, batch_number: 'B' },
    false,
    false,
    'item cases units incl rate disc discAmt disc2 exp',
  ],
  ['a charge', 'SIN', { ...item, line_type: 'ADD' }, false, false, 'item amount batch'],
  ['the blank line', 'SIN', blankBillLine(), false, false, 'item'],
];

test.each(orders)('Enter visits the cells of %s', (_line, docType, line, chooseGodown, copy, cells) => {
  const columns = billColumns(docType, tax, all, true);
  expect(lineCellOrder(line, docType, columns, chooseGodown, copy).join(' ')).toBe(cells);
});

test('columns follow the type, the party and what is shown', () => {
  const titles = billColumns('SIN', { hasGstin: false, isIgst: true }, new Set(), false).map(
    ({ title }) => title,
  );
  expect(titles.join(', ')).toBe(
    'Item, Units, Rate incl., Gross, Disc. %, Disc. amt, Amount, IGST %, Batch, Exp.',
  );
});

test('lines that the bill type does not sell are named, unless they were saved so', () => {
  const seeds = { ...item, name: 'Paddy seed', category_id: 'seeds' };
  const saved = { ...seeds, invoice_item_id: 'saved' };
  const categoryOf = (line: BillLine) => line.category_id;
  const stray = strayLines([item, seeds, saved, seeds], ['', 'x'], categoryOf, new Map([['saved', 'item']]));
  const context = { categories: { seeds: 'Seeds' }, bills: 'Fertiliser', canChangeType: true };
  expect(strayLineWarnings(stray, context)[0]).toBe(
    'Line 2 (Paddy seed) is in Seeds, which is not sold on Fertiliser bills. Remove the line or choose another bill type.',
  );
  expect(straySummary(stray, context)).toBe(
    'Lines 2, 4 are not sold on Fertiliser bills: remove them or choose another bill type before saving.',
  );
  expect(straySummary(stray.slice(1), { ...context, bills: '', canChangeType: false })).toBe(
    'Line 4 is not sold on these bills: remove it before saving.',
  );
  expect(strayLines([seeds], [], categoryOf, new Map())).toEqual([]);
});
