import { expect, test } from 'vitest';
import { ratesBySums } from './rates-by-sums';

const taxOn = (amount: number, rate: number): number => (amount * rate) / 100;

test.each<[string, number[], number, (number | null)[]]>([
  ['goods that it leaves out bear none', [100_000, 50_000, 30_000, 65_000], 100_000, [5, 0, 0, 0]],
  ['a discount on the whole bill is no goods', [100_000, 50_000], 140_000, [5, 5]],
  ['nothing is said where two ways are possible', [50_000, 50_000], 50_000, [null, null]],
])('by the table of taxes, %s', (_, amounts, taxable, rates) => {
  const lines = amounts.map((amount, index) => ({ amount, rate: null, certainty: 0, hsn: String(index) }));
  const taxPaise = taxOn(taxable, 5);
  const groups = [{ rate: 5, taxable, tax: taxPaise, isWhole: true }];
  expect(ratesBySums(lines, { groups, taxPaise, taxOn, includesTax: false })).toEqual(rates);
});
