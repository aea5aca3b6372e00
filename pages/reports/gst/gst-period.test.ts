/*
 * Pins the GST period rules to fixed dates. A month ends the day before its start day comes round
 * again, a shorter next month pulls that day in first (2024-01-31 goes to 02-29, so it ends on
 * 02-28), and periods are cut to the year.
 */
import { expect, test } from 'vitest';
import { changeGstPeriod, gstMonthPeriod, oneMonthEnd, wholeMonthOf } from './gst-period';

test.each([
  ['2024-01-01', '2024-01-31'],
  ['2024-01-15', '2024-02-14'],
  ['2024-01-31', '2024-02-28'],
  ['2023-01-31', '2023-02-27'],
  ['2024-04-30', '2024-05-29'],
  ['2024-12-15', '2025-01-14'],
])('a month from %s ends on %s', (start, end) => {
  expect(oneMonthEnd(start)).toBe(end);
});

test('a period stays in the year', () => {
  const year = ['2024-04-01', '2025-03-31'] as const;
  expect(gstMonthPeriod('2025-06-10', ...year)).toEqual({ start: '2025-03-01', end: '2025-03-31' });
  expect(gstMonthPeriod('2024-01-10', '2024-04-15', '')).toEqual({ start: '2024-04-15', end: '2024-04-30' });

  const period = { start: '2025-01-01', end: '2025-01-31', fyEnd: '2025-03-31' };
  const change = (edges: { start?: string; end?: string }) => Object.values(changeGstPeriod(period, edges));
  // One month from 2025-03-15 ends on 2025-04-14, which is cut to fyEnd.
  expect(change({ start: '2025-03-15' })).toEqual(['2025-03-15', '2025-03-31']);
  // A From after fyEnd outranks that cut: To is lifted back to From, so the period never ends
  // before it starts.
  expect(change({ start: '2025-04-02' })).toEqual(['2025-04-02', '2025-04-02']);
  expect(change({ end: '2024-12-01' })).toEqual(['2024-12-01', '2024-12-01']);
  expect(change({ end: '2025-02-10' })).toEqual(['2025-01-01', '2025-02-10']);
});

test.each([
  ['2024-02-01', '2024-02-29', { month: '02', year: '2024' }],
  ['2024-02-01', '2024-02-28', null],
  ['2024-02-02', '2024-02-29', null],
  ['2024-02-01', '2024-03-31', null],
  ['', '', null],
])('%s to %s is the whole month %j', (start, end, month) => {
  expect(wholeMonthOf(start, end)).toEqual(month);
});
