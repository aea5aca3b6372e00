/*
 * Checks the period a report opens with, and how it gives way when one date is moved past the
 * other.
 */
import { expect, test } from 'vitest';
import { changePeriod, clampPeriodToYear } from './period';

// A day after the year is cut to its end, one before it to its start; without bounds the day is
// both start and end.
test.each([
  ['2024-08-15', '2024-04-01', '2025-03-31', '2024-04-01 2024-08-15'],
  ['2025-06-01', '2024-04-01', '2025-03-31', '2024-04-01 2025-03-31'],
  ['2024-01-01', '2024-04-01', '2025-03-31', '2024-04-01 2024-04-01'],
  ['2024-08-15', '', '', '2024-08-15 2024-08-15'],
])('on %s of the year %s to %s a report opens with %s', (day, yearStart, yearEnd, period) => {
  expect(Object.values(clampPeriodToYear(day, yearStart, yearEnd)).join(' ')).toBe(period);
});

test('the date changed last holds for both when From comes after To', () => {
  const period = { start: '2024-04-01', end: '2024-06-30' };
  expect(changePeriod(period, { start: '2024-07-05' })).toEqual({ start: '2024-07-05', end: '2024-07-05' });
  // End 2024-03-05 lies before start 2024-04-01, so the start is pulled back to it.
  expect(changePeriod(period, { end: '2024-03-05' })).toEqual({ start: '2024-03-05', end: '2024-03-05' });
  expect(changePeriod(period, { end: '2024-05-05' })).toEqual({ start: '2024-04-01', end: '2024-05-05' });
});
