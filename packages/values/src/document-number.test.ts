/*
 * Checks what is told of a series before it is used, and of the next number it would give.
 * Expected texts are fragments of the messages.
 */
import { expect, test } from 'vitest';
import { nextNumberWarning, seriesProblem } from './document-number';

test.each([
  ['', ''],
  ['INV/2026-27', ''],
  ['INV/2026-27/', 'has at most 11, and "INV/2026-27/" has 12'],
  ['0S-', 'begins with 0, "/" or "-"'],
  ['/S-', 'begins with 0, "/" or "-"'],
  ['P&S-', 'only letters, digits'],
  ['S 26-', 'only letters, digits'],
  ['పె-', 'only letters, digits'],
])('the series "%s": %s', (series, problem) => {
  // Every text contains the empty one, so a series without a problem needs the exact comparison.
  if (problem) expect(seriesProblem(series)).toContain(problem);
  else expect(seriesProblem(series)).toBe('');
});

// PEST/2025-26/ has 13 characters and leaves 3 digits, up to 999. Nine tenths of that is 899.1:
// 899 is silent, 900 warns.
test.each([
  ['P-', 99_999, ''],
  ['PEST/2025-26/', 899, ''],
  ['PEST/2025-26/', 900, 'no number after PEST/2025-26/999'],
  ['PEST/2025-26/', 999, 'no number after PEST/2025-26/999'],
  ['PEST/2025-26/', 1000, 'refuses the number PEST/2025-26/1000'],
  ['P&S-', 1, 'refuses the number P&S-1'],
])('before the number %s%i is told "%s"', (series, next, warning) => {
  if (warning) expect(nextNumberWarning(series, next)).toContain(warning);
  else expect(nextNumberWarning(series, next)).toBe('');
});
