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
 * The recogniser leaves blanks out, and reads two cells as one. Where characters stand further apart than their widths
 * ask for, there is a gap. In steps from one character to the next.
 */
const GAP = 0.65;
/** Where all letters have the same room, a blank has it, too. */
const EVEN_GAP = 1.5;
const WIDE = /[mwMW%@]/;
const NARROW = /[iljtfrI.,:;'!()/-]/;

export function findWords(pieces: TextPiece[]): Word[] {
  const isEven = hasEvenPitch(pieces);
  return pieces.flatMap(piece => wordsOf(piece, isEven));
}

function wordsOf({ at, characters }: TextPiece, isEven: boolean): Word[] {
  const step = (isEven ? evenStepOf(characters) : stepOf(characters)) || at.height / at.width / 2;
  const widest = (a: string, b: string) => (isEven ? EVEN_GAP : GAP + (widthOf(a) + widthOf(b)) / 2);
  const groups: ReadCharacter[][] = [];
  let [before, last, wasBlank] = [Number.NEGATIVE_INFINITY, '', false];
  for (const character of characters) {
    if (isBorder(character.text)) {
      wasBlank = true;
      continue;
    }
    const distance = (character.place - before) / step;
    if (wasBlank || distance > widest(last, character.text)) groups.push([]);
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
function stepsOf(characters: ReadCharacter[]): number[] {
  const printed = characters.filter(({ text }) => !isBorder(text));
  return printed.slice(1).map(({ place }, index) => place - (printed[index]?.place ?? 0));
}

function stepOf(characters: ReadCharacter[]): number {
  return median(stepsOf(characters));
}

/** Places are rounded to half a letter in small print; the mean knows better where all steps are the same. */
function evenStepOf(characters: ReadCharacter[]): number {
  const widest = (1 + GAP) * stepOf(characters);
  return mean(stepsOf(characters).filter(step => step < widest));
}

function widthOf(text: string): number {
  return WIDE.test(text) ? 1.4 : NARROW.test(text) ? 0.8 : 1;
}

/** Beside a narrow letter characters stand this much nearer on the mean, in all but the print of typewriters. */
const NEARER = 0.92;
const FEWEST_PAIRS = 20;

/** Many programs print bills in letters that all have the same room: "Bill" would fall apart into "Bi" and "ll". */
function hasEvenPitch(pieces: TextPiece[]): boolean {
  const distances: Record<'narrow' | 'plain', number[]> = { narrow: [], plain: [] };
  for (const { characters } of pieces) {
    const step = stepOf(characters);
    for (const [index, { text, place }] of characters.entries()) {
      const before = characters[index - 1];
      const distance = before ? (place - before.place) / step : Number.POSITIVE_INFINITY;
      const pair = (before?.text ?? '') + text;
      if (distance > 1 + GAP || /[ |]/.test(pair) || WIDE.test(pair)) continue;
      distances[NARROW.test(pair) ? 'narrow' : 'plain'].push(distance);
    }
  }
  const { narrow, plain } = distances;
  return Math.min(narrow.length, plain.length) >= FEWEST_PAIRS && mean(narrow) > NEARER * mean(plain);
}

function mean(values: number[]): number {
  return values.reduce((sum, value) => sum + value, 0) / (values.length || 1);
}

/** A ruled line between two cells is read as an upright stroke. */
function isBorder(text: string): boolean {
  return text === ' ' || text === '|';
}

/** Cells of narrow columns: two amounts, a label and its amount, an HSN code and a name. */
const READ_AS_ONE = [
  /^\d{8}(?=[A-Za-z]{2})/,
  /^\d[\d,]*\.\d\d(?=\d[\d,]*\.\d\d\D?$)/,
  /^.*[A-Za-z]{2}\W*[:.](?=[-(₹]*\d[\d,]*\.\d\d\)?$)/,
];

/** 9.0037272.45 and Total:38,136.00 */
function partFigures(group: ReadCharacter[]): ReadCharacter[][] {
  const text = group.map(character => character.text).join('');
  const first = READ_AS_ONE.flatMap(pattern => pattern.exec(text)?.[0].length ?? [])[0];
  return first ? [group.slice(0, first), ...partFigures(group.slice(first))] : [group];
}
