/*
 * Pins down how batch dates are read, shown and checked, and how stock without a batch number is
 * treated. Typed dates become YYYY-MM-DD, or an empty string where they can't be read.
 */
import { expect, test } from 'vitest';
import {
  batchDatesWithoutNumberError,
  batchLabel,
  checkBatchDates,
  formatBatchDate,
  parseBatchDate,
  splitBatches,
} from './batch-dates';

// The day comes first, and a year of two digits belongs to the 2000s: "1/1/89" is 2089, while 1989
// written out lies before the first year taken, 1990. Eight digits are read as day, month, year,
// so "20260601" would have month 26.
test.each([
  ['5/3/24', '2024-03-05'],
  [' 05 . 03 . 2024 ', '2024-03-05'],
  ['5-3/2024', '2024-03-05'],
  ['2024-03-05T10:00', '2024-03-05'],
  ['29/2/2024', '2024-02-29'],
  ['01/01/1990', '1990-01-01'],
  ['31/12/2099', '2099-12-31'],
  ['1/1/89', '2089-01-01'],
  ['01062026', '2026-06-01'],
  ['010626', '2026-06-01'],
  ['20260601', ''],
  ['29/2/2023', ''],
  ['31/02/2024', ''],
  ['1/1/1989', ''],
  ['1/1/2100', ''],
  ['0/1/2024', ''],
  ['1/0/2024', ''],
  ['2024-3-5', ''],
  ['5/3/202', ''],
  ['', ''],
])('a batch date written %j is %j', (typed, stored) => {
  expect(parseBatchDate(typed)).toBe(stored);
});

// Showing a date doesn't check it against the calendar.
test('a stored date is shown by its digits and anything else as it stands', () => {
  expect(['2024-03-05 10:00', '2024-13-45', '05/03/2024', null].map(formatBatchDate)).toEqual([
    '05/03/2024',
    '45/13/2024',
    '05/03/2024',
    '',
  ]);
});

test('stock without a batch is one line of its own, without dates', () => {
  const batches = [{ number: 'A1' }, { number: ' ' }, { number: '' }];
  // Only the first batch with a blank number becomes the line without a batch; a second one stays
  // in the list and isn't lost.
  expect(splitBatches(batches)).toEqual({ noBatch: batches[1], numbered: [batches[0], batches[2]] });
  expect([' B12 ', '  ', undefined].map(batchLabel)).toEqual(['B12', 'No batch', 'No batch']);
  expect(batchDatesWithoutNumberError('', '', '2024-03-05')).toMatch(/no dates/);
  expect(batchDatesWithoutNumberError('', '', ' ')).toBe('');
  expect(batchDatesWithoutNumberError('B1', '', '2024-03-05')).toBe('');
});

// Equal dates pass. An unreadable date is reported alone, without comparing the two.
test.each([
  ['', '', []],
  ['1/6/2025', '1/6/2025', []],
  ['1/6/2025', '1/5/2025', ['the expiry date is before the manufacturing date.']],
  ['13/13/2024', '1/1/2020', ['enter the manufacturing date as DD/MM/YYYY.']],
  ['x', 'y', ['enter the manufacturing date as DD/MM/YYYY.', 'enter the expiry date as DD/MM/YYYY.']],
])('batch dates %j to %j', (manufactured, expiry, messages) => {
  expect(checkBatchDates(manufactured, expiry)).toEqual(messages);
});
