/*
 * Moves a faked clock and checks which date and time new work would get, and who hears of a
 * change. The module keeps the open year in a variable and the setting in sessionStorage, so both
 * are put back before each test. The last table checks how the dates of an open bill move along.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import { followWorkingDate } from './bill-dates';
import {
  clockTime,
  hasWorkingDate,
  setWorkingDate,
  setWorkingYear,
  todayInYear,
  useWorkingDateChange,
  workingDate,
  workingNow,
} from './working-date';

/**
 * A text without a zone is read as local time, which is also how the working date is formed.
 */
const at = (text: string) => vi.setSystemTime(new Date(text));

beforeEach(() => {
  vi.useFakeTimers();
  // Cleared before the year is set, since `setWorkingYear` keeps a stored setting of the same
  // company.
  sessionStorage.clear();
  setWorkingYear('Sri Rama|2025-04-01', '2025-04-01', '2026-03-31');
  at('2025-06-12T10:15:00');
});

afterEach(() => {
  vi.useRealTimers();
});

test('an earlier date keeps the time of day and holds until the computer sees another day', () => {
  setWorkingDate('2025-06-10');
  expect(JSON.parse(sessionStorage.getItem('zarvo.working-date') ?? '')).toEqual({
    date: '2025-06-10',
    offset: -172_800_000,
    setOn: '2025-06-12',
    company: 'Sri Rama|2025-04-01',
  });
  at('2025-06-12T18:40:00');
  expect([workingDate(), clockTime(workingNow())]).toEqual(['2025-06-10', '18:40']);
  // The setting is still stored, but its `setOn` is the 12th, so it no longer holds.
  at('2025-06-13T00:00:00');
  expect(workingDate()).toBe('2025-06-13');
});

test('the working clock never runs into the day after the one that was set', () => {
  at('2025-06-12T22:00:00');
  // The working clock is now 47 hours behind. At 22:59 it shows 23:59 on the 10th; a minute later
  // it would reach the 11th, so the setting ends and the real date returns.
  setWorkingDate('2025-06-10', '23:00');
  at('2025-06-12T22:59:00');
  expect(workingDate()).toBe('2025-06-10');
  at('2025-06-12T23:00:00');
  expect(workingDate()).toBe('2025-06-12');
});

test.each([
  ['2025-06-12', undefined],
  ['2025-06-10', '24:00'],
  ['10-06-2025', undefined],
  [null, undefined],
])('%s at %s is no setting', (date, time) => {
  // Set first, to show that the call below removes a setting and doesn't merely fail to make one.
  setWorkingDate('2025-06-01');
  expect(hasWorkingDate()).toBe(true);
  setWorkingDate(date, time);
  expect(hasWorkingDate()).toBe(false);
});

test('dates stay inside the open year', () => {
  setWorkingDate('2025-01-01');
  expect(workingDate()).toBe('2025-04-01');
  // Another company's year drops the setting. The real date, now past the year's end, is held at
  // its last day with the time of day kept.
  setWorkingYear('Old|2023-04-01', '2023-04-01', '2024-03-31');
  expect(hasWorkingDate()).toBe(false);
  expect([workingDate(), todayInYear(), clockTime(workingNow())]).toEqual([
    '2024-03-31',
    '2024-03-31',
    '10:15',
  ]);
});

// An empty company passes for any open year, so it isn't what rules these texts out.
test.each([
  ['{"date":"2025-06-10","offset":"-1","setOn":"2025-06-12","company":""}'],
  ['{"date":"2025-06-10","offset":-172800000,"setOn":"2025-6-12","company":""}'],
  ['[1'],
])('the stored text %s counts for nothing', text => {
  sessionStorage.setItem('zarvo.working-date', text);
  expect(workingDate()).toBe('2025-06-12');
});

test('an open entry hears of a new date, at midnight too, but never late', async () => {
  const changed = vi.fn();
  const hook = await renderHook((enabled?: boolean) => useWorkingDateChange(changed, enabled));
  setWorkingDate('2025-06-10');
  expect(changed).toHaveBeenLastCalledWith('2025-06-12', '2025-06-10');
  at('2025-06-13T00:00:10');
  // Setting the clock runs no timer; the check that comes every 30 seconds has to notice the new
  // day.
  vi.advanceTimersByTime(30_000);
  expect(changed).toHaveBeenLastCalledWith('2025-06-10', '2025-06-13');

  await hook.rerender(false);
  setWorkingDate('2025-06-11');
  await hook.rerender(true);
  // The date stays the 11th and only the offset changes, so listeners are told but the callback
  // isn't. The change made while disabled isn't made up for either.
  setWorkingDate('2025-06-11', '08:00');
  expect(changed).toHaveBeenCalledTimes(2);
});

/**
 * Two-digit days take the place of full dates and sort the same way as texts.
 */
const bill = (invoice_date: string, posting_date: string, due_date: string, delivery_date = '') => ({
  invoice_date,
  posting_date,
  due_date,
  delivery_date,
});

// The old working date is '10' in each row. A sale's due date stays as it was, while a purchase's
// due date of '10' or '11' is lifted to the new receipt on '12'. In the last row only the due date
// is '10', so nothing moves.
test.each([
  ['sale, due later', false, bill('10', '10', '40', '10'), '09', bill('09', '09', '40', '09')],
  ['purchase, due on receipt', true, bill('05', '10', '10'), '12', bill('05', '12', '12')],
  ['purchase, due before the new receipt', true, bill('05', '10', '11'), '12', bill('05', '12', '12')],
  ['sale, only posted that day', false, bill('05', '10', '10'), '12', bill('05', '12', '10')],
  ['dated otherwise', false, bill('05', '05', '10'), '12', bill('05', '05', '10')],
])('a bill follows the working date: %s', (_, inward, header, next, moved) => {
  expect(followWorkingDate(header, '10', next, inward)).toEqual(moved);
});
