/*
 * Checks how groupLines filters, searches and sorts three groups, using the real columns, and how
 * filterOptions builds its list.
 */
import type { StockGroup } from '@zarvo/native-contract/books/stock-groups/stock-groups';
import { expect, test } from 'vitest';
import { groupColumns } from './columns';
import { filterOptions, groupLines } from './model';

/**
 * The name is the id in capitals, so the expected ids also show the order of the names.
 */
const group = (id: string, changes: Partial<StockGroup> = {}): StockGroup => ({
  id,
  sku: '',
  name: id.toUpperCase(),
  company_name: 'ACME AGRO',
  technical_name: '',
  ingredients: [],
  hsn: '',
  gst_rate: 18,
  category: '',
  items: 1,
  manufacturer_name: '',
  manufacturer_short_name: '',
  cib_registration_number: '',
  cib_registration_date: '',
  ...changes,
});

/**
 * U10 and U9 tell number order from letter order: by letters, U10 would come first.
 */
const groups = [
  group('urea', { gst_rate: 5, sku: 'U10', hsn: '3102' }),
  group('neem', { ingredients: ['AZADIRACHTIN'], company_name: 'BIO' }),
  group('zinc', { sku: 'U9', category: 'f' }),
];

const choices = { company: '', technical: '', q: '', sort: 'name' };

// Neem has no code and comes last in both directions. With `-gst,name`, neem and zinc tie at 18
// and the name decides; by category, urea and neem both have none and keep their given order.
test.each([
  [{}, ['neem', 'urea', 'zinc']],
  [{ sort: '-gst,name' }, ['neem', 'zinc', 'urea']],
  [{ sort: 'code' }, ['zinc', 'urea', 'neem']],
  [{ sort: '-code' }, ['urea', 'zinc', 'neem']],
  [{ sort: 'category' }, ['zinc', 'urea', 'neem']],
  [{ q: 'azadir' }, ['neem']],
  [{ q: '3102' }, ['urea']],
  [{ company: 'ACME AGRO', sort: '-name' }, ['zinc', 'urea']],
  [{ company: 'GONE' }, []],
])('%o', (changes, ids) => {
  const lines = groupLines(
    groups,
    [{ id: 'f', name: 'FERTILISERS' }],
    { ...choices, ...changes },
    groupColumns,
  );
  expect(lines.map(({ id }) => id)).toEqual(ids);
});

test('a company that no group has any more can still be seen as the choice', () => {
  expect(filterOptions(['BIO', '', 'ACME', 'BIO'], 'GONE').map(({ label }) => label)).toEqual([
    '* All',
    'ACME',
    'BIO',
    'GONE',
  ]);
});
