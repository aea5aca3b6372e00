import { type InferenceSession, Tensor } from 'onnxruntime-node';
import type { Picture } from './picture';
import type { TextRectangle } from './rectangle';

export interface ReadCharacter {
  text: string;
  /** From 0 to 1. */
  certainty: number;
  /** The next best reading, where the model thought of one at all. */
  other: string;
  /** How certain the sign would be that looks the same: O for 0, S for 5, and the other way; 0 where there is none. */
  twin: number;
  /** How certain a blank stands before it; the model hardly ever takes one for more likely than nothing. */
  blank: number;
  /** Its middle along the rectangle, from 0 to 1. */
  place: number;
}

export interface TextPiece {
  at: TextRectangle;
  characters: ReadCharacter[];
}

const HEIGHT = 48;
/** Of one column of the model's answer. */
const COLUMN_WIDTH = 8;
const TOGETHER = 8;
/** A piece longer than this holds more than a bill's line. */
const LONGEST = 3200;
/** What bills are printed in; the model knows thousands of characters more, and sees them in stains. */
const PRINTED = /^[\x21-\x7e₹]$/;
const OTHER_FROM = 0.01;
const TWINS: Readonly<Record<string, string>> = {
  ...{ 0: 'O', O: '0', o: '0' },
  ...{ 1: 'I', I: '1', i: '1', l: '1' },
  ...{ 5: 'S', S: '5', s: '5' },
  ...{ 8: 'B', B: '8' },
};

/** The characters by their class: class 0 is nothing, and the blank comes after the dictionary. */
export type Alphabet = { text: string; class: number }[];

export function alphabetOf(dictionary: string): Alphabet {
  const lines = dictionary.split(/\r?\n/);
  if (lines.at(-1) === '') lines.pop();
  return [...lines, ' ']
    .map((text, index) => ({ text, class: index + 1 }))
    .filter(({ text }) => text === ' ' || PRINTED.test(text));
}

export async function readText(
  { model, alphabet }: { model: InferenceSession; alphabet: Alphabet },
  picture: Picture,
  rectangles: TextRectangle[],
): Promise<TextPiece[]> {
  const cuts = rectangles
    .map(at => ({
      at,
      width: Math.min(LONGEST, Math.max(HEIGHT / 2, Math.round((at.width / at.height) * HEIGHT))),
    }))
    .sort((a, b) => a.width - b.width);
  const pieces: TextPiece[] = [];
  for (let start = 0; start < cuts.length; start += TOGETHER) {
    const group = cuts.slice(start, start + TOGETHER);
    const width = Math.ceil((group.at(-1)?.width ?? 0) / COLUMN_WIDTH) * COLUMN_WIDTH;
    const values = new Float32Array(group.length * 3 * HEIGHT * width);
    group.forEach((cut, index) => {
      cutOut(picture, cut.at, cut.width, values.subarray(index * 3 * HEIGHT * width), width);
    });
    const input = new Tensor('float32', values, [group.length, 3, HEIGHT, width]);
    const output = await model.run({ [model.inputNames[0] ?? '']: input });
    const answer = output[model.outputNames[0] ?? ''];
    const [, columns = 0, classes = 0] = answer?.dims ?? [];
    group.forEach((cut, index) => {
      const certainties = answer?.data.subarray(index * columns * classes, (index + 1) * columns * classes);
      const characters = decode(certainties ?? new Float32Array(), classes, alphabet);
      pieces.push({
        at: cut.at,
        characters: characters.map(({ column, ...character }) => ({
          ...character,
          place: ((column + 0.5) * width) / columns / cut.width,
        })),
      });
    });
  }
  return pieces;
}

/** Straightens the rectangle into the model's input: values from −1 to 1, plane after plane, blue first. */
function cutOut(
  { width, height, rgb }: Picture,
  { centre, width: long, height: high, angle }: TextRectangle,
  newWidth: number,
  values: Float32Array,
  rowLength: number,
): void {
  const [cos, sin] = [Math.cos(angle), Math.sin(angle)];
  const plane = HEIGHT * rowLength;
  for (let row = 0; row < HEIGHT; row++) {
    const down = ((row + 0.5) / HEIGHT - 0.5) * high;
    for (let column = 0; column < newWidth; column++) {
      const along = ((column + 0.5) / newWidth - 0.5) * long;
      const x = Math.min(width - 1.001, Math.max(0, centre.x + along * cos - down * sin));
      const y = Math.min(height - 1.001, Math.max(0, centre.y + along * sin + down * cos));
      const [left, top] = [Math.floor(x), Math.floor(y)];
      const [right, below] = [x - left, y - top];
      const from = (top * width + left) * 3;
      const next = from + width * 3;
      const to = row * rowLength + column;
      for (let channel = 0; channel < 3; channel++) {
        const place = 2 - channel;
        const upper = (rgb[from + place] ?? 0) * (1 - right) + (rgb[from + 3 + place] ?? 0) * right;
        const lower = (rgb[next + place] ?? 0) * (1 - right) + (rgb[next + 3 + place] ?? 0) * right;
        values[channel * plane + to] = (upper * (1 - below) + lower * below) / 127.5 - 1;
      }
    }
  }
}

interface Decoded extends Omit<ReadCharacter, 'place'> {
  column: number;
}

/** The same character in neighbouring columns is one, unless nothing stands between them. */
function decode(certainties: Float32Array, classes: number, alphabet: Alphabet): Decoded[] {
  const read: Decoded[] = [];
  const blankClass = alphabet.find(({ text }) => text === ' ')?.class ?? 0;
  let before = '';
  let blank = 0;
  for (let column = 0; column * classes < certainties.length; column++) {
    const start = column * classes;
    let [text, certainty] = ['', certainties[start] ?? 0];
    let [other, otherCertainty] = ['', OTHER_FROM];
    for (const letter of alphabet) {
      const value = certainties[start + letter.class] ?? 0;
      if (value > certainty) {
        if (text && certainty > otherCertainty) [other, otherCertainty] = [text, certainty];
        [text, certainty] = [letter.text, value];
      } else if (value > otherCertainty) [other, otherCertainty] = [letter.text, value];
    }
    const last = read.at(-1);
    const twinClass = alphabet.find(letter => letter.text === TWINS[text])?.class;
    const twin = twinClass ? (certainties[start + twinClass] ?? 0) : 0;
    if (text && text === before && last) {
      last.column = (last.column + column) / 2;
      if (certainty > last.certainty) Object.assign(last, { certainty, other, twin });
    } else if (text) {
      read.push({ text, certainty, other, twin, blank, column });
      blank = 0;
    }
    if (!text) blank = Math.max(blank, certainties[start + blankClass] ?? 0);
    before = text;
  }
  return read;
}
