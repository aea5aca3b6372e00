/*
 * Capitals come only after a blank or at the start, so "(10-26-26)" and "1ltr" gain none.
 */
import { expect, test } from 'vitest';
import { titleCaseItemName } from './item-name';

test.each([
  ['UREA GOLD', '50KG', 'Urea Gold 50kg'],
  ['UREA  GOLD ', '', 'Urea Gold'],
  ['NPK (10-26-26)', '1LTR', 'Npk (10-26-26) 1ltr'],
])('%s in %s is printed as %s', (group, packing, name) => {
  expect(titleCaseItemName(group, packing)).toBe(name);
});
