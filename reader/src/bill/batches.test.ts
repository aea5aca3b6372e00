import { expect, test } from 'vitest';
import { drawBill } from '../../testing/draw-bill';
import { LAYOUTS, termsOf } from '../../testing/layouts';
import { Random } from '../../testing/random';
import { makeSupplierBill } from '../../testing/supplier-bill';
import { HEADING, LINES, read } from '../../testing/typed-bill';
import { typeset } from '../../testing/typeset';
import { readBill } from './read-bill';

const WITH_BATCHES = LAYOUTS.filter(({ name }) => /^batch|batches/.test(name));

/** Signs that were read so and could as well be the ones that look like them. */
const DOUBTFUL: Readonly<Record<string, string>> = { ø: '0', ö: 'O', ï: 'I', š: '5', ß: '8' };

function readBatches(layout: (typeof LAYOUTS)[number], batches: string[]): string[] {
  const billed = makeSupplierBill(new Random(5), batches.length, termsOf(layout));
  const lines = billed.lines.map((line, index) => ({ ...line, batch: batches[index] ?? '' }));
  const pieces = typeset(drawBill({ ...billed, lines }, layout).texts).map(piece => ({
    ...piece,
    characters: piece.characters.map(character => {
      const text = DOUBTFUL[character.text];
      return text ? { ...character, text, certainty: 0.6, twin: 0.35 } : character;
    }),
  }));
  return readBill([pieces], { shopGstin: '' }).lines.map(({ batch, other_batch: other }) =>
    other ? `${batch} or ${other}` : batch,
  );
}

test.each(WITH_BATCHES)(
  'O and 0, I and 1, S and 5, B and 8 in a batch are as in the others of the bill: $name',
  layout => {
    expect(readBatches(layout, ['Kø1043', 'KT2210', 'KR5587', 'KT7205', 'KLö115'])).toEqual([
      'KO1043',
      'KT2210',
      'KR5587',
      'KT7205',
      'KL0115',
    ]);
    expect(readBatches(layout, ['ø/1885', 'ø/3751', 'ø/9321'])).toEqual(['O/1885', 'O/3751', 'O/9321']);
    expect(readBatches(layout, ['24ï0017', '25K1010', '24M3301'])).toEqual(['24I0017', '25K1010', '24M3301']);
    expect(readBatches(layout, ['šC41150', 'HT7190', 'ßX2233'])).toEqual(['SC41150', 'HT7190', 'BX2233']);
  },
);

test.each(WITH_BATCHES)('where nothing tells them apart, both readings are told: $name', layout => {
  expect(readBatches(layout, ['Bø5234', '77/120', '10011001'])).toEqual([
    'B05234 or BO5234',
    '77/120',
    '10011001',
  ]);
});

test.each([
  ['HT72537/11-28', 'HT72537', '2028-11', ''],
  ['AB/12/03-2028', 'AB/12', '2028-03', ''],
  ['KA1107 Nov-27', 'KA1107', '2027-11', ''],
  // A batch of the year 2024-25.
  ['24-25/118', '', '', 'Unclear on the photo: expiry date.'],
])('"%s" under "Batch/Exp" is a batch and a date, if it has one', (cell, batch, expiry, note) => {
  const lines = LINES.map(line => line.with(2, cell));
  const [line] = read({
    heading: HEADING.with(2, 'Batch/Exp'),
    lines,
    places: [30, 80, 290, 410, 490, 590],
  }).lines;
  expect([line?.batch, line?.expiry_date, line?.note]).toEqual([batch, expiry, note]);
});
