import { BLANK_PARTY } from '@zarvo/bill-model/bill-draft';
import { expect, test } from 'vitest';
import { buyerNotices } from './buyer-notices';

test.each([
  ['SIN', {}, 50_000, 1],
  ['SIN', {}, 49_999.99, 0],
  ['SIN', { name: 'Ravi' }, 60_000, 1],
  ['SIN', { name: 'Ravi', place: 'Ongole' }, 60_000, 0],
  ['SIN', { account_id: 'ravi' }, 60_000, 0],
  ['PIN', {}, 60_000, 0],
])('a %s for %o over %d has to name its buyer: %d', (type, party, net, told) => {
  expect(buyerNotices(type, { ...BLANK_PARTY, ...party }, net)).toHaveLength(told);
});
