/*
 * Checks where a period is cut, using an `ask` that echoes its part.
 */
import { expect, test } from 'vitest';
import { askInParts } from './ask-in-parts';

// 365 days make three parts of 122, 121 days two of 61; a reversed period is still asked for once.
test.each([
  ['2025-04-01', '2026-03-31', ['2025-04-01 2025-07-31', '2025-08-01 2025-11-30', '2025-12-01 2026-03-31']],
  ['2025-04-01', '2025-07-30', ['2025-04-01 2025-05-31', '2025-06-01 2025-07-30']],
  ['2025-04-01', '2025-06-30', ['2025-04-01 2025-06-30']],
  ['2025-04-01', '2025-04-01', ['2025-04-01 2025-04-01']],
  ['2025-04-02', '2025-04-01', ['2025-04-02 2025-04-01']],
])('from %s to %s each day is asked for once, in order', async (start_date, end_date, parts) => {
  const asked = await askInParts(
    { start_date, end_date },
    async part => `${part.start_date} ${part.end_date}`,
  );
  expect(asked).toEqual(parts);
});
