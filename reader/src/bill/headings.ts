import { asLetters, lineText, type TextLine } from '../page/text-lines';
import { isFreeRemark } from './free-goods';
import { segments } from './segments';
import { unitInHeading } from './units';

/** What a column holds, as its heading says. */
export type ColumnKind =
  | 'serial'
  | 'name'
  | 'maker'
  | 'hsn'
  | 'code'
  | 'pack'
  | 'batch'
  | 'made'
  | 'expiry'
  | 'quantity'
  | 'free'
  | 'shipped'
  | 'unit'
  | 'list price'
  | 'rate'
  | 'discount'
  | 'gst rate'
  | 'tax'
  | 'taxable'
  | 'amount';

/** "Rate (incl. GST)" is a price, also where it fell apart, and so is "Rate (excl. GST)". */
const WITH_TAX = /(rate|price).*([il] ?n ?c ?l|with(?! ?out))/i;
const WITHOUT_TAX = /(rate|price).*(e ?x ?c ?l|with ?out)/i;

/** The first that fits counts: "GST Rate" is no price, and "Disc. Amount" is no amount of the line. */
const HEADINGS: [ColumnKind, RegExp][] = [
  // "Description / HSN"
  ['name', /(descr|partic|product|[il]tem|goods|name)\w*\W*[/&]\W*hsn/],
  ['hsn', /hsn|\bsac\b/],
  ['maker', /^\W*(mfg?r|mkt|make|maker|comp|company|co|division)\b\W*$/],
  ['made', /mfg|mfd|manuf/],
  ['expiry', /\bexp|\bvalid|\bex\W*da?te?\b/],
  ['batch', /batch|\blot\b|\bb\. ?no/],
  // "20+2", "20 (2)"
  ['quantity', /([qo]ty|quantity)\W*[+&(/]\W*free/],
  ['free', /\bfree\b|^\W*fr\W*$|bonus|\bf\.?o\.?c\b|\bf\W*[qo]ty|^\W*sch[^\w%]*$|(sch|scheme|disc)\W*[qo]ty/],
  [
    'discount',
    /\bdis\d?\b|disc|rebate|scheme|\bsch\W*(%|am)|\bless\b|\b([cts]?d|spl) ?(%|am)|^\W*[ct]\.? ?d\W*$/,
  ],
  ['taxable', /taxable|assess/],
  ['rate', WITH_TAX],
  ['rate', WITHOUT_TAX],
  ['gst rate', /(gst|tax|vat).*(%|rate)|(%|rate).*(gst|tax)/],
  ['tax', /[csi]gst|\bgst\b|\btax\b|cess/],
  ['list price', /m\.? ?r\.? ?p/],
  // With the goods that come free.
  ['shipped', /ship ?ped|act ?u ?al|sup ?plied/],
  [
    'quantity',
    /\bno\W*of\b|[qo]ty|qnty|quantity|quan|units|billed|(?<!^\W*s[a-z]? ?)\b(nos|pcs|bags|packets|pkts)\b(?!.*size)/,
  ],
  ['rate', /rate|price/],
  ['amount', /amount|amt|value|total|^\W*net\W*$/],
  ['name', /descr|partic|product|[il]tem|goods|name|commod|material|variety|brand|technical/],
  ['serial', /^\W*(s[il1]|sr|s ?\. ?no|sno|no)\b|^\W*#/],
  ['code', /code/],
  ['pack', /pack|size|\bpkg\b/],
  ['unit', /unit|uom|\bper\b/],
];
const FEWEST = 3;
/** What stands in a heading's second line. */
const MORE_HEADING =
  /^\W*(value|amount|amt|rate|price|no|code|goods|of|rs|ps|inr|%|per|unit|tax|in|incl|date|sac)?\W*$/i;

/** "CGST" over "2.5%" */
const PERCENT = /^\W*\d{1,2}(\.\d+)? ?%\W*$/;

export function kindOf(heading: string): ColumnKind | '' {
  const text = asLetters(heading).toLowerCase().trim();
  const find = (words: string) => HEADINGS.find(([, pattern]) => pattern.test(words))?.[0];
  // Blanks come and go: "A mount".
  return find(text) ?? find(text.replaceAll(' ', '')) ?? '';
}

const HSN = /(?<!\d)\d{6}(\d\d)?(?!\d)/;

/** How many different columns a line of text names. */
function countHeadings(line: TextLine): number {
  // An HSN code stands in remarks such as "HSN 38089199 | Batch KL104".
  if (namesGstRate(line) || line.words.some(({ text }) => HSN.test(text))) return 0;
  // "Free Goods : 2 Nos" stands under a name.
  if (isFreeRemark(lineText(line))) return 0;
  // "Disc1%" is a heading, too.
  if (line.words.filter(({ text }) => /\d/.test(text) && !/[a-z]{2}/i.test(text)).length > 2) return 0;
  // A colon belongs to a remark, such as "Batch: KL104".
  const headings = lineText(line).replaceAll(' %', '%').split(' ');
  const kinds = new Set(headings.map(text => (text.includes(':') ? '' : kindOf(text))).filter(Boolean));
  // Suppliers are companies, too.
  kinds.delete('maker');
  return kinds.size;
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
  if (namesGstRate(line)) return false;
  const hasFigure = line.words.some(({ text }) => /^[\W\d]*\d[\W\d]*$/.test(text) && !PERCENT.test(text));
  // Half a line away from a heading stand only headings of two lines, whatever they say, and never a figure: the
  // table of taxes may follow close under the lines of the bill.
  if (Math.abs(line.y - neighbour.y) < 0.8 * neighbour.height) return !hasFigure;
  // Headings of two lines stand around those of one.
  const isNear = Math.abs(line.y - neighbour.y) < 1.5 * neighbour.height;
  const isPart = (text: string) =>
    MORE_HEADING.test(text) ||
    PERCENT.test(text) ||
    (!/\d/.test(text) && (unitInHeading(text) !== '' || (isNear && kindOf(text) !== '')));
  // A word may have fallen apart: "Pr ice".
  const cells = segments(line).map(words => words.map(({ text }) => text).join(''));
  const parts = line.words.filter(({ text }) => isPart(text));
  // "Product /" may go on with any word, beside units and what else is known.
  const isMostly = isNear && !hasFigure && parts.length > 1 && parts.length * 2 > line.words.length;
  return (
    parts.length === line.words.length || isMostly || cells.every(isPart) || countHeadings(line) >= FEWEST
  );
}

/** "GST 5% GOODS" stands over the lines of one rate. */
export function namesGstRate(line: TextLine): boolean {
  const text = lineText(line);
  return (
    // With more cells it's the heading of a table whose column of taxes names its rate.
    segments(line).length < FEWEST &&
    /gst/i.test(text) &&
    /^[^\d%]*[\dO]{1,2}(\.\d+)? ?%[^\d%]*$/.test(text.replace(/(?<=[A-Z])0+(?=[A-Z])/gi, 'O'))
  );
}

export function saysTaxIsInside(heading: string): boolean {
  return WITH_TAX.test(heading) || /incl/i.test(heading);
}

/** What a table of taxes by HSN code, as many bills have it below, consists of. */
const TAX_KINDS: readonly (ColumnKind | '')[] = ['', 'hsn', 'taxable', 'amount', 'rate', 'gst rate', 'tax'];

export function isTaxTable(lines: TextLine[]): boolean {
  const kinds = lines.flatMap(({ words }) => words.map(({ text }) => kindOf(text)));
  return kinds.every(kind => TAX_KINDS.includes(kind));
}
