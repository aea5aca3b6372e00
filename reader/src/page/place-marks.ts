import type { TextPiece } from '../text/read-text';
import type { PlacedWord } from './level';
import type { Word } from './words';

/** Where a mark of the pen stands on the flat page. */
export interface PlacedMark {
  x: number;
  y: number;
}

/** What is no word bends nothing: it lies beside the nearest one as it does on the photo. */
export function placeMarks(marks: TextPiece[], words: Word[], placed: PlacedWord[]): PlacedMark[] {
  return marks.flatMap(({ at: { centre } }) => {
    let nearest: { distance: number; mark: PlacedMark } | undefined;
    for (const [index, { left, right, angle }] of words.entries()) {
      const word = placed[index];
      const middle = { x: (left.x + right.x) / 2, y: (left.y + right.y) / 2 };
      const aside = centre.x - middle.x;
      const below = centre.y - middle.y - Math.tan(angle) * aside;
      const distance = Math.hypot(aside, 2 * below);
      if (!word || (nearest && nearest.distance <= distance)) continue;
      const mark = { x: (word.left + word.right) / 2 + aside, y: word.y + below };
      nearest = { distance, mark };
    }
    return nearest ? [nearest.mark] : [];
  });
}
