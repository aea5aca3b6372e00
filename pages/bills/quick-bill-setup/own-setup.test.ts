import { NEW_QUICK_BILL } from '@zarvo/native-contract/books/quick-bill/quick-bill';
import { expect, test } from 'vitest';
import { withOwnSetup } from './own-setup';

test.each([
  [
    'that either has added',
    ['neem', 'urea', 'boron'],
    ['neem', 'urea', 'zinc'],
    ['neem', 'urea', 'zinc', 'boron'],
  ],
  ['that neither has taken off', ['urea'], ['neem'], []],
  ['in the order of whoever moved them', ['neem', 'urea'], ['urea', 'neem'], ['urea', 'neem']],
  [
    'as the other one has them where only he has changed them',
    ['urea', 'neem'],
    ['neem', 'urea'],
    ['urea', 'neem'],
  ],
])('the quick bill lists items %s', (_, newest, typed, listed) => {
  const seen = { ...NEW_QUICK_BILL, items: ['neem', 'urea'] };
  const own = { typed: { ...seen, items: typed, copies: 3 }, seen };
  const setup = withOwnSetup({ ...seen, items: newest, layout: 'full' }, own);
  expect(setup).toEqual({ ...seen, items: listed, copies: 3, layout: 'full' });
});
