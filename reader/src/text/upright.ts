import { median } from '../median';
import { findLoneInk } from './lone-ink';
import { type Picture, turnPicture } from './picture';
import type { TextPiece } from './read-text';
import type { TextRectangle } from './rectangle';

export interface TextReader {
  find(picture: Picture): Promise<TextRectangle[]>;
  read(picture: Picture, rectangles: TextRectangle[]): Promise<TextPiece[]>;
}

const SAMPLE = 16;
/** Upright text is read with certainties above 0.9, upside down with less than 0.6. */
const UPRIGHT_FROM = 0.75;
/** Stains are read as digits with less, and corners of ruled lines as an L. */
const DIGIT_FROM = 0.5;
const LITRE_FROM = 0.9;

/** Reads all text, whichever way the photo was held. */
export async function readUpright(reader: TextReader, photo: Picture): Promise<TextPiece[]> {
  const { picture, pieces } = await readWhereFound(reader, photo);
  const usual = median(pieces.map(({ at }) => at.height));
  const texts = pieces.filter(piece => !isStain(piece, usual));
  // A lone "1" may have been found and taken for text that stands upright, in which nothing could be read.
  const read = texts.filter(({ characters }) => characters.length > 0);
  const { digits, marks } = findLoneInk(
    picture,
    read.map(({ at }) => at),
  );
  const signs = (await reader.read(picture, digits)).filter(isLoneSign);
  return [...texts, ...signs, ...marks.map(at => ({ at, characters: [PEN_MARK] }))];
}

export const PEN_MARK = { text: '\u2713', certainty: 1, other: '', twin: 0, blank: 0, place: 0.5 };

/** Ink that is no text, such as a tick: nobody knows what it hides. */
export function isPenMark({ characters }: TextPiece): boolean {
  return characters[0]?.text === PEN_MARK.text;
}

/** Of the text's height, which is more than that of its letters. */
const NARROWEST_LETTER = 0.25;
/** Of the usual height of text on the page; a lone character that is lower is a part of one. */
const SMALLEST_PRINT = 0.35;
const SMALLEST_CHARACTER = 0.55;

/** Stains, and pieces of ruled lines that stand upright, are read as several digits. */
function isStain({ at: { width, height }, characters }: TextPiece, usualHeight: number): boolean {
  const isNarrow = width <= height && characters.length * NARROWEST_LETTER * height > width;
  const smallest = characters.length === 1 ? SMALLEST_CHARACTER : SMALLEST_PRINT;
  return characters.length > 0 && (isNarrow || height <= smallest * usualHeight);
}

/** A digit, or the L of litres. */
function isLoneSign({ characters: [first, second] }: TextPiece): boolean {
  if (!first || second) return false;
  return /\d/.test(first.text)
    ? first.certainty >= DIGIT_FROM
    : first.text === 'L' && first.certainty >= LITRE_FROM;
}

async function readWhereFound(
  { find, read }: TextReader,
  photo: Picture,
): Promise<{ picture: Picture; pieces: TextPiece[] }> {
  let picture = photo;
  let rectangles = await find(picture);
  if (median(longest(rectangles).map(({ angle }) => Math.abs(angle))) > Math.PI / 4) {
    picture = turnPicture(picture, 1);
    rectangles = await find(picture);
  }
  const sample = longest(rectangles);
  const pieces = await read(picture, sample);
  if (certaintyOf(pieces) < UPRIGHT_FROM) {
    const turned = turnPicture(picture, 2);
    const found = await find(turned);
    // What is hard to read either way stays as it was taken.
    if (certaintyOf(await read(turned, longest(found))) >= UPRIGHT_FROM)
      return { picture: turned, pieces: await read(turned, found) };
  }
  const rest = rectangles.filter(rectangle => !sample.includes(rectangle));
  return { picture, pieces: [...pieces, ...(await read(picture, rest))] };
}

function longest(rectangles: TextRectangle[]): TextRectangle[] {
  return rectangles.toSorted((a, b) => b.width / b.height - a.width / a.height).slice(0, SAMPLE);
}

/** From 0 to 1; pieces in which hardly a character was found count as unclear. */
export function certaintyOf(pieces: TextPiece[]): number {
  const characters = pieces.flatMap(piece => piece.characters);
  const fewest = pieces.reduce((sum, { at }) => sum + at.width / at.height, 0);
  return (
    characters.reduce((sum, { certainty }) => sum + certainty, 0) / Math.max(1, characters.length, fewest)
  );
}
