import type { TextPiece } from '../src/text/read-text';
import type { PrintedText } from './draw-bill';

/** Of the letters' size, from one to the next. */
const STEP = 0.55;

/** The texts of a drawn bill as the recogniser would give them, had it read each to the letter. */
export function typeset(texts: PrintedText[]): TextPiece[] {
  return texts.map(({ x, y, words, anchor, size }) => {
    const width = words.length * STEP * size;
    const left = anchor === 'end' ? x - width : anchor === 'middle' ? x - width / 2 : x;
    return {
      at: { centre: { x: left + width / 2, y: y - size * 0.35 }, width, height: size * 1.3, angle: 0 },
      characters: [...words].map((text, index) => ({
        text,
        certainty: 0.99,
        other: '',
        twin: 0,
        blank: 0,
        place: (index + 0.5) / words.length,
      })),
    };
  });
}
