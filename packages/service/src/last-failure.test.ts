import { expect, test } from 'vitest';
import { LastFailure } from './last-failure';

test('a trouble is the same until there is another one, or a break', () => {
  const failures = new LastFailure();
  const steps: [reason: string, second: number, isSame: boolean][] = [
    ['full', 0, false],
    ['full', 50, true],
    ['full', 100, true],
    ['busy', 101, false],
    ['full', 102, false],
    ['full', 200, false],
  ];
  for (const [reason, second, isSame] of steps) {
    expect(failures.isSame(reason, second * 1000), `${reason} after ${second} s`).toBe(isSame);
  }
});
