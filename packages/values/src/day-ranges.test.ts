/*
 * Sorts days into the ranges built from four boundaries. Places count the boundaries as given,
 * skipped ones too: 30, 0, 20, 120 leave the places 0, 3 and the open 4.
 */
import { expect, test } from 'vitest';
import { dayRanges, placeOfDays } from './day-ranges';

test.each([
  [
    [30, 60, 90, 120],
    [0, 30, 31, 60, 61, 121, 900],
    [0, 0, 1, 1, 2, 4, 4],
  ],
  [
    [30, 0, 20, 120],
    [1, 30, 31, 120, 121],
    [0, 0, 3, 3, 4],
  ],
  [
    [0, 60, 0, 0],
    [0, 60, 61],
    [1, 1, 4],
  ],
  [
    [0, 0, 0, 0],
    [0, 1, 999],
    [4, 4, 4],
  ],
])('with the boundaries %j the days %j fall into the ranges %j', (boundaries, days, places) => {
  const ranges = dayRanges(boundaries);
  expect(days.map(day => placeOfDays(ranges, day))).toEqual(places);
});
