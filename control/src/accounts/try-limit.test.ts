import { expect, test } from 'vitest';
import { TryLimit } from './try-limit';

test('a flood of other keys washes nobody free', () => {
  const clock = { now: 0 };
  const limit = new TryLimit({ most: 2, windowMs: 60_000, of: 'guesses', now: () => clock.now });
  limit.begin('asha');
  limit.begin('asha');
  for (let index = 0; index < 10_500; index++) limit.begin(`made up ${index}`);
  expect(() => limit.begin('asha')).toThrow('Too many guesses. Try again in 1 min.');
  clock.now = 60_000;
  limit.begin('asha');
});
