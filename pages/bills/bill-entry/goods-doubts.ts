import type { BillProblem } from '@zarvo/bill-model/bill-checks';
import { type BillLine, isItemLine, lineUnits } from '@zarvo/bill-model/bill-line';
import type { BillType } from '@zarvo/native-contract/books/document-fields';
import type { ListedInventoryMovement } from '@zarvo/native-contract/books/goods-movements/inventory-movements';
import { daysBetween } from '@zarvo/values/calendar-date';
import { formatDate } from '@zarvo/values/format';
import { groupBy } from '@zarvo/values/group-by';
import { formatGridQuantity } from '~/entry/grid-formats';
import {
  batchMisfit,
  findOtherBatch,
  goodsLeft,
  goodsNumber,
  pendingUnits,
  unlinkedUnits,
} from './grid/linked-goods';
import type { WaitingGoods } from './use-waiting-goods';

/** What waits for lines that would bring the same goods once more, by the ids of these lines. */
export type OpenGoods = ReadonlyMap<string, readonly ListedInventoryMovement[]>;

/**
 * Finds all goods of an item that wait, of whatever batch, for each line that has more units than it links. Of a saved
 * bill these are the lines that are new or bring more by now than they were saved with.
 */
export function findOpenGoods(
  lines: readonly BillLine[],
  waiting: WaitingGoods,
  saved: readonly BillLine[] = [],
): OpenGoods {
  if (!waiting.size) return new Map();
  const savedUnits = new Map(saved.map(line => [line.invoice_item_id, unlinkedUnits(line)]));
  const leftOf = goodsLeft(lines);
  return new Map(
    lines
      .filter(line => awaitsUnits(line) || unlinkedUnits(line) > (savedUnits.get(line.invoice_item_id) ?? 0))
      .map(({ id, product_id }) => [id, leftOf(waiting.get(product_id) ?? [])] as const)
      .filter(([, goods]) => goods.length > 0),
  );
}

/** A line without units yet can take them from the goods that wait. */
function awaitsUnits(line: BillLine): boolean {
  return isItemLine(line) && line.calculation_mode !== 'amount' && lineUnits(line) === 0;
}

/** Goods that nobody named may never get a bill: only one that comes within so many days of them is asked about. */
const MOST_DAYS_APART = 30;

/**
 * Doubts about goods that came before a purchase or a return, and that it would count twice: one for each item. The bill
 * was received on the day given.
 */
export function findGoodsDoubts(
  lines: readonly BillLine[],
  open: OpenGoods,
  docType: BillType,
  received: string,
): BillProblem[] {
  const isAsked = (entry: ListedInventoryMovement) =>
    entry.party_account !== '' ||
    goodsNumber(entry) !== '' ||
    Math.abs(daysBetween(entry.movement_date, received)) <= MOST_DAYS_APART;
  const goodsOf = ({ id }: BillLine) => (open.get(id) ?? []).filter(isAsked);
  const doubted = lines.filter(line => goodsOf(line).length > 0);
  return [...groupBy(doubted, ({ product_id }) => product_id).values()].flatMap(ofItem => {
    // A line whose own batch waits comes first: another one would take its goods.
    const fitting = ofItem.find(line => goodsOf(line).some(entry => batchMisfit(line, entry) < 2));
    const line = fitting ?? ofItem[0];
    if (!line) return [];
    return docType === 'SR'
      ? [{ text: returnedText(line.name, goodsOf(line)), at: 'units', line: line.id }]
      : [{ text: unlinkedText(line.name, goodsOf(line)), at: 'dc', line: line.id }];
  });
}

/** Doubts about linked goods that the bill calls by another batch. Where goods of that one came, too, they say so. */
export function findOtherBatchDoubts(lines: readonly BillLine[], waiting: WaitingGoods): BillProblem[] {
  const leftOf = goodsLeft(lines);
  return lines.flatMap((line, index) => {
    const entries = waiting.get(line.product_id) ?? [];
    const other = isItemLine(line) && findOtherBatch(line, entries);
    if (!other) return [];
    const { came, billed } = other;
    const fitting = entries.filter(entry => batchMisfit(line, entry) < batchMisfit(line, other.entry));
    const waits = leftOf(fitting).length > 0;
    const hasCome = waits || fitting.some(entry => isTakenElsewhere(entry, line, lines));
    const answer = hasCome
      ? `, and ${billed} came, too. Link that one here, or save again to count these as ${billed}.`
      : `. Save again to count them as this bill's batch ${billed}.`;
    const text = `Line ${index + 1} (${line.name}): the goods came as batch ${came}${answer}`;
    return [{ text, at: waits ? 'dc' : 'batch', line: line.id }];
  });
}

/** A line whose batch they fit less has linked the goods. */
function isTakenElsewhere(
  entry: ListedInventoryMovement,
  line: BillLine,
  lines: readonly BillLine[],
): boolean {
  return lines.some(
    other =>
      other.goods_allocations.some(({ movement_id }) => movement_id === entry.id) &&
      batchMisfit(other, entry) > batchMisfit(line, entry),
  );
}

/** Doubts about linked goods of another supplier, such as one that was chosen first: his own bill would bring them again. */
export function findOtherSupplierDoubts(
  lines: readonly BillLine[],
  waiting: WaitingGoods,
  supplier: string,
): BillProblem[] {
  return lines.flatMap(({ id, name, product_id, goods_allocations }, index) => {
    const own = new Set(waiting.get(product_id)?.map(entry => entry.id));
    const other = goods_allocations.find(({ movement_id }) => !own.has(movement_id));
    if (!other) return [];
    const called = calledNumber(other.reference) || formatDate(other.movement_date);
    const text = `Line ${index + 1} (${name}): the goods of ${called} aren't from ${supplier}. Unlink them, or save again to bill them here.`;
    return [{ text, at: 'dc', line: id }];
  });
}

function unlinkedText(name: string, entries: readonly ListedInventoryMovement[]): string {
  const answer =
    pendingUnits(entries) === 1
      ? "isn't linked. Link it, or it counts twice. Save again if this bill brings another."
      : "aren't linked. Link them, or they count twice. Save again if this bill brings others.";
  return `${cameText(name, entries)} and ${answer}`;
}

/** A return has no column to link them in. */
function returnedText(name: string, entries: readonly ListedInventoryMovement[]): string {
  return `${cameText(name, entries)}, as Goods In / Out says. Delete them there or here, or they count twice.`;
}

function cameText(name: string, entries: readonly ListedInventoryMovement[]): string {
  const numbers = new Set(entries.flatMap(entry => calledNumber(goodsNumber(entry)) || []));
  const days = new Set(entries.flatMap(entry => (goodsNumber(entry) ? [] : formatDate(entry.movement_date))));
  const came = [
    numbers.size && `with ${[...numbers].join(', ')}`,
    days.size && `on ${[...days].join(', ')}`,
  ].filter(Boolean);
  return `${formatGridQuantity(pendingUnits(entries))} ${name} came ${came.join(' and ')}`;
}

/** A delivery note's number with "D.C." before it, unless somebody has typed that with the number. */
function calledNumber(number: string): string {
  return number && !/^d\.?\s?c/i.test(number) ? `D.C. ${number}` : number;
}
