import type { PlacedWord } from './level';

/** What stands beside each other on the page, from left to right. */
export interface TextLine {
  y: number;
  height: number;
  words: PlacedWord[];
}

/** Of the letters' height; lines of print are further apart, and levelled words nearer. */
const SAME_LINE = 0.4;
const COVERED = 0.5;

export function textLines(words: PlacedWord[]): TextLine[] {
  const lines: TextLine[] = [];
  for (const word of words.toSorted((a, b) => a.y - b.y)) {
    const line = lines.findLast(
      ({ y, height }) => Math.abs(word.y - y) < SAME_LINE * Math.min(height, word.height),
    );
    if (!line) {
      lines.push({ y: word.y, height: word.height, words: [word] });
      continue;
    }
    line.words.push(word);
    line.y += (word.y - line.y) / line.words.length;
    line.height += (word.height - line.height) / line.words.length;
  }
  for (const line of lines) {
    line.words = line.words.filter(word => !isCovered(word, line.words)).sort((a, b) => a.left - b.left);
  }
  return lines.sort((a, b) => a.y - b.y);
}

const LIKE_LETTERS: Readonly<Record<string, string>> = { '0': 'o', '1': 'i', '5': 's', '8': 'b' };

/** For finding words whose letters were read as digits, such as "1nvoice"; as long as the text itself. */
export function asLetters(text: string): string {
  return text.replace(
    /(?<=[a-z])[0158](?=[a-z])|(?<![\da-z])[0158](?=[a-z]{3})/gi,
    digit => LIKE_LETTERS[digit] ?? digit,
  );
}

/** Codes are printed in capitals, of which some look like their small letters: "GCs-2561". */
export function inCapitals(text: string): string {
  return text
    .replace(/(?<=[A-Z])[cjkopsuvwxz](?![a-z])/g, letter => letter.toUpperCase())
    .replace(/(?<=[A-Z])l(?![a-z\d])/g, 'I');
}

/** The end of one piece of text is at times read as a piece of its own, too, and a lone digit twice. */
function isCovered(word: PlacedWord, words: PlacedWord[]): boolean {
  return words.some((other, index) => {
    const overlap = Math.min(word.right, other.right) - Math.max(word.left, other.left);
    const isTwice = other.text === word.text && index < words.indexOf(word);
    return (isTwice || other.text.length > word.text.length) && overlap > COVERED * (word.right - word.left);
  });
}

export function lineText({ words }: Pick<TextLine, 'words'>): string {
  return words.map(({ text }) => text).join(' ');
}

export function hasDigits({ words }: Pick<TextLine, 'words'>): boolean {
  return words.some(({ text }) => /\d/.test(text));
}
