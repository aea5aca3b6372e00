import { expect, test } from 'vitest';
import { drawBill } from '../../testing/draw-bill';
import { LAYOUTS, termsOf } from '../../testing/layouts';
import { Random } from '../../testing/random';
import { makeSupplierBill } from '../../testing/supplier-bill';
import { typeset } from '../../testing/typeset';
import type { TextPiece } from '../text/read-text';
import { readBill } from './read-bill';

const WITH_BATCHES = LAYOUTS.filter(({ name }) => /^batch|batches/.test(name));

/** What a bill says whose batches are read so; the sign before a "?" could as well be the one that looks like it. */
function readBatches(layout: (typeof LAYOUTS)[number], batches: string[]): string[] {
  const billed = makeSupplierBill(new Random(5), batches.length, termsOf(layout));
  const lines = billed.lines.map((line, index) => ({ ...line, batch: batches[index] ?? '' }));
  const pieces = typeset(drawBill({ ...billed, lines }, layout).texts).map(withDoubts);
  return readBill([pieces], { shopGstin: '' }).lines.map(({ batch, other_batch: other }) =>
    other ? `${batch} or ${other}` : batch,
  );
}

function withDoubts(piece: TextPiece): TextPiece {
  const { characters } = piece;
  return {
    ...piece,
    characters: characters.flatMap((character, index) => {
      if (character.text === '?') return [];
      const isDoubtful = characters[index + 1]?.text === '?';
      return isDoubtful ? { ...character, certainty: 0.6, twin: 0.35 } : character;
    }),
  };
}

test.each(WITH_BATCHES)('O and 0, I and 1 in a batch are as in the others of the bill: $name', layout => {
  expect(readBatches(layout, ['K0?1043', 'KT2210', 'KR5587', 'KT7205', 'KLO?115'])).toEqual([
    'KO1043',
    'KT2210',
    'KR5587',
    'KT7205',
    'KL0115',
  ]);
  expect(readBatches(layout, ['24I?0017', '25K1010', '24M3301'])).toEqual(['24I0017', '25K1010', '24M3301']);
});

test.each(WITH_BATCHES)('where nothing tells them apart, both readings are told: $name', layout => {
  expect(readBatches(layout, ['B0?5234', '77/120', '10011001'])).toEqual([
    'B05234 or BO5234',
    '77/120',
    '10011001',
  ]);
});
