import type { PrintedLine } from '@zarvo/native-contract/control/bill-reads';
import { mulDivAmount } from '../amounts';
import { roundQuantity } from '../bill-line';
import { type Measure, measureLike, packTokens, snapUnits } from './measures';

interface Packs {
  units: number;
  cases: number;
  rate: number;
}

/** How an item is packed: what one of its packs holds, and how many of them come in a case. */
export interface Packing {
  pack: Measure | undefined;
  pieces: number;
}

const CASES = new Set('CASE CASES CS CRT CTN CTNS CARTON CARTONS CB'.split(' '));

export function countsCases(unit: string): boolean {
  return CASES.has(unit.toUpperCase().replace(/[^A-Z]/g, ''));
}

/**
 * What a bill counts in kilograms, litres or cases, in packs of the item: 50 KG of bags of 25 KG are 2. Free goods are
 * goods: all packs together cost what the bill asks for those that are paid for.
 */
export function countPacks(line: PrintedLine, item: Packing | undefined): Packs {
  // The service may still have a read of an earlier version, which told nothing of free goods.
  const { printed_quantity: paid, printed_free: free = 0, printed_unit: unit, rate } = line;
  const quantity = paid + free;
  const asPrinted = free && paid > 0 ? inPacks(line, quantity, 0) : { units: paid, cases: 0, rate };
  if (!item || !(paid > 0)) return asPrinted;

  const printed = measureLike(item.pack, quantity, unit);
  if (printed && item.pack) return inPacks(line, snapUnits(printed.amount / item.pack.amount), 0);

  const isCase = countsCases(unit);
  // Boxes are either what goods come in, or what they are sold in.
  if (!isCase && !/^\W*box(es)?\W*$/i.test(unit)) return asPrinted;
  const pieces = item.pieces > 1 ? item.pieces : piecesPrinted(line);
  if (pieces > 1) return inPacks(line, roundQuantity(quantity * pieces), quantity);
  // How many are in a case, the user has to say.
  return isCase ? { units: 0, cases: 0, rate: 0 } : asPrinted;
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
