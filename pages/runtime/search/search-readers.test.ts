/*
 * Feeds the readers raw address values of right and wrong kinds, then runs a whole report search
 * through them. A value that doesn't fit has to end as the reader's default and must not throw.
 */
import { expect, test } from 'vitest';
import { parseReportSearch } from './report-choices';
import {
  optionalNumber,
  optionalString,
  searchChoice,
  searchDate,
  searchDateText,
  searchFlag,
  searchList,
  searchString,
  searchText,
} from './search-readers';

const CHOICES = [{ value: 'all' }, { value: 'cash' }] as const;

// Some rows look alike but take different paths: '1e999' is a numeric text, yet becomes Infinity
// and is refused, while '[broken' starts like a list, can't be parsed as one and so stays a single
// text.
test.each([
  [searchText, 42, '42'],
  [searchText, ['x'], ''],
  [searchString, 42, ''],
  [optionalString, false, 'false'],
  [optionalString, null, undefined],
  [optionalNumber, ' 12.5 ', 12.5],
  [optionalNumber, ' ', undefined],
  [optionalNumber, true, undefined],
  [optionalNumber, '1e999', undefined],
  [searchDate, '2024-02-29', '2024-02-29'],
  [searchDate, '2024-02-30', undefined],
  [searchDate, '2024-2-3', undefined],
  [searchDateText, 20240203, ''],
  [searchList, ['a', '', 'b', 'a', 7], ['a', 'b', '7']],
  [searchList, '["a","a",""]', ['a']],
  [searchList, '[broken', ['[broken']],
  [searchList, 'one', ['one']],
  [searchList, 5, ['5']],
  [searchList, undefined, []],
  [(value: unknown) => searchFlag(value, false), 'true', true],
  [(value: unknown) => searchFlag(value, true), 1, true],
  [(value: unknown) => searchChoice(value, CHOICES, 'all'), 'cash', 'cash'],
  [(value: unknown) => searchChoice(value, CHOICES, 'all'), 'Cash', 'all'],
])('%o reads %o as %o', (read, raw, value) => {
  expect(read(raw)).toEqual(value);
});

test('a report keeps only what it knows of a search', () => {
  const search = { q: 12, sort: 'amount,-x', hide: ['b', 'x', 'a'], sel: 'row1', at: null, other: 1 };
  // The hidden columns come out in the order of the allowed keys, not of the address, and the
  // unknown 'x' is dropped from both sort and hide.
  expect(parseReportSearch(search, ['amount'], ['a', 'b'])).toEqual({
    q: '12',
    fold: [],
    sort: 'amount',
    hide: ['a', 'b'],
    sel: ['row1'],
    at: '',
  });
});
