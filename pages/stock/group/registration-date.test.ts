/*
 * Checks parseRegistrationDate with today fixed at 2026-06-01, so 02/06/2026 is one day too late
 * whenever the tests run, and a month alone becomes its first day.
 */
import { expect, test } from 'vitest';
import { parseRegistrationDate } from './registration-date';

const notADate = { error: 'Enter the registration date as DD/MM/YYYY.' };

test.each([
  ['', ''],
  ['5-3-2024', '2024-03-05'],
  ['3/2024', '2024-03-01'],
  ['2024-03-05', '2024-03-05'],
  ['29.02.2024', '2024-02-29'],
  ['31/02/2024', notADate],
  ['2024', notADate],
  ['05/03/24', notADate],
  ['02/06/2026', { error: 'The registration date cannot be after today.' }],
])('"%s"', (typed, date) => {
  expect(parseRegistrationDate(typed, '2026-06-01')).toEqual(date);
});
