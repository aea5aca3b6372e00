import type {
  BillReadAnswer,
  ReadCharge,
  ReadLine,
} from '@zarvo/native-contract/books/bill-reads/bill-reads';
import type { DiscountStage } from '@zarvo/native-contract/books/document-fields';
import type { StockItem } from '@zarvo/native-contract/books/items/items';
import { mulDivAmount, multiplyAmounts } from '../amounts';
import { type BillLine, type BillTax, blankBillLine, isChargeLine } from '../bill-line';
import { isChargeItem, lineForItem } from '../item-line';
import { meantBatch } from '../line-batches';
import {
  setChargeAmount,
  setLineCases,
  setLineDiscounts,
  setLineGstRate,
  setLineInclusiveRate,
  setLineRate,
  setLineTotal,
  setLineUnits,
} from '../line-changes';
import { lineShownAmount, recomputeLine } from '../line-figures';
import { countPacks } from './count-packs';
import { itemPackMeasure } from './measures';
import { readDate, readMadeDate } from './read-date';
import type { ReadChargeEntry, ReadLineEntry } from './read-entries';

type ItemsById = ReadonlyMap<string, StockItem>;

/** What was read, as lines of a purchase bill wherever the books are sure of the item or charge. */
export function matchBillRead(
  { result }: BillReadAnswer,
  items: readonly StockItem[],
  tax: BillTax,
  rates: readonly number[],
  billDate: string,
): { lines: ReadLineEntry[]; charges: ReadChargeEntry[] } {
  const byId = new Map(items.map(item => [item.id, item]));
  const lines = result.lines.map((read, index): ReadLineEntry => {
    const id = String(index + 1);
    const candidates = candidatesOf(read, byId);
    const [first] = candidates;
    const entry = { id, read, candidates, skipped: false };
    if (read.confidence !== 'high' || !first || first.id !== read.item_id)
      return { ...entry, found: '', match: 'none', line: null };
    const line = lineFromRead(id, read, first, tax, rates, billDate);
    return { ...entry, found: first.id, match: 'model', line };
  });
  const charges = result.charges.map((read, index): ReadChargeEntry => {
    const id = String(lines.length + index + 1);
    return { id, read, line: chargeLineFromRead(id, read, byId, tax, rates), skipped: false };
  });
  return { lines, charges };
}

function candidatesOf({ item_id, alternatives }: ReadLine, byId: ItemsById): StockItem[] {
  return [...new Set([item_id, ...alternatives])].flatMap(id => {
    const item = byId.get(id);
    return item && !isChargeItem(item) ? [item] : [];
  });
}

/** The printed line as one of the item: in its packs, and worth what the bill prints. */
export function lineFromRead(
  id: string,
  read: ReadLine,
  item: StockItem,
  tax: BillTax,
  rates: readonly number[],
  billDate = '',
): BillLine {
  const printed = printedTax(!read.rate_includes_tax && (read.gst_rate ?? 0) > 0, tax);
  const started = withReadGstRate(
    lineForItem(blankBillLine(id), item, 'PIN', printed),
    read.gst_rate,
    printed,
    rates,
  );
  const { units, cases } = packsOf(read, item);
  const counted = withUnits(started, cases, units, printed);
  const priced = withPrice(counted, read, units, printed);
  const batch_number = readBatch(read);
  const dates = { manufactured: readMadeDate(read.mfg_date, billDate), expiry: readDate(read.expiry_date) };
  const typed = { batch_number, manufactured: dates.manufactured, expiry: read.expiry_date };
  const known = batch_number ? meantBatch(item.batches, typed) : undefined;
  if (known) {
    dates.manufactured = known.manufacturing_date;
    dates.expiry = known.expiry_date;
  }
  return { ...withSameWorth(priced, printed, tax), batch_number, ...dates };
}

/** Who charges GST on top of his rates does so even where his account has no GSTIN: the bill is worth both. */
function printedTax(chargesGst: boolean, tax: BillTax): BillTax {
  return chargesGst ? { ...tax, hasGstin: true } : tax;
}

/** A printed line for a supplier who is taxed in another way: it comes to what it did, which no rounded rate may change. */
export function withSameWorth(line: BillLine, before: BillTax, tax: BillTax): BillLine {
  const shown = recomputeLine(line, tax);
  if (before.hasGstin === tax.hasGstin || isChargeLine(line)) return shown;
  const printed = { ...tax, hasGstin: before.hasGstin };
  const isExact = recomputeLine(line, printed).net_amount === shown.net_amount;
  if (isExact && line.calculation_mode === 'quantity') return shown;
  return setLineTotal(line, lineShownAmount(recomputeLine({ ...line, discounts: [] }, printed), tax), tax);
}

export function printedName({ description }: Pick<ReadLine, 'description'>): string {
  return description || 'No name read';
}

export function readBatch({ batch }: Pick<ReadLine, 'batch'>): string {
  return batch.trim().toUpperCase();
}

/** The item's own rate stays where the bill tells of none, or of one that the books don't post. */
function withReadGstRate(
  line: BillLine,
  rate: number | null,
  tax: BillTax,
  rates: readonly number[],
): BillLine {
  const isOther = rate !== null && rate !== line.gst_rate && rates.includes(rate);
  return isOther ? setLineGstRate(line, rate, tax) : line;
}

/** The books counted in the packs of their own match; an item that the user chose may be packed otherwise. */
function packsOf(read: ReadLine, item: StockItem): Pick<ReadLine, 'units' | 'cases'> {
  if (item.id === read.item_id) return read;
  const { name, packing_label: label, pieces_per_case: pieces } = item;
  return countPacks(read, { name, label, pack: itemPackMeasure(item), pieces });
}

function withUnits(line: BillLine, cases: number, units: number, tax: BillTax): BillLine {
  const { pieces_per_case: pieces } = line;
  const areCases =
    Number.isInteger(cases) && cases > 0 && pieces > 1 && Math.abs(cases * pieces - units) <= 0.001;
  return areCases ? setLineCases(line, cases, tax) : setLineUnits(line, units, tax);
}

/** With the printed rate, unless units × rate would miss the printed amount, as it does where goods are free. */
function withPrice(line: BillLine, read: ReadLine, units: number, tax: BillTax): BillLine {
  const amount = read.gross > 0 ? read.gross : multiplyAmounts(read.units, read.rate);
  const rated = units > 0 ? withRate(line, read, mulDivAmount(amount, 1, units), tax) : line;
  // What the bill prints with GST inside is so to the paisa, discounts as well.
  const printed = read.rate_includes_tax ? { ...tax, hasGstin: false } : tax;
  const based = read.rate_includes_tax ? ({ ...rated, discount_tax_basis: 'inclusive' } as const) : rated;
  const comesTo = lineShownAmount(recomputeLine({ ...based, discounts: [] }, tax), printed);
  const isOff = amount > 0 && Math.abs(comesTo - amount) > 0.005;
  const fixed = isOff ? setLineTotal(based, amount, printed) : based;
  return setLineDiscounts(fixed, readDiscounts(read), tax);
}

function withRate(line: BillLine, read: ReadLine, rateOfAmount: number, tax: BillTax): BillLine {
  const isMatch = line.product_id === read.item_id;
  const rate = isMatch && read.rate > 0 ? read.rate : rateOfAmount;
  return read.rate_includes_tax ? setLineInclusiveRate(line, rate, tax) : setLineRate(line, rate, tax);
}

const DISCOUNT_BASIS: Readonly<Record<string, DiscountStage['basis']>> = {
  percent: 'percent',
  amount: 'amount',
  per_kg_l: 'per_converted_unit',
};

const MOST_DISCOUNTS = 3;

function readDiscounts({ discounts }: ReadLine): DiscountStage[] {
  return discounts
    .filter(({ value }) => value > 0)
    .slice(0, MOST_DISCOUNTS)
    .map(({ type, value }) => ({ basis: DISCOUNT_BASIS[type] ?? 'amount', value }));
}

/** Nothing where the books have no such charge: the user chooses one. */
export function chargeLineFromRead(
  id: string,
  read: ReadCharge,
  items: ItemsById,
  tax: BillTax,
  rates: readonly number[],
): BillLine | null {
  const printed = printedTax(read.gst_rate > 0, tax);
  const charge = items.get(read.charge_id);
  if (charge && isChargeItem(charge)) {
    const line = lineForItem(blankBillLine(id), charge, 'PIN', printed);
    const taxed =
      line.line_type === 'ADDG' && read.gst_rate > 0 ? setLineGstRate(line, read.gst_rate, printed) : line;
    return withSameWorth(setChargeAmount(taxed, read.amount, printed), printed, tax);
  }
  const item = items.get(read.item_id);
  if (!item || isChargeItem(item)) return null;
  const started = lineForItem(blankBillLine(id), item, 'PIN', printed);
  const line = withReadGstRate(started, read.gst_rate, printed, rates);
  return withSameWorth(setLineTotal(setLineUnits(line, 1, printed), read.amount, printed), printed, tax);
}

/** Suppliers bill some charges as goods, and the books then have an item for it. */
export function chargeReadAsItem({ charge_id, item_id }: ReadCharge): boolean {
  return item_id !== '' && charge_id === '';
}
