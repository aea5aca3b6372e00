/*
 * Checks the group form's rules without a screen: which sentences a form is refused with, what a
 * save sends, and how the sale books sort the categories. The fixtures describe one complete,
 * valid group, and each case replaces just the parts it is about. Rows come from the same helpers
 * that the form uses, so new and saved packings differ here as they do there.
 */
import type { StockItem } from '@zarvo/native-contract/books/items/items';
import type { Packing } from '@zarvo/native-contract/books/packings/packings';
import { expect, test } from 'vitest';
import { stockItem } from '../testing/stock-item';
import { blankGroup, buildStockGroupBody, categoryChoice, type GroupForm, validateStockGroup } from './model';
import { blankPackingRow, type GroupPackingRow, groupPackingRows } from './packing-rows';

/**
 * The last label has a space on purpose: rows that say "5LTR" must still match it.
 */
const packings: Packing[] = ['500ML', '1LTR', '5 LTR'].map((label, place) => ({
  id: `p${place}`,
  label,
  quantity: 1,
  unit: 'l',
  items: 0,
}));
const categories = { sold: [{ id: 'c1', name: 'PESTICIDES' }], unsold: [], isNeeded: true };
const lists = { rates: [0, 5, 18], packings, categories };
/**
 * The stray spaces and small letters are there to be normalized; the save below expects "NEEM
 * OIL".
 */
const values = { ...blankGroup, category: 'c1', name: ' neem  oil', gst_rate: '18', hsn: '3808' };

const added = (changes: Partial<GroupPackingRow> = {}) => ({
  ...blankPackingRow(),
  packing_label: '1LTR',
  sku: 'N1',
  ...changes,
});
/**
 * The changes go on after the rows are made, so each row's saved item still holds the old values
 * to compare with.
 */
const saved = (item: Partial<StockItem>, changes: Partial<GroupPackingRow> = {}): GroupPackingRow[] =>
  groupPackingRows([stockItem(item)], packings).map(row => ({ ...row, ...changes }));
/**
 * The spread is shallow: a case that gives values or rows replaces them whole. The messages are
 * compared in order, so a case also fixes which problem comes first.
 */
const sentences = (form: Partial<GroupForm>) =>
  validateStockGroup({ values, rows: [added()], ...form }, lists).map(problem => problem.message);

// Cases with saved values show that an old fault is let through while it is unchanged: the rate 17
// is refused when new, but passes when it was saved as 17.
test.each<[string, Partial<GroupForm>, string[]]>([
  ['a complete group', {}, []],
  [
    'an empty form',
    { values: blankGroup, rows: [blankPackingRow()] },
    [
      'Enter the group name.',
      'Choose the category: each kind of bill sells its own.',
      'Choose the GST rate.',
      "Add the group's packings (F9).",
    ],
  ],
  ['one that was saved without a category', { values: { ...values, category: '' }, saved: values }, []],
  [
    'a rate and an HSN code that the books refuse',
    { values: { ...values, gst_rate: '17', hsn: '380' } },
    ['An HSN code is 4, 6 or 8 digits.', 'GST 17% is not a rate the books post.'],
  ],
  [
    'a registration date that is none',
    { values: { ...values, cib_registration_date: '31/02/2024' } },
    ['Enter the registration date as DD/MM/YYYY.'],
  ],
  [
    'the same ones as saved before',
    { values: { ...values, gst_rate: '17', hsn: '380' }, saved: { ...values, gst_rate: '17', hsn: '380' } },
    [],
  ],
  [
    'the only packing deleted',
    { saved: values, rows: saved({}, { deleted: true }) },
    ['A group keeps at least one packing; delete the group from the group list instead.'],
  ],
  ['a new packing without a code', { rows: [added({ sku: ' ' })] }, ['Neem Oil 1ltr: enter the item code.']],
  ['a saved packing that never had a code', { rows: saved({ sku: '' }, { mrp: 5 }) }, []],
  ['a packing that left the list', { rows: saved({ packing_label: '3LTR' }, { mrp: 5 }) }, []],
  [
    'a packing twice and one that is not listed',
    {
      rows: [
        added({ packing_label: '5LTR' }),
        added({ packing_label: '5 ltr', sku: 'B' }),
        added({ packing_label: '2L', sku: 'C' }),
      ],
    },
    [
      '5 ltr is listed twice: a group has one item per packing.',
      '2L is not in the packing list (Setup Stock B).',
    ],
  ],
  [
    'one code for two packings',
    { rows: [added({ sku: 'ab1' }), added({ sku: 'AB1', packing_label: '500ML' })] },
    ['Code AB1 is given to two packings.'],
  ],
  ['a sale price at the MRP', { rows: [added({ sale_price: 100.001, mrp: 100 })] }, []],
  [
    'a sale price above the MRP',
    { rows: [added({ sale_price: 100.002, mrp: 100 })] },
    ['Neem Oil 1ltr: the sale price 100.00 is above the MRP 100.00.'],
  ],
])('%s', (_, form, expected) => {
  expect(sentences(form)).toEqual(expected);
});

test('a save names the packings that are new, changed or removed, and no others', () => {
  const items = [
    stockItem({ id: 'a', packing_label: '5LTR', sku: 'N5' }),
    stockItem({ id: 'b', packing_label: '1LTR', sku: 'N1' }),
    stockItem({ id: 'c', packing_label: '500ML', sku: 'N500' }),
  ];
  const [first, second, third] = groupPackingRows(items, packings);
  // The items went in as 5LTR, 1LTR, 500ML; the rows come out in the order of the packing list.
  expect([first?.key, second?.key, third?.key]).toEqual(['c', 'b', 'a']);
  // The line above has failed already if a row is missing; this return just narrows the types.
  if (!first || !second || !third) return;
  // One row of each kind: untouched, changed, deleted, new and blank. The untouched and the blank
  // one must not be sent.
  const rows = [first, { ...second, mrp: 90 }, { ...third, deleted: true }, added(), blankPackingRow()];
  const { name, gst_rate, items: sent } = buildStockGroupBody({ values, rows });
  expect({ name, gst_rate }).toEqual({ name: 'NEEM OIL', gst_rate: 18 });
  expect(sent).toEqual([
    expect.objectContaining({ id: 'b', mrp: 90 }),
    expect.objectContaining({ id: 'a', delete: true }),
    expect.not.objectContaining({ id: expect.anything() }),
  ]);
  // The id and nine fields of the line: a row's own bookkeeping, such as its key, must not leak
  // into the request.
  expect(Object.keys(sent[0] ?? {})).toHaveLength(10);
});

test('the categories that the sale books bill come first, and a new product needs one of its own', () => {
  const categories = ['PESTICIDES', 'SEEDS', 'GENERAL'].map(name => ({ id: name.toLowerCase(), name }));
  const offered = (...books: [type: 'SIN' | 'PIN', categories: string[]][]) => {
    const { sold, unsold, isNeeded } = categoryChoice(
      categories,
      books.map(([invoice_type, item_categories]) => ({ invoice_type, item_categories })),
    );
    return [sold.map(({ id }) => id).join(), unsold.map(({ id }) => id).join(), isNeeded];
  };
  // A purchase book doesn't count, so seeds stay unsold although one lists them.
  expect(offered(['SIN', ['pesticides']], ['PIN', ['seeds']])).toEqual(['pesticides', 'seeds,general', true]);
  // The second sale book names no categories and so sells all, yet the first still makes a
  // category necessary.
  expect(offered(['SIN', ['pesticides']], ['SIN', []])).toEqual(['pesticides,seeds,general', '', true]);
  // No sale book is limited to categories here, so a product can do without one.
  expect(offered(['SIN', []], ['PIN', ['seeds']])).toEqual(['pesticides,seeds,general', '', false]);
});
