/*
 * Holds the fast comparison by places to the order of compareText on random pairs. Plain, accented
 * and numbered texts are drawn, so that the keys, the fallback to the collator and the shortcut
 * for ending numbers all get their turn.
 */
import fc from 'fast-check';
import { expect, test } from 'vitest';
import { compareText, placeComparison } from './text-order';

test('a list is compared by places in the order of its texts', () => {
  const plain = fc.string({ unit: fc.constantFrom(...'aAbBzZ0019 -./&()_$~[^'), maxLength: 8 });
  const accented = fc.string({ unit: fc.constantFrom(...'aAz19 ', 'é', '\u0301', 'अ', '\t'), maxLength: 8 });
  const series = fc.string({ unit: fc.constantFrom(...'aAz -/~'), maxLength: 3 });
  const number = fc.string({ unit: fc.constantFrom(...'019'), minLength: 1, maxLength: 3 });
  const numbered = fc.tuple(series, number).map(parts => parts.join(''));
  const pairs = fc.oneof(fc.tuple(plain, fc.oneof(plain, accented)), fc.tuple(numbered, numbered));
  fc.assert(
    fc.property(pairs, ([a, b]) => {
      // Only the signs must agree, as the shortcut may answer any difference of numbers.
      const difference = placeComparison([a, b])(0, 1);
      expect(Math.sign(difference), JSON.stringify([a, b])).toBe(Math.sign(compareText(a, b)));
    }),
    { numRuns: 20_000 },
  );
});
