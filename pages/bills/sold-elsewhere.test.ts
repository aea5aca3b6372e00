/*
 * Checks when typed text counts as the whole name or code of an item, and which bills are named
 * for an item missing from the present ones.
 */
import { expect, test } from 'vitest';
import { stockItem } from '~/stock/testing/stock-item';
import { itemCalled, soldElsewhere } from './sold-elsewhere';

const neem = stockItem({
  id: 'n',
  name: 'Neem Shakti 500ml',
  product_name: 'Neem Shakti',
  sku: 'NS-5',
  category: 'p',
});
/**
 * The general sale stands before the pesticides sale, so taking the first type of the right kind,
 * without a look at its categories, would give the wrong answer.
 */
const types = [
  { invoice_type: 'PIN', description: 'Pesticides purchase', item_categories: ['p'] },
  { invoice_type: 'SIN', description: 'General sale', item_categories: ['g'] },
  { invoice_type: 'SIN', description: 'Pesticides sale', item_categories: ['p'] },
];

test.each([
  ['neem  shakti', true],
  ['neem shakti 500ML', true],
  ['ns-5', true],
  ['neem', false],
  ['', false],
])('"%s" is the whole name or code of an item: %s', (typed, isNamed) => {
  expect(itemCalled(typed, [neem]) !== undefined).toBe(isNamed);
});

test('an item is told by the bills that have its category', () => {
  expect(soldElsewhere(neem, 'SIN', types)).toBe('Neem Shakti is sold on Pesticides sale bills.');
  expect(soldElsewhere(neem, 'PIN', types)).toBe('Neem Shakti is bought on Pesticides purchase bills.');
  expect(soldElsewhere({ ...neem, category: 'x' }, 'SIN', types)).toBe('');
});
