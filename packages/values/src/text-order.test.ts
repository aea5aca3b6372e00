import fc from 'fast-check';
import { expect, test } from 'vitest';
import { compareText, placeComparison } from './text-order';

test('a list is compared by places in the order of its texts', () => {
  const plain = fc.string({ unit: fc.constantFrom(...'aAbBzZ0019 -./&()_$~[^'), maxLength: 8 });
  const accented = fc.string({ unit: fc.constantFrom(...'aAz19 ', 'é', '\u0301', 'अ', '\t'), maxLength: 8 });
  fc.assert(
    fc.property(plain, fc.oneof(plain, accented), (a, b) => {
      const difference = placeComparison([a, b])(0, 1);
      expect(Math.sign(difference), JSON.stringify([a, b])).toBe(Math.sign(compareText(a, b)));
    }),
    { numRuns: 10_000 },
  );
});
