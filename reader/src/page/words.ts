import { median } from '../median';
import type { ReadCharacter, TextPiece } from '../text/read-text';
import type { Point } from '../text/rectangle';

/** Characters that stand together, where the photo has them. */
export interface Word {
  characters: ReadCharacter[];
  left: Point;
  right: Point;
  height: number;
  /** Of the piece of text that it was read in. */
  angle: number;
  pieceWidth: number;
}

/**
 * The recogniser leaves blanks out, and reads two cells as one. Where characters stand further apart than their widths
 * ask for, there is a gap. In steps from one character to the next.
 */
const GAP = 0.65;
const WIDE = /[mwMW%@]/;
const NARROW = /[iljtfrI.,:;'!()/-]/;

export function wordsOf({ at, characters }: TextPiece): Word[] {
  const printed = characters.filter(({ text }) => !isBorder(text));
  const steps = printed.slice(1).map(({ place }, index) => place - (printed[index]?.place ?? 0));
  const step = median(steps) || at.height / at.width / 2;
  const groups: ReadCharacter[][] = [];
  let [before, last, wasBlank] = [Number.NEGATIVE_INFINITY, '', false];
  for (const character of characters) {
    if (isBorder(character.text)) {
      wasBlank = true;
      continue;
    }
    const distance = (character.place - before) / step;
    if (wasBlank || distance > GAP + (widthOf(last) + widthOf(character.text)) / 2) groups.push([]);
    groups.at(-1)?.push(character);
    [before, last, wasBlank] = [character.place, character.text, false];
  }
  const [cos, sin] = [Math.cos(at.angle), Math.sin(at.angle)];
  const pointAt = (place: number): Point => {
    const along = (place - 0.5) * at.width;
    return { x: at.centre.x + along * cos, y: at.centre.y + along * sin };
  };
  return groups.map(group => ({
    characters: group,
    left: pointAt((group[0]?.place ?? 0) - step / 2),
    right: pointAt((group.at(-1)?.place ?? 1) + step / 2),
    height: at.height,
    angle: at.angle,
    pieceWidth: at.width,
  }));
}

function widthOf(text: string): number {
  return WIDE.test(text) ? 1.4 : NARROW.test(text) ? 0.8 : 1;
}

/** A ruled line between two cells is read as an upright stroke. */
function isBorder(text: string): boolean {
  return text === ' ' || text === '|';
}
