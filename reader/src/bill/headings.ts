import { asLetters, type TextLine } from '../page/text-lines';

/** What a column holds, as its heading says. */
export type ColumnKind =
  | 'serial'
  | 'name'
  | 'hsn'
  | 'code'
  | 'pack'
  | 'batch'
  | 'made'
  | 'expiry'
  | 'quantity'
  | 'unit'
  | 'list price'
  | 'rate'
  | 'discount'
  | 'gst rate'
  | 'tax'
  | 'taxable'
  | 'amount';

/** The first that fits counts: "GST Rate" is no price, and "Disc. Amount" is no amount of the line. */
const HEADINGS: [ColumnKind, RegExp][] = [
  ['hsn', /hsn|\bsac\b/],
  ['made', /mfg|mfd|manuf/],
  ['expiry', /\bexp/],
  ['batch', /batch|\blot\b/],
  ['discount', /disc|scheme|\bless\b|\bcd ?%/],
  ['taxable', /taxable|assess/],
  ['gst rate', /(gst|tax|vat).*(%|rate)|(%|rate).*(gst|tax)/],
  ['tax', /[csi]gst|\bgst\b|\btax\b|cess/],
  ['list price', /m\.? ?r\.? ?p/],
  ['quantity', /[qo]ty|qnty|quantity|quan|units/],
  ['rate', /rate|price/],
  ['amount', /amount|amt|value|total/],
  ['name', /descr|partic|product|[il]tem|goods|name|commod/],
  ['serial', /^\W*(s[il1]|sr|s ?\. ?no|sno|no)\b|^\W*#/],
  ['code', /code/],
  ['pack', /pack|size/],
  ['unit', /unit|uom|\bper\b/],
];
const FEWEST = 3;
/** What stands in a heading's second line. */
const MORE_HEADING =
  /^\W*(value|amount|amt|rate|price|no|code|goods|of|rs|inr|%|per|unit|tax|in|incl|pcs|kgs?|date|sac)?\W*$/i;

export function kindOf(heading: string): ColumnKind | '' {
  const text = asLetters(heading).toLowerCase().trim();
  const find = (words: string) => HEADINGS.find(([, pattern]) => pattern.test(words))?.[0];
  // Blanks come and go: "A mount".
  return find(text) ?? find(text.replaceAll(' ', '')) ?? '';
}

/** How many different columns a line of text names. */
function countHeadings(line: TextLine): number {
  if (line.words.filter(({ text }) => /\d/.test(text)).length > 2) return 0;
  return new Set(line.words.map(({ text }) => kindOf(text)).filter(Boolean)).size;
}

export interface HeadingLines {
  first: number;
  last: number;
}

/** The tables of a page by their headings; one may run over several lines. */
export function findHeadings(lines: TextLine[]): HeadingLines[] {
  const found: HeadingLines[] = [];
  for (const [index, line] of lines.entries()) {
    if (countHeadings(line) < FEWEST || index <= (found.at(-1)?.last ?? -1)) continue;
    let [first, last] = [index, index];
    while (first > 0 && isPartOfHeading(lines[first - 1], lines[first])) first--;
    while (isPartOfHeading(lines[last + 1], lines[last])) last++;
    found.push({ first, last });
  }
  return found;
}

function isPartOfHeading(line: TextLine | undefined, neighbour: TextLine | undefined): boolean {
  if (!line || !neighbour || Math.abs(line.y - neighbour.y) > 1.6 * neighbour.height) return false;
  return line.words.every(({ text }) => MORE_HEADING.test(text)) || countHeadings(line) >= FEWEST;
}

/** What a table of taxes by HSN code, as many bills have it below, consists of. */
const TAX_KINDS: readonly (ColumnKind | '')[] = ['', 'hsn', 'taxable', 'amount', 'rate', 'gst rate', 'tax'];

export function isTaxTable(lines: TextLine[]): boolean {
  const kinds = lines.flatMap(({ words }) => words.map(({ text }) => kindOf(text)));
  return kinds.every(kind => TAX_KINDS.includes(kind));
}
