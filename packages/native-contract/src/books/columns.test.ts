import { expect, test } from 'vitest';
import { listedRecords } from './columns';

test('the records of lists read like any others', () => {
  const records = listedRecords<{ name: string; amount: number | null }>({
    name: ['Urea', 'DAP'],
    amount: [12.5, null],
  });
  expect(records.map(({ name, amount }) => [name, amount])).toEqual([
    ['Urea', 12.5],
    ['DAP', null],
  ]);
  expect(listedRecords({ name: [], amount: [] })).toEqual([]);
});
