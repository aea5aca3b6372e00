import { expect, test } from 'vitest';
import type { TextPiece } from '../text/read-text';
import { findWords } from './words';

/** Places come in steps of the recogniser, a little more than two for each letter; blanks it leaves out. */
function typewritten(text: string): TextPiece {
  const width = text.length * 2.4;
  const characters = [...text].flatMap((character, index) =>
    character === ' '
      ? []
      : {
          text: character,
          certainty: 0.99,
          other: '',
          twin: 0,
          place: Math.round((index + 0.5) * 2.4) / width,
        },
  );
  return { at: { centre: { x: 0, y: 0 }, width: width * 4, height: 20, angle: 0 }, characters };
}

test('letters that all have the same room make whole words, and what stands apart is apart', () => {
  const lines = [
    'Bill no. F-12',
    'Fertilisers, Krishna district',
    'Rupees Eight Thousand Three Hundred Only',
  ];
  const words = findWords(lines.map(typewritten)).map(({ characters }) =>
    characters.map(({ text }) => text).join(''),
  );
  expect(words).toEqual(lines.join(' ').split(' '));
});
