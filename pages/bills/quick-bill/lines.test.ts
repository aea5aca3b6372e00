import { lineUnits } from '@zarvo/bill-model/bill-line';
import type { StockItem } from '@zarvo/native-contract/books/items/items';
import { expect, test } from 'vitest';
import { quickBillEntries, quickBillLines, quickProductTotal, quickStockAvailable, stepUnits } from './lines';

const DAY = '2025-09-12';
const TAX = { hasGstin: false, isIgst: false };

function itemWith(...batches: [number: string, expiry: string, stock: number][]): StockItem {
  return {
    ...{ id: 'i1', name: 'Neem Oil 500ml', sku: 'N5', entry_type: 'ITEM', group: 'g1', company_name: '' },
    ...{ technical_name: '', product_name: 'NEEM OIL', packing_label: '500ML', packaging_size: 500 },
    ...{ packaging_unit: 'ml', quantity_conversion_factor: 0.5, converted_unit: 'litre', hsn: '3808' },
    ...{ category: '1', gst_rate: 18, tax_group: '18%', pieces_per_case: 0, register_page: '' },
    ...{ register_sequence: 0, price: 80, purchase_price: 80, purchase_price_tax_basis: 'exclusive' },
    ...{ sale_price: 118, alternate_sale_price: null, mrp: 120, posting_account: '', opening_stock: 0 },
    quantity_on_hand: batches.reduce((sum, [, , stock]) => sum + stock, 0),
    batches: batches.map(([number, expiry_date, closing_stock]) => ({
      ...{ id: number, number, manufacturing_date: '', expiry_date, opening_stock: 0, closing_stock },
    })),
  };
}

test.each<[string, StockItem, string[]]>([
  [
    'nearest expiry first, the rest on the last',
    itemWith(['B', '2026-01-31', 3], ['A', '2025-12-31', 4]),
    ['A 4', 'B 6'],
  ],
  [
    'never an expired one beside another',
    itemWith(['OLD', '2025-08-31', 50], ['NEW', '2026-08-31', 20]),
    ['NEW 10'],
  ],
  [
    'all expired: these all the same',
    itemWith(['X', '2025-08-31', 5], ['Y', '2025-07-31', 4]),
    ['Y 4', 'X 6'],
  ],
  [
    'sold out: the one that keeps longest enough',
    itemWith(['A', '2025-12-31', 0], ['B', '2026-01-31', 0]),
    ['A 10'],
  ],
  ['the only batch, whatever it holds', itemWith(['ONE', '2026-01-31', 2]), ['ONE 10']],
  ['no batches', itemWith(), [' 10']],
])('ten units are taken by batch: %s', (_, item, taken) => {
  const lines = quickBillLines(
    [{ product: 'i1', units: 10, rate: 110.5 }],
    new Map([['i1', item]]),
    TAX,
    DAY,
  );
  expect(lines.map(line => `${line.batch_number} ${lineUnits(line)}`)).toEqual(taken);
  expect(lines.map(({ id }) => id)).toEqual(taken.map((_, index) => String(index + 1)));
  expect(quickProductTotal(lines, 'i1')).toBe(1105);
});

test('the plus and minus keys go to whole units', () => {
  expect([
    stepUnits(2.5, 1),
    stepUnits(2.5, -1),
    stepUnits(2, 1),
    stepUnits(0.4, -1),
    stepUnits(0, -1),
  ]).toEqual([3, 2, 3, 0, 0]);
});

test('stock is what can be sold; charges and items that are gone have no entry', () => {
  const item = itemWith(
    ['OLD', '2025-08-31', 50],
    ['A', '2025-09-12', 2.5],
    ['B', '', 1],
    ['C', '2026-01-31', -4],
  );
  expect(quickStockAvailable(item, DAY)).toBe(3.5);
  const masters = new Map([
    ['i1', item],
    ['c1', { ...item, id: 'c1', entry_type: 'ADD' as const }],
  ]);
  expect(quickBillEntries(['gone', 'c1', 'i1'], masters)).toEqual([{ product: 'i1', units: 0, rate: 118 }]);
});
