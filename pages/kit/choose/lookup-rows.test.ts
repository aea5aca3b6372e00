/*
 * Checks which row a typed text means, how wide the columns must be and where the panel stands.
 * The row cases run through indexing, ranking and closeFirst before naturalRow, so a change in any
 * of these can break them. The others pass plain values, without a page.
 */
import { expect, test } from 'vitest';
import { closeFirst } from './close-matches';
import { indexOptions, rankOptions } from './fuzzy-search';
import { placeLookupPanel } from './lookup-placement';
import { lookupColumnsWidth, naturalRow } from './lookup-rows';

const people = [
  { value: '1', label: 'Ramesh', description: 'R1', keywords: 'R2' },
  { value: '2', label: 'Ram', description: 'R2' },
  { value: '3', label: 'Sita', description: 'Ram' },
];

// “RAM” equals one label and Sita's description: two rows are named, so row 0 is taken. With free
// text, descriptions don't count.
test.each([
  ['the best match', 'ra', false, false, 0],
  ['the only equal name', 'ram', true, false, 0],
  ['the first of two equal texts', 'RAM', false, false, 0],
  ['a code that stands behind another’s keyword', 'r2', false, false, 1],
  ['nothing where the name itself is kept', 'ra', true, false, -1],
  ['the best match where that is preferred', 'ra', true, true, 0],
  ['nothing without a text', '.', false, false, -1],
  ['nobody who only has its letters', 'rmsh', false, true, -1],
])('a typed text means %s', (_, text, freeText, prefersMatch, row) => {
  const found = closeFirst(rankOptions(indexOptions(people), text), text);
  expect(naturalRow(found, text, { freeText, prefersMatch })).toBe(row);
});

test('the columns need their own widths, gaps and edges', () => {
  const widths = ['minmax(0,1fr)', '9rem', '10.5rem', 'minmax(8.5rem, 1fr)'].map(width => ({ width }));
  // 10 for the first column, which names no rem, + 9 + 10.5 + 8.5, then three gaps of 0.5 and 1
  // for the edges.
  expect(lookupColumnsWidth(widths)).toBe(40.5);
});

const space = {
  input: { top: 100, bottom: 120, left: 20, width: 200 },
  windowWidth: 1200,
  windowHeight: 800,
  visibleHeight: 800,
  panelWidth: 720,
  rowHeight: 24,
  frameHeight: 48,
  phone: false,
};

// All 14 rows need 14 × 24 + 48 = 384 pixels. The low window leaves 280 below the input, still
// more than the 100 above, so floor((280 − 48 − 8) / 24) = 9 rows stand below.
test.each([
  ['under the input', {}, { left: 20, width: 720, top: 122, rows: 14 }],
  [
    'inside the right edge',
    { input: { ...space.input, left: 900 } },
    { left: 472, width: 720, top: 122, rows: 14 },
  ],
  [
    'above an input near the bottom',
    { input: { ...space.input, top: 600, bottom: 620 } },
    { left: 20, width: 720, bottom: 202, rows: 14 },
  ],
  [
    'with the rows that fit a low window',
    { windowHeight: 400, visibleHeight: 400 },
    { left: 20, width: 720, top: 122, rows: 9 },
  ],
  [
    'with three rows at least over an on-screen keyboard',
    { phone: true, windowWidth: 360, visibleHeight: 200, rowHeight: 36 },
    { left: 8, width: 344, bottom: 702, rows: 3 },
  ],
])('the panel stands %s', (_, change, placement) => {
  expect(placeLookupPanel({ ...space, ...change })).toEqual(placement);
});
