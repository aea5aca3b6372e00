/*
 * Checks how printed bill lines and charges become lines of a purchase bill, along with the date,
 * pack and rounding helpers that this relies on. Most cases go through `lineOf`, which puts a
 * sample read and a stock item into `lineFromRead`, and compare just the fields that the case is
 * about. An item that keeps the sample's id takes the units as they were read, while one with the
 * id `chosen` has its packs counted again. `matchBillRead` is tried once on a whole bill, for
 * which matches it takes and how it numbers lines and charges.
 */
import type { ReadLine } from '@zarvo/native-contract/books/bill-reads/bill-reads';
import { expect, test } from 'vitest';
import type { BillLine } from '../bill-line';
import { itemPackMeasure, measureLabel, snapUnits } from './measures';
import { readDate } from './read-date';
import { lineFromRead, matchBillRead } from './read-lines';
import { sampleRead, sampleReadCharge, sampleReadLine, sampleStockItem } from './sample-read';

const TAX = { hasGstin: true, isIgst: false };
/**
 * 15 must stay out of this list: a case below reads GST 15% and expects the item's own 5% to
 * stand.
 */
const RATES = [0, 5, 12, 18];
const ITEM = sampleStockItem();

/**
 * The bill date given here matters to goods with a printed month of making: May 2026 would end
 * after the bill, so the line gets 2026-04-10 instead.
 */
function lineOf(read: Parameters<typeof sampleReadLine>[0], item = ITEM, tax = TAX) {
  return lineFromRead('1', sampleReadLine(read), item, tax, RATES, '2026-04-10');
}

// A month alone becomes its last day, 29 in the leap year 2024. 2026-13 has the form of a month
// but makes no date, and 2026-02-30 has a day that its month lacks, so both come out empty.
test.each([
  ['2024-02', '2024-02-29'],
  [' 2026-04-10', '2026-04-10'],
  ['2026-02-30', ''],
  ['2026-13', ''],
  ['10/04/2026', ''],
])('printed date "%s" is "%s"', (text, date) => {
  expect(readDate(text)).toBe(date);
});

// A size of 0 lets the packing label speak, and an empty label the name. A pack counted in pieces
// has no measure at all.
test.each([
  [{ packaging_size: 500, packaging_unit: 'ml' }, '500 ML'],
  [{ packaging_size: 0, packing_label: '1.5LTR' }, '1.5 L'],
  [{ packaging_size: 0, packing_label: '', name: 'Zinc 21% (10 X 5 KG.)' }, '5 KG'],
  [{ packaging_size: 100, packaging_unit: 'nos', packing_label: '100NOS', name: 'Seed' }, undefined],
])('the pack of %o is %s', (fields, label) => {
  const measure = itemPackMeasure(sampleStockItem(fields));
  expect(measure && measureLabel(measure)).toBe(label);
});

test('units near a whole number are that number', () => {
  expect([2.996, 1.33333].map(snapUnits)).toEqual([3, 1.333]);
});

test('only sure matches are taken without asking; the others list what they may be', () => {
  const items = [
    ITEM,
    sampleStockItem({ id: 'other' }),
    sampleStockItem({ id: 'freight', entry_type: 'ADD', gst_rate: 0 }),
  ];
  // The second line names `item` twice, a charge, and an id that the books don't have: candidates
  // drop all three repeats and strangers. The third has a sure read but its item is gone, so
  // `other` is offered and not taken.
  const read = sampleRead({
    lines: [
      sampleReadLine({ alternatives: ['other'] }),
      sampleReadLine({ confidence: 'low', alternatives: ['item', 'freight', 'gone', 'other'] }),
      sampleReadLine({ item_id: 'gone', alternatives: ['other'] }),
    ],
    charges: [
      sampleReadCharge({ charge_id: 'freight' }),
      sampleReadCharge({ item_id: 'item', kind: 'ADDG', amount: 80, gst_rate: 5 }),
      sampleReadCharge(),
    ],
  });
  const { lines, charges } = matchBillRead(read, items, TAX, RATES, '2026-04-10');
  const found = lines.map(({ found, match, line, candidates }) => [
    found,
    match,
    line?.product_id,
    candidates.map(({ id }) => id),
  ]);
  expect(found).toEqual([
    ['item', 'model', 'item', ['item', 'other']],
    ['', 'none', undefined, ['item', 'other']],
    ['', 'none', undefined, ['other']],
  ]);
  // Charge ids go on after the three lines, from 4. The goods charged at 80 with GST 5% come to
  // 84, and the charge that names nothing in the books gets no line.
  expect(charges.map(({ id, line }) => [id, line?.product_id, line?.net_amount])).toEqual([
    ['4', 'freight', 50],
    ['5', 'item', 84],
    ['6', undefined, undefined],
  ]);
});

// Where units × rate misses the printed amount by more than half a paisa, the amount wins: 28 ×
// 353.57 is 9899.96, so the line is held at 9900, and 5% off leaves 9405. Of the discounts, the
// zero is dropped before three are counted: 10% takes 100, the amount 50, the one per kilogram or
// litre 450, and the last 7 is ignored.
test.each<[string, Partial<ReadLine>, Partial<BillLine>]>([
  ['units × rate', {}, { quantity: 10, unit_price: 100, calculation_mode: 'quantity', taxable_amount: 1000 }],
  [
    'cases',
    { cases: 3, units: 30, gross: 3000 },
    { case_quantity: 3, conversion_basis: 'cases', quantity: 30 },
  ],
  ['cases that are not the units', { cases: 3, units: 29 }, { conversion_basis: 'units', quantity: 29 }],
  [
    'an amount that no rate gives',
    { units: 3, rate: 0 },
    { unit_price: 333.33, calculation_mode: 'line_total', taxable_amount: 1000 },
  ],
  [
    'a rate with GST',
    { rate: 105, gross: 0, rate_includes_tax: true },
    { unit_price: 100, calculation_mode: 'quantity', taxable_amount: 1000 },
  ],
  [
    'free goods, which cost what the others do',
    { units: 28, rate: 353.57, gross: 9900, discounts: [{ type: 'percent', value: 5 }] },
    { quantity: 28, calculation_mode: 'line_total', entered_amount: 9900, taxable_amount: 9405 },
  ],
  [
    'a total with GST that no rate before GST makes',
    { units: 110, rate: 99.99, gross: 10998.9, rate_includes_tax: true, gst_rate: 18 },
    { calculation_mode: 'line_total', amount_tax_basis: 'inclusive', net_amount: 10998.9 },
  ],
  [
    'an amount taken off a price with GST',
    {
      rate: 105,
      gross: 1050,
      rate_includes_tax: true,
      discounts: [{ type: 'amount', value: 50 }],
    },
    { net_amount: 1000 },
  ],
  [
    'the first three discounts with a value',
    {
      discounts: [
        { type: 'percent', value: 0 },
        { type: 'percent', value: 10 },
        { type: 'amount', value: 50 },
        { type: 'per_kg_l', value: 1 },
        { type: 'amount', value: 7 },
      ],
    },
    { discount_amount: 600, taxable_amount: 400 },
  ],
  ['a GST rate of its own', { gst_rate: 18 }, { gst_rate: 18, net_amount: 1180 }],
  ['a GST rate that the books do not post', { gst_rate: 15 }, { gst_rate: 5 }],
  ['a GST rate that the bill does not tell', { gst_rate: null }, { gst_rate: 5 }],
  [
    'a batch made in the month of the bill',
    { batch: ' ab1', mfg_date: '2026-05', expiry_date: '2027-02' },
    { batch_number: 'AB1', manufactured: '2026-04-10', expiry: '2027-02-28' },
  ],
])('a line with %s', (_, read, line) => {
  // Ten pieces a case make 3 cases equal 30 units; with 29 units read they disagree, and the units
  // are kept.
  expect(lineOf(read, sampleStockItem({ pieces_per_case: 10 }))).toMatchObject(line);
});

test('free goods count for a chosen item, too', () => {
  const chosen = sampleStockItem({ id: 'chosen', packaging_size: 500, packaging_unit: 'g' });
  // 10 KG paid and 1 KG free are 22 packs of 500 g, yet the worth stays at the printed 2000.
  const read = { printed_quantity: 10, printed_free: 1, printed_unit: 'KG', units: 11, gross: 2000 };
  expect(lineOf(read, chosen)).toMatchObject({ quantity: 22, taxable_amount: 2000 });
});

// Litres can't be turned into packs of grams, so the 2 units read stay, while L/KG may be taken as
// kilograms. The price is worked out from the amount, since the printed 500 is for another unit:
// 1000 over 4 packs is 250.
test.each([
  ['KG', 4],
  ['L', 2],
  ['L/KG', 4],
  ['Cases', 40],
])('an item in packs of 500 g chosen for 2 %s has %d units', (printed_unit, quantity) => {
  const packed = { packaging_size: 500, packaging_unit: 'g', pieces_per_case: 20 };
  const chosen = sampleStockItem({ id: 'chosen', ...packed });
  const line = lineOf({ printed_quantity: 2, printed_unit, units: 2, rate: 500 }, chosen);
  expect(line).toMatchObject({ quantity, unit_price: 1000 / quantity, taxable_amount: 1000 });
});

// A dozen multiplies by 12 unless the label or name shows that the pack is itself a dozen; then 2
// stays 2. A gross makes 2 × 144 = 288.
test.each([
  ['DOZ', 'Hinge 4"', '', 24],
  ['Dzn.', 'Soap', '100GM', 24],
  ['DOZ', 'Bangles', '12PCS', 2],
  ['DOZ', 'Pencils', 'DOZ', 2],
  ['DOZ', 'Candles', "12'S", 2],
  ['DOZ', 'Pencils Pack of 12', '', 2],
  ['GRS', 'Binding Wire 20 G', '', 288],
  ['BDL', 'Jute Twine Bundle', '', 2],
  // These may be grams.
  ['GRS', 'Saffron', '1GM', 2],
])('2 %s of %s %s are %d packs', (printed_unit, product, packing_label, quantity) => {
  // Without a size or unit of its own, the item's pack can be told just from its label and name.
  const chosen = sampleStockItem({
    ...{ id: 'chosen', name: `${product} ${packing_label}`, packing_label },
    ...{ packaging_size: 0, packaging_unit: '' },
  });
  const line = lineOf({ printed_quantity: 2, printed_unit, units: 2, rate: 500 }, chosen);
  expect(line).toMatchObject({ quantity, taxable_amount: 1000 });
});

// With packs of 1 KG, 50 packs and 50 KG are the same count. With packs of 50 KG they would be 50
// packs or one, so the units are left at 0, which `billReadChecks` answers with a stop until they
// are entered.
test.each([
  [50, 0],
  [1, 50],
])(
  '50 in a unit that may be that of packs of %d KG are %d packs, or asked for',
  (packaging_size, quantity) => {
    const chosen = sampleStockItem({ id: 'chosen', packaging_size, packaging_unit: 'kg' });
    const line = lineOf({ printed_quantity: 50, printed_unit: 'KG', unit_unclear: true, units: 50 }, chosen);
    expect(line).toMatchObject({ quantity });
  },
);

// The rate with GST, 243.45 × 1.12, rounds to 272.66; 282 of those less 5% would come to 73045.61.
// The line is therefore set by its total and keeps the bill's 73046.69.
test.each<[string, Partial<ReadLine>, Partial<BillLine>]>([
  ['with GST on top of its rates', {}, { included_unit_price: 105, taxable_amount: 1000, net_amount: 1050 }],
  [
    'of many units at a rate that no rounding may change',
    { units: 282, rate: 243.45, gross: 68652.9, gst_rate: 12, discounts: [{ type: 'percent', value: 5 }] },
    { included_unit_price: 272.66, taxable_amount: 65220.25, net_amount: 73046.69 },
  ],
  ['that charges no GST', { gst_rate: null }, { included_unit_price: 100, net_amount: 1000 }],
])('a line %s is worth what the bill says for an account without a GSTIN, too', (_, read, line) => {
  expect(lineOf(read, ITEM, { hasGstin: false, isIgst: false })).toMatchObject(line);
});
