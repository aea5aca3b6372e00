/*
 * Checks the sort in steps against the built-in one, which keeps equal items in their order.
 */
import type { Steps } from '@zarvo/values/steps';
import fc from 'fast-check';
import { expect, test } from 'vitest';
import { placesInOrder } from './line-order';

/**
 * Answers no `yield`, so the sort isn't told to finish at once.
 */
function inSteps<Result>(steps: Steps<Result>): Result {
  const step = steps.next();
  return step.done ? step.value : inSteps(steps);
}

test('a long list is sorted in steps as it would be at once, and equal ones stay as given', () => {
  // Only 41 values make many equal; lengths beyond 2,000 need merging.
  const numbers = fc.array(fc.integer({ min: 0, max: 40 }), {
    minLength: 900,
    maxLength: 5_000,
    size: 'max',
  });
  fc.assert(
    fc.property(numbers, numbers => {
      const compare = (a: number, b: number) => (numbers[a] ?? 0) - (numbers[b] ?? 0);
      const sorted = [...numbers.keys()].sort(compare);
      expect([...inSteps(placesInOrder(numbers.length, [compare]))]).toEqual(sorted);
    }),
    { numRuns: 30 },
  );
});
