import { billColumns, defaultBillColumns } from '@zarvo/bill-model/bill-columns';
import type { BillType } from '@zarvo/native-contract/books/document-fields';
import { expect, test } from 'vitest';
import { leastWidthRem } from '~/kit/grid/column-tracks';
import { columnsOnPhone, fitColumns } from './column-fit';

const billOf = (docType: BillType, hasGstin: boolean) =>
  billColumns(docType, { hasGstin, isIgst: false }, new Set(defaultBillColumns(docType)), false);

// As wide as a window is in its text: 1,920 pixels of normal text, 1,280, and the text size recommended for both.
test.each([
  ['SIN', true, 119, 'whole', []],
  ['SIN', true, 79, 'usual', []],
  ['PIN', true, 79, 'usual', []],
  ['SIN', true, 52.5, 'narrow', ['code', 'stock']],
  ['SIN', false, 52.5, 'narrow', ['code']],
] as const)('a %s with GSTIN %s fits %s rem', (docType, hasGstin, roomRem, letters, leaving) => {
  const columns = billOf(docType, hasGstin);
  const { columns: left, tracks, isDense } = fitColumns(columns, roomRem);
  expect(leastWidthRem(tracks)).toBeLessThanOrEqual(roomRem);
  expect({ isDense, isWhole: tracks.includes('6.5rem') }).toEqual({
    isDense: letters === 'narrow',
    isWhole: letters === 'whole',
  });
  expect(columns.filter(column => !left.includes(column)).map(({ key }) => key)).toEqual(leaving);
});

test('what is seldom filled gives up its room first, and what is typed stays in any window', () => {
  const columns = billOf('SIN', true);
  const whole = leastWidthRem(fitColumns(columns, Number.POSITIVE_INFINITY).tracks);
  const widths = (roomRem: number) => {
    const { columns: left, tracks } = fitColumns(columns, roomRem);
    return Object.fromEntries(left.map(({ key }, place) => [key, tracks[place + 1]]));
  };
  expect(widths(whole - 1)).toMatchObject({ gross: '6.5rem', rate: '5.5rem', discAmt: '3.7rem' });
  expect(Object.keys(widths(10)).join(' ')).toBe(
    'item cases units incl rate gross disc discAmt amount gst batch exp',
  );
  expect(columnsOnPhone(columns).columns).toHaveLength(columns.length);
});
