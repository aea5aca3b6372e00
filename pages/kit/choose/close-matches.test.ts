import { expect, test } from 'vitest';
import { closeFirst } from './close-matches';
import { indexOptions, rankOptions } from './fuzzy-search';

const ACCOUNTS = [
  { label: 'Kalpataru Enterprises, Sattenapalle', keywords: 'NPS 9848022338' },
  { label: 'Godavari Seeds', description: 'Tadepalligudem' },
  { label: 'K.V. Rao & Sons', description: 'Guntur' },
  { label: 'Ravi Kumar', description: 'Guntur', keywords: 'M/s Ravi Traders' },
  { label: 'Hanumantha Rao', description: 'Amaravathi' },
  { label: 'Bandaru Srinivasa Rao' },
];
const ITEMS = [
  { label: 'Chakra Chlorpyriphos 20% EC 1ltr' },
  { label: 'Chakra Imidacloprid 17.8% SL 1ltr' },
  { label: 'Glyphosate 41% SL 1ltr' },
  { label: 'Urea 46% N 45kg' },
  { label: 'Urea 46% N 5kg' },
];

test.each([
  ['New Person', ACCOUNTS, []],
  ['TDS', ACCOUNTS, []],
  ['Srinu', ACCOUNTS, []],
  ['ravi', ACCOUNTS, ['Ravi Kumar']],
  ['guntur rav', ACCOUNTS, ['Ravi Kumar']],
  ['kv rao', ACCOUNTS, ['K.V. Rao & Sons']],
  ['98480', ACCOUNTS, ['Kalpataru Enterprises, Sattenapalle']],
  // A typed text doesn't match from the end of one name into the next.
  ['kumarm', ACCOUNTS, []],
  ['DAP', ITEMS, []],
  ['chlor 20ec', ITEMS, ['Chakra Chlorpyriphos 20% EC 1ltr']],
  ['glypho 41sl', ITEMS, ['Glyphosate 41% SL 1ltr']],
  ['imida 17.8', ITEMS, ['Chakra Imidacloprid 17.8% SL 1ltr']],
  ['urea 45 kg', ITEMS, ['Urea 46% N 45kg']],
  ['kg', ITEMS, []],
])('whoever types "%s" means nothing but what begins so', (query, options, labels) => {
  const found = closeFirst(rankOptions(indexOptions(options), query), query);
  expect(found.options.slice(0, found.close).map(({ label }) => label)).toEqual(labels);
});

test('what only has the letters comes after every close match, however well it ranks', () => {
  const options = ['Sura Kumar', 'Kumar, Ravi'].map(label => ({ label }));
  const ranked = rankOptions(indexOptions(options), 'ra ku');
  expect(ranked).toEqual(options);
  expect(closeFirst(ranked, 'ra ku')).toEqual({ options: options.toReversed(), close: 1 });
});

test('what comes last still stands before what only has the letters', () => {
  const [sales, marsala, salim] = [
    { label: 'Sales', ranks: { whole: 2, begun: 2, later: 2 } },
    { label: 'Marsala' },
    { label: 'Salim Khan' },
  ];
  const ranked = rankOptions(indexOptions([sales, marsala, salim]), 'sal');
  expect(closeFirst(ranked, 'sal')).toEqual({ options: [salim, sales, marsala], close: 2 });
});
