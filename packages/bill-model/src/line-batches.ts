import type { BillType } from '@zarvo/native-contract/books/document-fields';
import { parseBatchDate } from '@zarvo/values/batch-dates';
import { compareCodeOrder, compareText } from '@zarvo/values/text-order';
import { mulDivAmount, priceForTotal, subtractAmounts } from './amounts';
import {
  type BillLine,
  type BillTax,
  isInwardType,
  isItemLine,
  lineUnits,
  roundQuantity,
  type StockBatch,
  unitsOfLines,
} from './bill-line';
import { setLineRate } from './line-changes';
import { lineGross, recomputeLine } from './line-figures';

/** Units by batch or item id that the bill under edit itself took: they count as available to it. */
export type SavedUnits = ReadonlyMap<string, number>;

const NO_BATCH = { batch_id: '', batch_number: '', manufactured: '', expiry: '' };

export function sameBatchNumber(a: string, b: string): boolean {
  return a.trim().toUpperCase() === b.trim().toUpperCase();
}

/** Batches to sell first stand first: in stock, then expired, then sold out; the earliest expiry leads. */
export function sortBatches(batches: readonly StockBatch[], date: string): StockBatch[] {
  const expiry = (batch: StockBatch) => batch.expiry_date.slice(0, 10) || '9999';
  const rank = (batch: StockBatch) => {
    if (batch.closing_stock <= 0) return 2;
    return expiry(batch) < date ? 1 : 0;
  };
  return batches.toSorted(
    (a, b) =>
      rank(a) - rank(b) ||
      compareCodeOrder(expiry(a), expiry(b)) ||
      b.closing_stock - a.closing_stock ||
      compareText(a.number, b.number),
  );
}

export function batchUnitsLeft(
  batch: StockBatch,
  lineId: string,
  lines: readonly BillLine[],
  savedBatchUnits: SavedUnits,
): number {
  const taken = unitsOfOthers(lines, lineId, line => line.batch_id === batch.id);
  return roundQuantity(batch.closing_stock + (savedBatchUnits.get(batch.id) ?? 0) - taken);
}

export function productUnitsLeft(
  onHand: number,
  line: BillLine,
  lines: readonly BillLine[],
  savedProductUnits: SavedUnits,
): number {
  const taken = unitsOfOthers(lines, line.id, other => other.product_id === line.product_id);
  return roundQuantity(onHand + (savedProductUnits.get(line.product_id) ?? 0) - taken);
}

function unitsOfOthers(
  lines: readonly BillLine[],
  lineId: string,
  counts: (line: BillLine) => boolean,
): number {
  return unitsOfLines(lines.filter(line => line.id !== lineId && counts(line)));
}

/** The item's batch with that id, or none. */
export function setLineBatch(line: BillLine, batchId: string): BillLine {
  const batch = line.batches.find(({ id }) => id === batchId);
  return { ...line, ...(batch ? batchFields(batch) : NO_BATCH) };
}

function batchFields(batch: StockBatch) {
  return {
    batch_id: batch.id,
    batch_number: batch.number,
    manufactured: batch.manufacturing_date,
    expiry: batch.expiry_date,
  };
}

/** A number typed where stock is known: one of the item's batches, or one it doesn't have yet. */
export function setLineBatchNumber(line: BillLine, text: string): BillLine {
  const batch_number = text.trim().toUpperCase();
  const batch = line.batches.find(({ number }) => sameBatchNumber(number, batch_number));
  return { ...line, ...(batch ? batchFields(batch) : { ...NO_BATCH, batch_number }) };
}

type TypedBatch = Pick<BillLine, 'batch_number' | 'manufactured' | 'expiry'>;

/**
 * The item's batch that a typed number means: dates that are left out are those of the only one with that number, and
 * a month, such as "06/2028", is its day in that month. Other dates make another batch.
 */
export function meantBatch(batches: readonly StockBatch[], typed: TypedBatch): StockBatch | undefined {
  const { batch_number, manufactured, expiry } = typed;
  const named = batches.filter(({ number }) => sameBatchNumber(number, batch_number));
  const exact = named.find(
    ({ manufacturing_date, expiry_date }) =>
      dateKey(manufacturing_date) === dateKey(manufactured) && dateKey(expiry_date) === dateKey(expiry),
  );
  const [only, another] = named;
  const isMeant =
    only &&
    !another &&
    meansDate(manufactured, only.manufacturing_date) &&
    meansDate(expiry, only.expiry_date);
  return exact ?? (isMeant ? only : undefined);
}

/**
 * The item's batches that have the typed number, but other dates than were typed: the goods become another batch. The one
 * that a line of a purchase was saved with is no other: where all of it came with that bill, its next save corrects it.
 */
export function otherBatches(
  { batch_id, batch_number, invoice_item_id }: BillLine,
  batches: readonly StockBatch[],
  saved: readonly BillLine[] = [],
): StockBatch[] {
  if (batch_id || !batch_number.trim()) return [];
  const own = saved.find(line => line.invoice_item_id === invoice_item_id)?.batch_id;
  const received = unitsOfLines(saved.filter(line => line.batch_id === own));
  return batches.filter(
    ({ id, number, closing_stock }) =>
      sameBatchNumber(number, batch_number) && !(id === own && closing_stock <= received),
  );
}

const MONTH_SHOWN = /^(\d{1,2})[/.-](?:20)?(\d{2})$/;
const MONTH_STORED = /^\d{4}-\d{2}$/;

/** Whether a typed date, a month or nothing means this date. */
export function meansDate(typed: string, known: string): boolean {
  const text = typed.trim();
  if (MONTH_STORED.test(text)) return known.startsWith(text);
  const [, month = '', year] = MONTH_SHOWN.exec(text) ?? [];
  if (year) return known.startsWith(`20${year}-${month.padStart(2, '0')}`);
  return !text || parseBatchDate(text) === known;
}

/** Number or dates typed one by one: the line belongs to the batch of the item that they mean together. */
export function patchLineBatch(
  line: BillLine,
  patch: Partial<TypedBatch>,
  batches: readonly StockBatch[] = line.batches,
): BillLine {
  const changed = { ...line, ...patch };
  return { ...changed, batch_id: meantBatch(batches, changed)?.id ?? '' };
}

function dateKey(text: string): string {
  return text.trim() && (parseBatchDate(text) || `typed:${text.trim()}`);
}

export function hasBatchDetails(line: BillLine): boolean {
  return Boolean(line.batch_number.trim() || line.manufactured || line.expiry);
}

/** Goods come back in a batch that the item doesn't have. */
export function hasTypedReturnBatch(line: BillLine, docType: BillType): boolean {
  return docType === 'SR' && isItemLine(line) && !line.batch_id && line.batch_number.trim() !== '';
}

/** Gives the line a batch; units that the batch can't cover go to a new line, whose id is `rest`. */
export function pickBatch(
  lines: readonly BillLine[],
  lineId: string,
  batchId: string,
  newId: string,
  docType: BillType,
  tax: BillTax,
  savedBatchUnits: SavedUnits,
): { items: BillLine[]; rest?: string } {
  const line = lines.find(({ id }) => id === lineId);
  if (!line) return { items: [...lines] };
  const picked = setLineBatch(line, batchId);
  const items = lines.map(other => (other === line ? picked : other));
  const units = lineUnits(picked);
  const unitsLeft = (batch: StockBatch) => batchUnitsLeft(batch, lineId, lines, savedBatchUnits);

  const batch = line.batches.find(({ id }) => id === batchId);
  if (isInwardType(docType) || !batch || !units) return { items };
  const left = unitsLeft(batch);
  if (left <= 0 || left >= units) return { items };
  if (!line.batches.some(other => other !== batch && unitsLeft(other) > 0)) return { items };

  const [first, rest] = splitLineByBatch(picked, left, newId, tax);
  return {
    items: insertLineAfter(
      items.map(other => (other === picked ? first : other)),
      lineId,
      rest,
    ),
    rest: newId,
  };
}

/** Typed totals, discount amounts and what a return gives back are shared by units, without losing a paisa. */
export function splitLineByBatch(
  line: BillLine,
  units: number,
  newId: string,
  tax: BillTax,
): [first: BillLine, rest: BillLine] {
  const total = lineUnits(line);
  const share = (value: number) => mulDivAmount(value, units, total);
  const remainder = (value: number) => subtractAmounts(value, share(value));
  const first = partOfLine(line, units, share, tax);
  const copy = { ...copiedLine(line, newId), ...NO_BATCH };
  const rest = partOfLine(copy, roundQuantity(total - units), remainder, tax);
  if (!line.ref_key || line.calculation_mode !== 'quantity') return [first, rest];
  const left = subtractAmounts(lineGross(line, tax), lineGross(first, tax));
  return [first, setLineRate(rest, priceForTotal(left, rest.quantity), tax)];
}

function partOfLine(
  line: BillLine,
  quantity: number,
  partOf: (value: number) => number,
  tax: BillTax,
): BillLine {
  const { calculation_mode, entered_amount } = line;
  return recomputeLine(
    {
      ...line,
      quantity,
      case_quantity: 0,
      conversion_basis: 'units',
      entered_amount: calculation_mode === 'line_total' ? partOf(entered_amount) : entered_amount,
      discounts: line.discounts.map(stage =>
        stage.basis === 'amount' ? { ...stage, value: partOf(stage.value) } : stage,
      ),
    },
    tax,
  );
}

/** The same item once more, for another batch. */
export function batchCopyLine(line: BillLine, newId: string, docType: BillType, tax: BillTax): BillLine {
  const copy = { ...copiedLine(line, newId), ...NO_BATCH };
  if (docType === 'PIN') {
    const { manufactured, expiry } = line;
    return recomputeLine({ ...copy, manufactured, expiry }, tax);
  }
  const [batch, ...others] = line.batches;
  return recomputeLine(batch && !others.length ? setLineBatch(copy, batch.id) : copy, tax);
}

/** The line once more, as a new one of the bill. */
export function copiedLine(line: BillLine, id: string): BillLine {
  const { recorded_godowns: _, ...rest } = line;
  return { ...rest, id, invoice_item_id: '', position: 0, goods_allocations: [] };
}

export function insertLineAfter(lines: readonly BillLine[], id: string, line: BillLine): BillLine[] {
  const index = lines.findIndex(other => other.id === id);
  return index < 0 ? [...lines] : lines.toSpliced(index + 1, 0, line);
}
