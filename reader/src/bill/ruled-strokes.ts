import type { PlacedWord } from '../page/level';
import type { TextLine } from '../page/text-lines';

// Old programs rule their tables with strokes, "| 40| 142.86|", and each is read as the last digit of the figure before it.

const WITH_STROKE = /^[\d,]*\d[.,]\d\d[1Il|]$/;
const AMOUNT = /^[\d,]*\d[.,]\d\d.?$/;
const FIGURE = /^[\d,.]*[1Il|]$/;
const HSN = /^(\d{8}|\d{6}|\d{4})$/;
/** A rate of three decimals may end so by chance. */
const FEWEST = 2;

/** The lines with the figures as they are printed, where some have a stroke behind each amount. */
export function withoutStrokes(lines: TextLine[]): TextLine[] {
  const countOf = ({ words }: TextLine, form: RegExp) => words.filter(({ text }) => form.test(text)).length;
  const isRuled = (line: TextLine) =>
    countOf(line, WITH_STROKE) >= FEWEST && countOf(line, WITH_STROKE) === countOf(line, AMOUNT);
  if (lines.filter(isRuled).length < FEWEST) return lines;
  return lines.map(line =>
    countOf(line, WITH_STROKE)
      ? { ...line, words: line.words.map(withoutStroke).filter(({ text }) => text) }
      : line,
  );
}

function withoutStroke(word: PlacedWord): PlacedWord {
  const { text, characters, left, right } = word;
  if (!FIGURE.test(text) || HSN.test(text)) return word;
  return {
    ...word,
    text: text.slice(0, -1),
    characters: characters.slice(0, -1),
    right: right - (right - left) / text.length,
  };
}
