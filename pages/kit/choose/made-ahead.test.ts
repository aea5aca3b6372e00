/*
 * Checks that `makeAhead` lets other tasks run between its slices, and that `allMade` waits until
 * the rows are made, in order.
 */
import { expect, test } from 'vitest';
import { allMade, makeAhead } from './made-ahead';

test('a long list is made between other things, and whoever needs it waits for the rest', async () => {
  const rows = Array.from({ length: 1_000 }, (_, place) => place);
  const made: number[] = [];
  makeAhead(rows, row => {
    // At 0.1 ms or more a row, 1,000 rows take at least 100 ms, about five slices of 20 ms.
    const end = performance.now() + 0.1;
    while (performance.now() < end);
    made.push(row);
  });
  expect(made).toEqual([]);
  /** How much was there each time that something else had its turn. */
  const between = new Set<number>();
  const look = setInterval(() => between.add(made.length));
  await allMade();
  clearInterval(look);
  expect(made).toEqual(rows);
  expect(between.size).toBeGreaterThan(2);
});
