import type { BillProblem } from '@zarvo/bill-model/bill-checks';
import { type BillLine, isItemLine, lineUnits } from '@zarvo/bill-model/bill-line';
import type { BillType } from '@zarvo/native-contract/books/document-fields';
import type { ListedInventoryMovement } from '@zarvo/native-contract/books/goods-movements/inventory-movements';
import { formatDate } from '@zarvo/values/format';
import { formatGridQuantity } from '~/entry/grid-formats';
import { goodsLeft, goodsNumber, otherBatchText, pendingUnits, unlinkedUnits } from './grid/linked-goods';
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

/** Doubts about goods that came before a purchase or a return, and that it would count twice: one for each item. */
export function findGoodsDoubts(
  lines: readonly BillLine[],
  open: OpenGoods,
  docType: BillType,
): BillProblem[] {
  const told = new Set<string>();
  return lines.flatMap(({ id, product_id, name }) => {
    const goods = open.get(id);
    if (!goods || told.has(product_id)) return [];
    told.add(product_id);
    return docType === 'SR'
      ? [{ text: returnedText(name, goods), at: 'units', line: id }]
      : [{ text: unlinkedText(name, goods), at: 'dc', line: id }];
  });
}

/** Doubts about linked goods that the bill calls by another batch. */
export function findOtherBatchDoubts(lines: readonly BillLine[], waiting: WaitingGoods): BillProblem[] {
  return lines.flatMap((line, index) => {
    const otherBatch = isItemLine(line) && otherBatchText(line, waiting.get(line.product_id) ?? []);
    return otherBatch
      ? [{ text: `Line ${index + 1} (${line.name}): ${otherBatch}`, at: 'batch', line: line.id }]
      : [];
  });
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
  const are = pendingUnits(entries) === 1 ? "isn't" : "aren't";
  return `${cameText(name, entries)} and ${are} linked.`;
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
