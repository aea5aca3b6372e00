import { expect, test } from 'vitest';
import type { TextPiece } from '../text/read-text';
import { findWords } from './words';

/** As the recogniser gives a text: without blanks, but with some doubt where they are, and wide cells far apart. */
function recognised(text: string): TextPiece {
  const characters = [...text].flatMap((character, index) => {
    if (character === ' ' || character === '~') return [];
    const blank = text[index - 1] === ' ' ? 0.03 : 0.0005;
    const place = (index + 0.5) / text.length;
    return { text: character, certainty: 0.99, other: '', twin: 0, blank, place };
  });
  return { at: { centre: { x: 0, y: 0 }, width: text.length * 9, height: 20, angle: 0 }, characters };
}

test.each([
  ['RUBBER GLOVES HEAVY DUTY 1 PAIR', ['RUBBER', 'GLOVES', 'HEAVY', 'DUTY', '1', 'PAIR']],
  ['Bill no. F-12', ['Bill', 'no.', 'F-12']],
  ['12~~~~Urea', ['12', 'Urea']],
  ['4~~~~S', ['4', 'S']],
  ['9.0037272.45', ['9.00', '37272.45']],
  ['1.784.72', ['1.784.72']],
])('%s is read as its words', (text, words) => {
  const found = findWords([recognised(text)]);
  expect(found.map(({ characters }) => characters.map(character => character.text).join(''))).toEqual(words);
});
