/*
 * Checks which items the choices let through, which name a product gets, and how the finished list
 * is grouped and ordered. The first two share one sample item, changed by spreading other fields
 * over it.
 */
import { expect, test } from 'vitest';
import type { ReportLine } from '~/kit/report/report-view';
import { buildItemList, itemListName, matchesItemListFilter } from './item-lists';

/**
 * The blank product name and the padded company name are deliberate: the first must count as no
 * name at all, the second must match 'IFFCO' once trimmed.
 */
const item = {
  name: 'Urea 45 kg',
  entry_type: 'ITEM',
  group: 'g1',
  product_name: ' ',
  company_name: ' IFFCO ',
  category: 'c1',
};
const all = { category: '', company: [], group: [] };

test.each([
  [{}, all, true],
  [{ entry_type: 'ADD' }, all, false],
  [{}, { ...all, category: 'c2' }, false],
  [{}, { ...all, company: ['IFFCO', 'X'], group: ['g1'] }, true],
  [{ company_name: null }, { ...all, company: ['IFFCO'] }, false],
])('an item with %o passes %o: %s', (fields, search, passes) => {
  expect(matchesItemListFilter({ ...item, ...fields }, search)).toBe(passes);
});

test('a product is called by its own name, its group’s or the item’s', () => {
  const groups = new Map([['g1', 'Urea']]);
  expect(itemListName({ ...item, product_name: 'Neem urea' }, groups)).toBe('Neem urea');
  expect(itemListName(item, groups)).toBe('Urea');
  expect(itemListName(item, new Map())).toBe('Urea 45 kg');
});

test('companies stand by name, the unknown one last, their items by name, packing and id', () => {
  const line = (id: string, name: string, company: string, packing = ''): ReportLine => ({
    kind: 'line',
    id,
    item: id,
    name,
    text: { company, packing },
    figures: {},
  });
  // Ids 1, 2 and 3 share a name and a company. The empty packing of 1 and 2 sorts before '1 kg',
  // and the id decides between those two.
  const lines = [
    line('4', 'b', ''),
    line('3', 'b', 'Z', '1 kg'),
    line('2', 'b', 'Z'),
    line('1', 'b', 'Z'),
    line('5', 'a', 'B'),
  ];
  const view = buildItemList(lines, { sort: '', q: '' }, { sortKeys: [], table: {}, byCompany: true });
  expect(view.rows.map(row => (row.kind === 'group' ? row.label : row.id))).toEqual([
    ...['B', '5'],
    ...['Z', '1', '2', '3'],
    ...['* Unknown', '4'],
  ]);
});
