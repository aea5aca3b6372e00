import { expect, test } from 'vitest';
import { listedRecords, recordsOfDays } from './columns';

test('the records of lists read like any others', () => {
  const records = listedRecords<{ place: string; amount: number | null }>({
    place: ['Guntur', 'Tenali'],
    amount: [12.5, null],
  });
  expect(records.map(({ place, amount }) => [place, amount])).toEqual([
    ['Guntur', 12.5],
    ['Tenali', null],
  ]);
  expect(listedRecords({ name: [], amount: [] })).toEqual([]);
});

test('a day that has not changed keeps its records', () => {
  const [first, second] = [{ amount: [1, 2] }, { amount: [3] }];
  const before = recordsOfDays([first, second]);
  const after = recordsOfDays([first, { amount: [4] }]);
  expect(after.map(({ amount }) => amount)).toEqual([1, 2, 4]);
  expect(after.map((record, place) => record === before[place])).toEqual([true, true, false]);
});
