/*
 * Checks when twinDoubts asks about a product that exists twice, and what it says. The forms are
 * set against one item of the own group and one of another, so only the second can be a twin.
 */
import { expect, test } from 'vitest';
import { stockItem } from '../testing/stock-item';
import { blankGroup, type GroupFormValues } from './model';
import { blankPackingRow, groupPackingRows } from './packing-rows';
import { twinDoubts } from './twins';

const mine = stockItem({ id: 'i1', group: 'mine' });
const other = stockItem({ id: 'i2', group: 'other', sku: 'NS1' });
/**
 * The doubled space and small letters are on purpose: names are normalised before they are
 * compared.
 */
const typed: GroupFormValues = { ...blankGroup, name: 'Neem  oil', company_name: 'acme agro' };
/**
 * Built from an item, so the row carries its saved packing, unlike newRow.
 */
const [savedRow] = groupPackingRows([mine], []);
const newRow = { ...blankPackingRow(), packing_label: '1 ltr' };

// The last figure is the number of doubts. An unchanged pair gives 0, but the same row gives 1
// when the saved name was blank, as the product then counts as renamed.
test.each([
  ['a new product', { values: typed, rows: [newRow] }, 1],
  ['one of another company', { values: { ...typed, company_name: 'OTHER' }, rows: [newRow] }, 0],
  ['one without a company', { values: { ...typed, company_name: '' }, rows: [newRow] }, 1],
  ['one in another packing', { values: typed, rows: [{ ...newRow, packing_label: '5LTR' }] }, 0],
  ['a pair of old books', { values: typed, saved: typed, rows: savedRow ? [savedRow] : [] }, 0],
  ['one that gets the name', { values: typed, saved: blankGroup, rows: savedRow ? [savedRow] : [] }, 1],
  ['one that gets the packing', { values: typed, saved: typed, rows: [newRow] }, 1],
])('%s that another product has', (_, form, doubts) => {
  expect(twinDoubts(form, [mine, other], 'mine')).toHaveLength(doubts);
});

test('the doubt names the product that is there', () => {
  // Without a group id, no item is left out as the product's own.
  const [doubt] = twinDoubts({ values: typed, rows: [newRow] }, [other]);
  expect(doubt?.message).toBe(
    'Neem Oil 1ltr is in the books already, with the code NS1. Save again to have it twice.',
  );
});
