/*
 * Copies a record whose fields are getters of its class, which a spread would miss, and checks
 * that a guarded record refuses the spread.
 */
import { expect, test } from 'vitest';
import { failOnCopies, guardCopies, withChanges } from './with-changes';

class Sale {
  constructor(private readonly paise: number) {}
  get amount() {
    return this.paise / 100;
  }
  get text() {
    return { party: 'Ravi' };
  }
}

test('a changed record has all the fields that it works out, and one that is spread fails', () => {
  const sale: { amount: number; text: { party: string } } = new Sale(1250);
  const changed = withChanges(sale, { text: { party: 'Anil' } });
  expect({ ...changed }).toMatchObject({ amount: 12.5, text: { party: 'Anil' } });
  const plain = { amount: 1 };
  // Must come before guardCopies, which does nothing until then.
  failOnCopies();
  guardCopies([sale, plain]);
  expect(() => ({ ...sale })).toThrow('withChanges');
  expect({ ...plain }).toEqual({ amount: 1 });
  // The guard sits under a symbol, which withChanges doesn't read.
  expect(withChanges(sale, {}).amount).toBe(12.5);
});
