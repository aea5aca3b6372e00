import type { PrintedLine } from '@zarvo/native-contract/control/bill-reads';
import { mulDivAmount } from '../amounts';
import { roundQuantity } from '../bill-line';
import { type Measure, measureInText, measureLike, packTokens, snapUnits } from './measures';

interface Packs {
  units: number;
  cases: number;
  rate: number;
}

/** The user has to say it. */
const NOBODY_KNOWS: Packs = { units: 0, cases: 0, rate: 0 };

/** How an item is packed: what one of its packs holds, and how many of them come in a case. */
export interface Packing {
  name: string;
  /** Its packing as the shop writes it. */
  label: string;
  pack: Measure | undefined;
  pieces: number;
}

const CASES = new Set('CASE CASES CS CRT CRATE CRATES CTN CTNS CARTON CARTONS CB PETI'.split(' '));
/** These hold as many packs as a case or fewer, and an item may as well be sold in them. */
const BUNDLES = new Set('OUTER OUTERS BDL BDLS BUNDLE BUNDLES SHRINK TRAY TRAYS'.split(' '));

export function countsCases(unit: string): boolean {
  return CASES.has(lettersOf(unit)) || countsBundles(unit);
}

function countsBundles(unit: string): boolean {
  return BUNDLES.has(lettersOf(unit));
}

/** What tools and small goods are sold by. */
const GROSS = 144;
const COUNTS: ReadonlyMap<string, number> = new Map([
  ...'DOZ DZ DZN DOZEN DOZENS'.split(' ').map(word => [word, 12] as const),
  ...'GRS GROSS'.split(' ').map(word => [word, GROSS] as const),
]);

export function countsDozens(unit: string): boolean {
  return piecesIn(unit) > 1;
}

/** A dozen has 12, a gross 144, and every other unit is one. */
export function piecesIn(unit: string): number {
  return COUNTS.get(lettersOf(unit)) ?? 1;
}

function lettersOf(unit: string): string {
  return unit.toUpperCase().replace(/[^A-Z]/g, '');
}

/**
 * The ways to take what a line is counted in, the likeliest first: a unit in doubt may be that of the pack's size, and an
 * item may itself be a dozen, a case or a bundle.
 */
export function waysToCount(line: PrintedLine): PrintedLine[] {
  const { printed_unit: unit, unit_unclear } = line;
  const isEither = unit_unclear || countsDozens(unit) || countsCases(unit);
  const sure = { ...line, unit_unclear: false, printed_unit: countsBundles(unit) ? 'CASE' : unit };
  return isEither ? [sure, { ...sure, printed_unit: '' }] : [line];
}

/**
 * What a bill counts in kilograms, litres, cases or dozens, in packs of the item: 50 KG of bags of 25 KG are 2. Free goods
 * are goods: all packs together cost what the bill asks for those that are paid for.
 */
export function countPacks(line: PrintedLine, item: Packing | undefined): Packs {
  const isBundle = countsBundles(line.printed_unit);
  if (isBundle && item && packTokens(`${item.name} ${item.label}`).some(countsBundles))
    return countPacks({ ...line, printed_unit: '' }, item);
  if (line.unit_unclear || isBundle) {
    const [first = NOBODY_KNOWS, ...others] = waysToCount(line).map(way => countPacks(way, item));
    return others.every(({ units }) => units === first.units) ? first : NOBODY_KNOWS;
  }
  // The service may still have a read of an earlier version, which told nothing of free goods.
  const { printed_quantity: paid, printed_free: free = 0, printed_unit: unit, rate } = line;
  const quantity = paid + free;
  const asPrinted = free && paid > 0 ? inPacks(line, quantity, 0) : { units: paid, cases: 0, rate };
  if (!item || !(paid > 0)) return asPrinted;

  const printed = measureLike(item.pack, quantity, unit);
  if (printed && item.pack) return inPacks(line, snapUnits(printed.amount / item.pack.amount), 0);

  const count = packsCounted(unit, item);
  if (count > 1) return inPacks(line, quantity * count, 0);

  const isCase = countsCases(unit);
  // Boxes are either what goods come in, or what they are sold in.
  if (!isCase && !/^\W*box(es)?\W*$/i.test(unit)) return asPrinted;
  const pieces = item.pieces > 1 ? item.pieces : piecesPrinted(line);
  if (pieces > 1) return inPacks(line, roundQuantity(quantity * pieces), quantity);
  return isCase ? NOBODY_KNOWS : asPrinted;
}

/** The packs in one of the unit: an item that is called a dozen, 12 PCS, 12'S or a pack of 12 is sold as such. */
function packsCounted(unit: string, { name, label }: Packing): number {
  const count = piecesIn(unit);
  // GRS beside a weight may be grams; that of "Wire 20 G" is none.
  if (count === GROSS && measureInText(label)) return 1;
  const words = packTokens(`${name} ${label}`);
  const isOne = words.some(
    (word, index) =>
      COUNTS.get(word) === count ||
      (Number(word) === count &&
        (/^(NOS?|PCS?|PIECES|S)$/.test(words[index + 1] ?? '') || words[index - 1] === 'OF')),
  );
  return isOne ? 1 : count;
}

function inPacks({ printed_quantity: paid, rate }: PrintedLine, units: number, cases: number): Packs {
  return { units, cases, rate: units > 0 ? mulDivAmount(rate, paid, units) : 0 };
}

/** The 20 of 20 X 250 ML. */
function piecesPrinted({ printed_pack, description }: PrintedLine): number {
  for (const text of [printed_pack, description]) {
    const words = packTokens(text);
    const index = words.findIndex((word, at) => word === 'X' && /^\d+$/.test(words[at - 1] ?? ''));
    if (index > 0) return Number(words[index - 1]);
  }
  return 0;
}
