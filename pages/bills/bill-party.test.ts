import { expect, test } from 'vitest';
import { closeFirst } from '~/kit/choose/close-matches';
import { sampleAccount } from '~/masters/testing/sample-account';
import { partyOptions } from './bill-party';

const TYPES = ['Capital', 'Customer', 'Supplier'].map(name => ({ id: name, name }));
const ACCOUNTS = TYPES.map(({ id }) =>
  sampleAccount({ id, display_name: `Capital ${id}`, account_type: id }),
);

test.each([
  ['SIN', ['Customer', 'Supplier', 'Capital']],
  ['SR', ['Customer', 'Supplier', 'Capital']],
  ['PIN', ['Supplier', 'Customer', 'Capital']],
  ['PR', ['Supplier', 'Customer', 'Capital']],
])('typed letters mean first whom a document of the type %s is for', (type, order) => {
  const { options } = closeFirst(partyOptions(ACCOUNTS, TYPES, type), 'capital');
  expect(options.map(({ account }) => account.id)).toEqual(order);
});
