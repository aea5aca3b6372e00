import { expect, test } from 'vitest';
import { withoutNumbers } from './serial-numbers';

test.each([
  [
    ['1UREA', '2DAP', '3 POTASH', 'ZINC'],
    ['UREA', 'DAP', 'POTASH', 'ZINC'],
  ],
  [
    ['19:19:19', '20:20:0:13', 'UREA'],
    ['19:19:19', '20:20:0:13', 'UREA'],
  ],
])('the names %j are %j without the numbers of their lines', (printed, names) => {
  const word = { characters: [], certainty: 1, left: 0, right: 100, y: 0, height: 10 };
  const lines = printed.map(name => [
    { y: 0, height: 10, words: name.split(' ').map(text => ({ ...word, text })) },
  ]);
  const found = withoutNumbers(lines).map(([line]) => line?.words.map(({ text }) => text).join(' '));
  expect(found).toEqual(names);
});
