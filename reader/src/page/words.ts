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
  /** Where its piece of text begins. */
  isFirst: boolean;
}

/**
 * The recogniser hardly ever reads a blank, but where there is one, it takes it for this likely at least. The further
 * characters stand apart, the less it takes: two cells are read as one at times, with hardly a blank between them.
 */
const BLANK_FROM = 0.029;
const LEAST_LIKELY = 0.002;
/** This makes a blank e times as likely; in steps from one character to the next, beyond their widths. */
const FURTHER = 0.6;
/** These have white at their side: "38.7%" and "MH-4455" are whole. */
const AIRY = /[-.,:/]/;
const BLANK_BEHIND_AIRY = 0.053;
/** Of the text's height: two characters alone may stand in two cells. */
const WIDEST_STEP = 0.8;
const WIDE = /[mwMW%@]/;
const NARROW = /[iljtfrI.,:;'!()/-]/;

export function findWords(pieces: TextPiece[]): Word[] {
  return pieces.flatMap(wordsOf);
}

function wordsOf({ at, characters }: TextPiece): Word[] {
  const height = at.height / at.width;
  const step = Math.min(stepOf(characters) || height / 2, WIDEST_STEP * height);
  const groups: ReadCharacter[][] = [];
  let [before, last, wasBlank] = [Number.NEGATIVE_INFINITY, '', false];
  for (const character of characters) {
    if (isBorder(character.text)) {
      wasBlank = true;
      continue;
    }
    const beyond = (character.place - before) / step - (widthOf(last) + widthOf(character.text)) / 2;
    const blank = (character.blank + LEAST_LIKELY) * Math.exp(beyond / FURTHER);
    if (wasBlank || blank > (AIRY.test(last) ? BLANK_BEHIND_AIRY : BLANK_FROM)) groups.push([]);
    groups.at(-1)?.push(character);
    [before, last, wasBlank] = [character.place, character.text, false];
  }
  const [cos, sin] = [Math.cos(at.angle), Math.sin(at.angle)];
  const pointAt = (place: number): Point => {
    const along = (place - 0.5) * at.width;
    return { x: at.centre.x + along * cos, y: at.centre.y + along * sin };
  };
  return groups.flatMap(partFigures).map((group, index) => ({
    isFirst: index === 0,
    characters: group,
    left: pointAt((group[0]?.place ?? 0) - step / 2),
    right: pointAt((group.at(-1)?.place ?? 1) + step / 2),
    height: at.height,
    angle: at.angle,
    pieceWidth: at.width,
  }));
}

/** From one character to the next. */
function stepOf(characters: ReadCharacter[]): number {
  const printed = characters.filter(({ text }) => !isBorder(text));
  return median(printed.slice(1).map(({ place }, index) => place - (printed[index]?.place ?? 0)));
}

function widthOf(text: string): number {
  return WIDE.test(text) ? 1.4 : NARROW.test(text) ? 0.8 : 1;
}

/** A ruled line between two cells is read as an upright stroke. */
function isBorder(text: string): boolean {
  return text === ' ' || text === '|';
}

/** Cells of narrow columns: two amounts, a label and its amount, an HSN code and a name. */
const READ_AS_ONE = [
  /^\d{8}(?=[A-Za-z]{2})/,
  // "1.784.72" is one, with its comma read as a point.
  /^(?!\d{1,3}(\.\d\d)*\.\d{3}\.\d\d\D?$)\d[\d,]*\.\d\d(?=\d[\d,]*\.\d\d\D?$)/,
  /^.*[A-Za-z]{2}\W*[:.](?=[-(₹]*\d[\d,]*\.\d\d\)?$)/,
];

/** 9.0037272.45 and Total:38,136.00 */
function partFigures(group: ReadCharacter[]): ReadCharacter[][] {
  const text = group.map(character => character.text).join('');
  const first = READ_AS_ONE.flatMap(pattern => pattern.exec(text)?.[0].length ?? [])[0];
  return first ? [group.slice(0, first), ...partFigures(group.slice(first))] : [group];
}
