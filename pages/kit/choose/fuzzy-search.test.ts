import { runAtOnce } from '@zarvo/values/steps';
import { expect, test } from 'vitest';
import {
  areOnlySimilar,
  indexOptions,
  makeMatcher,
  matchScore,
  normalizeSearchText,
  rankOptions,
  rowMatcher,
} from './fuzzy-search';

function find(query: string, ...labels: string[]): string[] {
  const options = labels.map(label => ({ label }));
  return rankOptions(indexOptions(options), query).map(option => option.label);
}

test.each([
  ['Café', 'cafe'],
  ['M/s. Ram-Traders', 'm s ram traders'],
  ['  ... ', ''],
  ['Ⅳ  ﬁne', 'iv fine'],
])('"%s" is searched as "%s"', (text, normalized) => {
  expect(normalizeSearchText(text)).toBe(normalized);
});

test.each([
  ['ram traders', 'ram traders', 0],
  ['ram traders', 'ram', 100.08],
  ['ram traders', 'traders', 200.04],
  ['ram traders', 'aders', 300.06],
  ['ram traders', 'rtd', 405],
  ['sri ram traders', 'ram', 200.04],
  ['102', '12', 401],
  ['rxxxxxtxxxxxd', 'rtd', Number.POSITIVE_INFINITY],
  ['ram', 'mar', Number.POSITIVE_INFINITY],
])('in "%s" the query "%s" scores %d', (text, query, score) => {
  expect(matchScore(text, query)).toBeCloseTo(score, 6);
});

test('a prefix comes before a word start, whatever the order of the list, and equals keep theirs', () => {
  expect(find('ram', 'Sri Ram', 'Rama', 'Ramu', 'Gopal')).toEqual(['Rama', 'Ramu', 'Sri Ram']);
  expect(find('-/-', 'B', 'A')).toEqual(['B', 'A']);
});

test('words are found in any order, but after every match of the whole query', () => {
  expect(find('traders ram', 'Ram Traders', 'New Traders Ram')).toEqual(['New Traders Ram', 'Ram Traders']);
  expect(find('traders gopal', 'Ram Traders')).toEqual([]);
  const bags = ['Urea 46% N 50kg', 'Urea 46% N 25kg', 'Urea 46% N 45kg'];
  expect(find('urea 45', ...bags)).toEqual(['Urea 46% N 45kg', 'Urea 46% N 50kg', 'Urea 46% N 25kg']);
});

test('a label beats a keyword, and a keyword a description', () => {
  const options = [
    { label: 'A', description: 'Delhi' },
    { label: 'B', keywords: 'Delhi' },
    { label: 'Delhi' },
  ];
  expect(rankOptions(indexOptions(options), 'delhi').map(option => option.label)).toEqual([
    'Delhi',
    'B',
    'A',
  ]);
});

test.each([
  ['12', ['1 2'], false],
  ['12', [102], false],
  ['1/2', ['1 2'], true],
  ['', [null], true],
  ['rtd delhi', ['Ram Traders', 'New Delhi'], true],
  ['rtd mumbai', ['Ram Traders', 'New Delhi'], false],
  // Not across the end of one text and the start of the next.
  ['tradersnew', ['Ram Traders', 'New Delhi'], false],
])('the matcher of "%s" on %j answers %s', (query, texts, matches) => {
  expect(makeMatcher(query)(...texts)).toBe(matches);
  const matchRows = rowMatcher((row: { texts: string[] }) => row.texts);
  const rows = [{ texts: texts.map(text => String(text ?? '')) }];
  expect(rows.filter(matchRows(query))).toEqual(matches ? rows : []);
});

test.each([
  ['urea', ['Urea 45kg', 'Neem-coated Urea'], false],
  ['urea 45', ['Urea 45kg'], false],
  ['potash', ['Muriate of Potash'], false],
  ['', ['Urea 45kg', 'Muriate of Potash', 'Neem-coated Urea'], false],
  // Nothing holds this; only then do letters apart from each other count.
  ['mrt', ['Muriate of Potash'], true],
  ['neem seeds', [], false],
])('Find shows for "%s" the rows that hold it', (query, names, onlySimilar) => {
  const rows = ['Urea 45kg', 'Muriate of Potash', 'Neem-coated Urea'].map(name => ({ name }));
  const filter = rowMatcher((row: { name: string }) => [row.name])(query);
  const atOnce = (listed: typeof rows) => listed.filter(filter);
  const inSteps = (listed: typeof rows) => runAtOnce(filter.inSteps(listed));
  for (const findIn of [atOnce, inSteps]) {
    const found = findIn(rows.map(row => ({ ...row })));
    expect([found.map(({ name }) => name), areOnlySimilar(found, query)]).toEqual([names, onlySimilar]);
  }
});

test.each([
  ['20-20', ['Fact 20-20-0-13']],
  ['P-95', ['P-95']],
  // No line has it as it was typed: then its parts count, and the screen says so.
  ['fact-13', ['Fact 20-20-0-13'], true],
  ['12-10', ['Bill of October']],
  ['12/10/25', ['Bill of October']],
  ['12-10-', ['Bill of October']],
  ['12-10-202', ['Bill of October']],
  ['12-10-24', []],
  ['10.2025', ['Bill of October']],
  ['13-10', []],
  ['2025', ['Paid in 2025']],
  ['10', ['Chlorpyrifos 20% Ec 20 x 10']],
])(
  'what is typed without a blank belongs together, and only a date finds dates: "%s"',
  (query, names, isSimilar = false) => {
    const rows = [
      { name: 'Fact 20-20-0-13', date: '' },
      { name: 'Chlorpyrifos 20% Ec 20 x 10', date: '' },
      { name: 'P-95', date: '2026-01-31' },
      { name: 'Paid in 2025', date: '' },
      { name: 'P 5 of 95', date: '' },
      { name: 'Bill of October', date: '2025-10-12' },
    ];
    const found = rows.filter(rowMatcher(({ name, date }: (typeof rows)[number]) => [name, date])(query));
    expect(found.map(({ name }) => name)).toEqual(names);
    expect(areOnlySimilar(found, query)).toBe(isSimilar);
  },
);
