/*
 * Checks how the columns of a bill share the width of a window, with the real columns of sales and
 * purchases. layOut runs fitColumns for a given width and turns the result into figures to
 * compare: the room left to the item, the columns that went, and the width of each that stayed.
 */
import { billColumns, defaultBillColumns } from '@zarvo/bill-model/bill-columns';
import type { BillType } from '@zarvo/native-contract/books/document-fields';
import { expect, test } from 'vitest';
import { leastWidthRem } from '~/kit/grid/column-tracks';
import { columnsOnPhone, fitColumns } from './column-fit';

const billOf = (docType: BillType, hasGstin: boolean) =>
  billColumns(docType, { hasGstin, isIgst: false }, new Set(defaultBillColumns(docType)), false);

/** How the columns stand in so much room, and what they leave to the item. */
function layOut(docType: BillType, hasGstin: boolean, roomRem: number) {
  // The item's track stretches, so the sum of the least widths counts just its minimum. Room less
  // that sum, plus the minimum again, is what the item gets: 52.5 − 50.5 + 10 would be 12.
  const columns = billOf(docType, hasGstin);
  const { columns: left, tracks, isDense } = fitColumns(columns, roomRem);
  return {
    letters: isDense ? 'narrow' : 'usual',
    item:
      roomRem -
      leastWidthRem(tracks) +
      leastWidthRem([columns.find(({ key }) => key === 'item')?.width ?? '']),
    leaving: columns.filter(column => !left.includes(column)).map(({ key }) => key),
    widths: Object.fromEntries(left.map(({ key }, place) => [key, tracks[place + 1]])),
  };
}

// As wide as a window is in its text: 1,366 and 1,280 pixels of normal text, and the text size recommended for both.
test.each([
  ['SIN', true, 84.25, 'usual', 18, []],
  ['SIN', true, 79, 'usual', 18, []],
  ['PIN', true, 79, 'narrow', 17.75, []],
  ['SIN', false, 56.25, 'narrow', 17.75, ['code', 'stock']],
  ['SIN', true, 52.5, 'narrow', 12, ['code', 'stock']],
] as const)('a %s with GSTIN %s fits %s rem', (docType, hasGstin, roomRem, letters, least, leaving) => {
  // The item's room is taken out because it is held to a minimum, while the rest must match
  // exactly.
  const { item, ...laid } = layOut(docType, hasGstin, roomRem);
  expect(laid).toMatchObject({ letters, leaving });
  expect(item).toBeGreaterThanOrEqual(least);
});

test.each([
  ['PIN', 3.3],
  ['SIN', 3.8],
] as const)('in the narrowest window a %s has room for a discount in thousands', (docType, least) => {
  expect(Number.parseFloat(layOut(docType, true, 52.5).widths.discAmt ?? '')).toBeGreaterThanOrEqual(least);
});

test('a wider window never takes room from an item, and what is seldom filled grows last', () => {
  const wide = layOut('SIN', true, 98).widths;
  expect(wide).toMatchObject({ gross: '6.5rem', rate: '5.5rem' });
  expect(Number.parseFloat(wide.disc ?? '')).toBeLessThan(4);
  // Tries widths from 73 to 112 rem in steps of one. The list must equal itself when sorted, so
  // the item never shrinks; rounding to a tenth hides the small differences from tracks rounded to
  // hundredths.
  const items = Array.from({ length: 40 }, (_, step) => layOut('SIN', true, 73 + step).item);
  expect(items.map(width => width.toFixed(1))).toEqual(
    [...items].sort((a, b) => a - b).map(width => width.toFixed(1)),
  );
});

test('what is typed stays in any window', () => {
  // Nothing fits into 10 rem, so all columns that may leave have left.
  expect(Object.keys(layOut('SIN', true, 10).widths).join(' ')).toBe(
    'item cases units incl rate gross disc discAmt amount gst batch exp',
  );
  const columns = billOf('SIN', true);
  expect(columnsOnPhone(columns).columns).toHaveLength(columns.length);
});
