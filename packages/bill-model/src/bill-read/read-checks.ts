import type { BillReadResult, ReadLine } from '@zarvo/native-contract/books/bill-reads/bill-reads';
import type { EnteredBill } from '@zarvo/native-contract/books/bills/bill-lookups';
import type { PrintedBill } from '@zarvo/native-contract/control/bill-reads';
import { formatMoney } from '@zarvo/values/format';
import { unknownRateProblem } from '@zarvo/values/gst-rates';
import { cleanGstin } from '@zarvo/values/gstin';
import { addAmounts, multiplyAmounts, roundAmount } from '../amounts';
import { type BillLine, isChargeLine, lineUnits, roundQuantity } from '../bill-line';
import type { BillTotals } from '../bill-totals';
import { enteredWhere, findEnteredBill } from '../entered-bills';
import { MOST_ROUNDING } from '../round-off';
import { gstinProblem } from './header';
import { type Measure, measureLabel, measureLike, measureOf } from './measures';
import type { BillReadHeader, ReadChargeEntry, ReadLineEntry } from './read-entries';

/** A `stop` must be put right before the bill is read or saved; a `check` only tells. */
export interface BillReadCheck {
  level: 'stop' | 'check';
  text: string;
}

export interface CheckedRead {
  header: BillReadHeader;
  lines: readonly ReadLineEntry[];
  charges: readonly ReadChargeEntry[];
  /** Absent until an answer was taken. */
  reading?: BillReadResult | undefined;
  /** Of the lines that aren't left out. */
  totals: BillTotals;
  companyGstin: string;
  companyState: string;
  /** The GST rates that the books post. */
  rates: readonly number[];
  /** This supplier's bills that are in this year's books. */
  entered: readonly EnteredBill[];
  /** The books have a charge that takes up what rounding leaves over. */
  roundOffCharge?: boolean;
}

/** What is wrong between a bill's lines and what the bill itself says. */
export function billReadChecks(bill: CheckedRead): BillReadCheck[] {
  const { reading } = bill;
  if (!reading) return headerChecks(bill);
  return [
    ...readerChecks(bill, reading),
    ...headerChecks(bill),
    ...lineChecks(bill),
    ...bill.charges.filter(({ skipped }) => !skipped).flatMap(chargeChecks),
    ...totalChecks(bill, reading),
  ];
}

const stop = (text: string): BillReadCheck => ({ level: 'stop', text });
const check = (text: string): BillReadCheck => ({ level: 'check', text });

const amountText = (amount: number) => formatMoney(roundAmount(amount));
const numberText = (value: number) => String(roundQuantity(value));

/**
 * Only whoever read the photos knows what paper they show, and why they show no total; with one, the lines are compared
 * as they are now. It comes first: a forgotten page means that the bill is read again, and its items are chosen only
 * then.
 */
function readerChecks(
  { header }: CheckedRead,
  { totals, checks, other_paper }: BillReadResult,
): BillReadCheck[] {
  const isCompared = totals.net > 0 || (header.source === 'qr' && header.qr.total > 0);
  return (isCompared ? checks.slice(0, other_paper ? 1 : 0) : checks).map(check);
}

function headerChecks({ header, companyGstin, entered }: CheckedRead): BillReadCheck[] {
  const problem = gstinProblem(header.supplierGstin);
  const company = cleanGstin(companyGstin);
  const { buyerGstin: buyer, invoiceNumber: number, invoiceDate: date } = header;
  const checks: BillReadCheck[] = [];
  if (problem) checks.push(check(`Supplier GSTIN: ${problem}`));
  if (buyer && company && buyer !== company)
    checks.push(check(`The bill is made out to GSTIN ${buyer}, not this company's ${company}.`));
  const known = findEnteredBill(entered, { number, date });
  if (known) checks.push(stop(`Bill ${number} ${enteredWhere(known)}`));
  return checks;
}

function lineChecks({ lines, rates }: CheckedRead): BillReadCheck[] {
  const seen = new Map<string, number>();
  return lines.flatMap((entry, index) => (entry.skipped ? [] : checksOfLine(entry, index + 1, rates, seen)));
}

/** `seen` has the number of the first line of each item, batch and units. */
function checksOfLine(
  entry: ReadLineEntry,
  number: number,
  rates: readonly number[],
  seen: Map<string, number>,
): BillReadCheck[] {
  const { read, line } = entry;
  const name = `Line ${number} (${read.description || 'no name read'})`;
  if (!line) return [stop(`${name}: choose its item.`)];
  const checks = taxProblems(read, line, rates).map(problem => check(`${name}: ${problem}`));
  const units = lineUnits(line);
  if (!(units > 0)) return [...checks, stop(`${name}: no units were read; enter them.`)];

  const packs = packsProblem(read, line) || unitsProblem(read, line);
  if (packs) checks.push(check(`${name}: ${packs}`));
  const key = [line.product_id, line.batch_number, units].join('|');
  const earlier = seen.get(key);
  if (earlier === undefined) seen.set(key, number);
  else checks.push(repeatedLine(earlier, number));
  const { manufactured, expiry } = line;
  if (manufactured && expiry && expiry < manufactured)
    checks.push(check(`${name}: it expires (${expiry}) before it was made (${manufactured}).`));
  return checks;
}

function repeatedLine(earlier: number, number: number): BillReadCheck {
  return check(
    `Lines ${earlier} and ${number} are the same item, batch and units: when photos overlap, each line is read once.`,
  );
}

const TOLERANCE = 1;

function isApart(a: number, b: number, tolerance = TOLERANCE): boolean {
  return Math.abs(a - b) > tolerance;
}

function taxProblems(
  { gst_rate: rate, taxable }: ReadLine,
  line: BillLine,
  rates: readonly number[],
): string[] {
  const problems: string[] = [];
  const ofRate = rate === null ? '' : rateProblem(rate, line.gst_rate, rates);
  if (ofRate) problems.push(ofRate);
  if (taxable > 0 && isApart(taxable, line.taxable_amount))
    problems.push(
      `the bill's taxable value is ${amountText(taxable)}; the line comes to ${amountText(line.taxable_amount)}.`,
    );
  return problems;
}

function rateProblem(rate: number, ofLine: number, rates: readonly number[]): string {
  if (!rates.includes(rate)) return unknownRateProblem(rate);
  return rate === ofLine ? '' : `the bill charges GST ${numberText(rate)}%, the line ${numberText(ofLine)}%.`;
}

function packOf({ quantity_conversion_factor, converted_unit }: BillLine): Measure | undefined {
  return measureOf(quantity_conversion_factor, converted_unit);
}

/** Loose goods are sold in any part of a kilogram or litre; of other packs nobody buys a part. */
const LOOSE_PACK = 1000;

/** Says why the line's units can't be the packs that came; empty where they can. */
export function packsProblem(read: ReadLine, line: BillLine): string {
  const units = lineUnits(line);
  return units > 0 ? packProblem(read, line, units) || partProblem(line, units) : '';
}

function partProblem(line: BillLine, units: number): string {
  const pack = packOf(line);
  if (Number.isInteger(units) || pack?.amount === LOOSE_PACK) return '';
  const packs = pack ? `packs of ${measureLabel(pack)}` : 'packs';
  return `${numberText(units)} ${packs} aren't whole ones: compare with the bill how many came.`;
}

function packProblem(read: ReadLine, line: BillLine, units: number): string {
  const quantity = read.printed_quantity + read.printed_free;
  const pack = packOf(line);
  const printed = measureLike(pack, quantity, read.printed_unit);
  if (!printed || !pack || read.unit_unclear) return '';
  const packs = printed.amount / pack.amount;
  if (!isApart(packs, units, Math.max(0.01, units / 100))) return '';
  const billed = `${numberText(quantity)} ${read.printed_unit}`;
  const packed = `${numberText(packs)} packs of ${line.name} (${measureLabel(pack)} a pack)`;
  return `the bill bills ${billed}, which is ${packed}, not ${numberText(units)} units.`;
}

function chargeChecks({ read, line }: ReadChargeEntry): BillReadCheck[] {
  const name = `Charge ${read.label || amountText(read.amount)}`;
  if (!line) return [stop(`${name}: choose its charge, or leave it out.`)];
  const [isTaxed, takesTax] = [read.kind === 'ADDG', line.line_type === 'ADDG'];
  if (!isChargeLine(line) || isTaxed === takesTax) return [];
  return [
    check(
      isTaxed
        ? `${name}: the bill charges GST ${numberText(read.gst_rate)}% on it; the charge chosen takes no GST.`
        : `${name}: the bill charges no GST on it; the charge chosen adds GST.`,
    ),
  ];
}

/** As long as the user has left the units as they were read, only the printed amount tells that they are wrong. */
function unitsProblem(read: ReadLine, line: BillLine): string {
  const { units, rate, gross, printed_quantity, printed_rate } = read;
  // The rate of a pack may have lost half a paisa.
  const rounding = 0.005 * units + 0.02;
  const isAsRead = gross > 0 && rate > 0 && lineUnits(line) === units;
  if (!isAsRead || !isApart(multiplyAmounts(units, rate), gross, rounding)) return '';
  return `${numberText(printed_quantity)} × ${formatMoney(printed_rate)} was read, which isn't its amount of ${amountText(gross)}: compare with the bill how many came.`;
}

type PrintedTotals = PrintedBill['totals'];

const gstOf = ({ cgst, sgst, igst }: Pick<PrintedTotals, 'cgst' | 'sgst' | 'igst'>) =>
  addAmounts(addAmounts(cgst, sgst), igst);

function totalChecks(bill: CheckedRead, { totals: printed, round_off }: BillReadResult): BillReadCheck[] {
  const { totals } = bill;
  const [printedGst, gst] = [gstOf(printed), gstOf(totals)];
  const checks: BillReadCheck[] = [];
  if (printed.taxable > 0 && isApart(printed.taxable, totals.taxable))
    checks.push(check(`The bill's taxable value is ${comesTo(printed.taxable, totals.taxable)}.`));
  if (printedGst > 0 && isApart(printedGst, gst))
    checks.push(check(`The bill's GST is ${comesTo(printedGst, gst)}.`));
  return [...checks, ...placeChecks(bill, printed), ...netChecks(bill, printed.net, round_off)];
}

function comesTo(printed: number, lines: number): string {
  return `${amountText(printed)}; the lines come to ${amountText(lines)}`;
}

function placeChecks({ header, companyState }: CheckedRead, printed: PrintedTotals): BillReadCheck[] {
  const gstin = header.supplierGstin;
  const isElsewhere = companyState !== '' && gstin.length === 15 && !gstin.startsWith(companyState);
  if (isElsewhere)
    return printed.cgst > 0
      ? [check('The bill charges CGST and SGST, but the supplier is in another state.')]
      : [];
  return printed.igst > 0
    ? [check("The bill charges IGST, but the supplier is in this company's state.")]
    : [];
}

function netChecks(bill: CheckedRead, printedNet: number, roundOff: number): BillReadCheck[] {
  const { header, totals, roundOffCharge } = bill;
  const tolerance = roundOffCharge ? MOST_ROUNDING : Math.max(TOLERANCE, Math.abs(roundOff) + 0.5);
  const difference = (net: number) =>
    isApart(net, totals.net, tolerance)
      ? `${comesTo(net, totals.net)} (${amountText(Math.abs(net - totals.net))} apart).`
      : '';

  if (header.source === 'qr' && header.qr.total > 0) {
    const apart = difference(header.qr.total);
    return [
      ...(apart ? [check(`The e-invoice is for ${apart}`)] : []),
      ...countChecks(bill, header.qr.items),
    ];
  }
  const apart = printedNet > 0 ? difference(printedNet) : '';
  return apart ? [check(`The bill's total is ${apart}`)] : [];
}

/** An e-invoice may count its charges as items, but never what it was rounded by. */
function countChecks({ lines, charges }: CheckedRead, items: number): BillReadCheck[] {
  const count = lines.filter(({ skipped }) => !skipped).length;
  const charged = charges.filter(({ skipped, read }) => !skipped && !/round/i.test(read.label)).length;
  if (!(items > 0) || items === count || items === count + charged) return [];
  return [check(`The e-invoice lists ${items} item(s); ${count} were read.`)];
}
