import { median } from '../median';
import { asLetters, lineText, type TextLine } from '../page/text-lines';
import { overlaps } from './column';
import { readFigure } from './figures';
import { namesGstRate } from './headings';
import { segments } from './segments';

// Many bills group their goods by kind, maker or GST rate, each group with a heading and a subtotal.

const KIND =
  /^(fertili[sz]er|(bio)?pesticide|insecticide|fungicide|herbicide|weedicide|seed|nutrient|micronutrient|equipment|sprayer|other|general)(s|item|items)?$/i;
/** What a bill says of itself as a whole stands behind its last line. */
const WHOLE =
  /grand|round|\bin ?words|\b(rupees|inr)\b|net ?(am|pay|total|value)|taxable ?(am|value)|before ?tax/i;
/** So many figures under those of other lines are no chance; beside centred names the line has only figures. */
const FEWEST_UNDER = { named: 3, nameless: 4 };

/** Of the letters' height: what stands nearer under a line is said of its goods. */
const REMARK = 1.25;

export function isGroupHeading(line: TextLine, above: TextLine | undefined, items: TextLine[]): boolean {
  const text = asLetters(lineText(line));
  if (KIND.test(text.replace(/\W/g, ''))) return true;
  if (namesGstRate(line)) return !above || line.y - above.y > REMARK * line.height;
  if (segments(line).length > 1 || line.words.some(word => readFigure(word))) return false;
  // Where names stand behind a number or a code, a text that begins over these is no name.
  const starts = items.map(({ words }) => words[0]?.left ?? 0);
  const names = items.flatMap(({ words }) => words.find(word => /[A-Za-z]{3}/.test(word.text))?.left ?? []);
  const [start, name] = [median(starts), median(names)];
  const left = line.words[0]?.left ?? 0;
  return (
    name - start > line.height && left < start + line.height / 2 && left < Math.min(...names) - line.height
  );
}

/**
 * The sum after the last line of the bill: those before it are subtotals, since lines follow that have their figures
 * under those of the lines above.
 */
export function endOfGroups(
  body: TextLine[],
  isItem: (line: TextLine) => boolean,
  isSum: (line: TextLine) => boolean,
): number {
  const firstItem = body.findIndex(isItem);
  let end = nextSum(body, firstItem + 1, isSum);
  while (end < body.length) {
    const items = body.slice(0, end).filter(isItem);
    const next = body.findIndex((line, index) => index > end && isItem(line));
    const between = body.slice(end, next).map(line => asLetters(lineText(line)));
    const line = body[next];
    if (!line || between.some(text => WHOLE.test(text)) || !standsUnder(line, items)) return end;
    end = nextSum(body, next + 1, isSum);
  }
  return end;
}

function nextSum(body: TextLine[], from: number, isSum: (line: TextLine) => boolean): number {
  const found = body.findIndex((line, index) => index >= from && isSum(line));
  return found < 0 ? body.length : found;
}

function standsUnder(line: TextLine, items: TextLine[]): boolean {
  const above = items.flatMap(({ words }) => words.filter(word => readFigure(word)));
  const under = line.words.filter(word => readFigure(word) && above.some(over => overlaps(over, word)));
  const isNamed = line.words.some(({ text }) => /[A-Za-z]{3}/.test(text));
  return under.length >= FEWEST_UNDER[isNamed ? 'named' : 'nameless'];
}
