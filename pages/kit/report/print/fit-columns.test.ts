/*
 * Checks which paper, type size and column widths fitPrintColumns picks for typical tables. The
 * column helper pairs a column with its printed texts, and most cases add a growing number of
 * equal amounts until the fit has to give way. Without a print font the widths are estimates by
 * character, so the expected numbers depend on those estimates and on the paper's measures.
 */
import { expect, test } from 'vitest';
import { fitPrintColumns, type MeasuredColumn, textWidth } from './fit-columns';
import type { PrintColumn } from './print-model';

const name = column(
  'name',
  { kind: 'text', fill: true, minEm: 14, maxEm: 30 },
  'Sri Venkateswara Fertilisers',
);
/**
 * Each takes 9.08 em: 8.21 for the text, 2% more, 0.7 of spacing, rounded up.
 */
const figures = (count: number) =>
  Array.from({ length: count }, (_, place) => column(`f${place}`, { kind: 'figure' }, '12,34,56,789.00'));

// The name wants 16.85 em. With five amounts that makes 62.25, too much for the 61.1 em of an
// upright line at 9 points but not for the 64.7 at 8.5. Twenty amounts exceed even the smallest
// type, which leaves the fallback of 6 points.
test.each([
  [3, 'portrait', 9],
  [5, 'portrait', 8.5],
  [7, 'landscape', 9],
  [8, 'landscape', 8.5],
  [20, 'landscape', 6],
])('a name and %d amounts print in %s at %d points', (count, orientation, fontSize) => {
  expect(fitPrintColumns([name, ...figures(count)])).toMatchObject({ orientation, fontSize });
});

// The name wants 33.75 em on one line. Beside nine amounts (81.72 em) half of that still fits the
// 99.57 em of a turned sheet at 8 points, so it wraps there.
test.each([
  [4, 'landscape', 9],
  [6, 'landscape', 9],
  [9, 'landscape', 8],
])(
  'long names and %d amounts print in %s at %d points: names wrap before the type gets small',
  (count, orientation, fontSize) => {
    const long = column(
      'name',
      { kind: 'text', fill: true },
      'Sri Lakshmi Venkateswara Fertilizers and Pesticides, Guntur',
    );
    const fit = fitPrintColumns([long, ...figures(count)]);
    expect(fit).toMatchObject({ orientation, fontSize, tearsWords: false });
  },
);

test('the sheet stays upright where only some names take two lines', () => {
  const short = Array.from({ length: 6 }, () => 'Ravi Traders');
  const long = Array.from({ length: 3 }, () => 'Sri Lakshmi Venkateswara Fertilizers and Pesticides, Guntur');
  const names = {
    column: column('name', { kind: 'text', fill: true }, '').column,
    values: [...short, ...long],
  };
  // One line for nearly all names needs 70.07 em, over the 68.74 of an upright sheet at 8 points.
  // The short names let the column make do with 16.88 em, 53.2 in all.
  expect(fitPrintColumns([names, ...figures(4)])).toMatchObject({ orientation: 'portrait', fontSize: 8 });
});

test('figures keep their width, texts share what is left, and room over widens figures up to their comfort', () => {
  const place = column('place', { kind: 'text' }, 'Vijayawada, Krishna District');
  const amount = column('amount', { kind: 'figure', comfortEm: 12 }, '100.00');
  const fit = fitPrintColumns([name, place, amount]);
  expect(fit).toMatchObject({ orientation: 'portrait', fontSize: 9, lineWidth: 61.1 });
  expect(fit.widths.name).toBeUndefined();
  expect(fit.widths.place).toBeCloseTo(16.4, 0);
  expect(fit.widths.amount).toBe(12);
});

test('no name takes two lines beside a column that has room left over', () => {
  const maker = column('maker', { kind: 'text', maxEm: 11 }, 'Coromandel Crop Protection');
  const { widths } = fitPrintColumns([column('item', { kind: 'text', fill: true }, 'Urea 45kg'), maker]);
  // Spare room lifts the column beyond its maxEm of 11, to about 15.7 em.
  expect(widths.maker).toBeGreaterThan(textWidth(undefined)('Coromandel Crop Protection', false));

  // A group's label runs on over the texts after it: it takes nothing of their room.
  const item = {
    ...column('item', { kind: 'text', fill: true }),
    labels: ['03-05-2025  Ca.Sales 34,448.07 GST 6,200.68 · Cr.Sales 1,068.52 GST 192.32'],
  };
  // The label is some 41 em wide; 18 of them run over this column, so only the other 23 count for
  // the item.
  const party = column('party', { kind: 'text', maxEm: 18 }, 'Yalamanchili Koteswara Rao, Pedakakani');
  expect(fitPrintColumns([item, party, ...figures(1)])).toMatchObject({
    orientation: 'portrait',
    fontSize: 9,
  });
});

test('amounts leave long names the room for two lines', () => {
  const long = column(
    'name',
    { kind: 'text', fill: true },
    'Sri Lakshmi Venkateswara Fertilizers and Pesticides, Guntur',
  );
  const quantities = Array.from({ length: 13 }, (_, place) =>
    column(`q${place}`, { kind: 'figure' }, '1,234'),
  );
  const { lineWidth, widths } = fitPrintColumns([long, ...quantities]);
  // The filling column has no entry in widths, so what the others leave of the line is the name's
  // width.
  const room = lineWidth - Object.values(widths).reduce((sum, width) => sum + width, 0);
  expect(room).toBeGreaterThan(textWidth(undefined)('Fertilizers and Pesticides, Guntur', false));
});

test('no word is torn while there is room', () => {
  const kinds = column('kind', { kind: 'text', minEm: 4, maxEm: 30 }, 'Returns', 'Purchases of fertilisers');
  const amounts = figures(4);
  const { widths } = fitPrintColumns([name, kinds, ...amounts]);
  // The longest word decides here, not minEm: 6.38 em, 2% more and 0.7 of spacing make about 7.2.
  expect(widths.kind).toBeGreaterThan('fertilisers'.length * 0.58);
});

test('a column that has room for its texts holds them on one line', () => {
  const text = '37-Andhra Pradesh';
  const { widths } = fitPrintColumns([name, column('place', { kind: 'text' }, text, text)], {
    family: 'x',
    advance: 0.6,
  });
  // Taking off the cell spacing leaves 10.25 em for 10.2 em of text; the difference is the slack
  // against rounding down.
  expect((widths.place ?? 0) - 0.7).toBeGreaterThan(text.length * 0.6);
});

test('with a print font every character has its width', () => {
  const number = column('a', { kind: 'code' }, '1,000.00');
  const { widths } = fitPrintColumns([number], { family: 'x', advance: 0.5 });
  // Eight characters of 0.5 em make 4; 2% more and 0.7 of spacing give 4.78.
  expect(widths.a).toBe(4.78);
});

/**
 * Has to stay a function declaration: the constants at the top call it while the module loads.
 */
function column(key: string, more: Partial<PrintColumn>, ...values: string[]): MeasuredColumn {
  return { column: { key, title: key, kind: 'text', value: () => '', ...more }, values };
}
