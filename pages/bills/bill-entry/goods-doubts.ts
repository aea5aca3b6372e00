import type { BillProblem } from '@zarvo/bill-model/bill-checks';
import { type BillLine, isItemLine, lineUnits, roundQuantity } from '@zarvo/bill-model/bill-line';
import type { ListedInventoryMovement } from '@zarvo/native-contract/books/goods-movements/inventory-movements';
import { formatDate } from '@zarvo/values/format';
import { formatGridQuantity } from '~/entry/grid-formats';
import { goodsNumber, linkableGoods, linkedUnits, otherBatchText, pendingUnits } from './grid/linked-goods';
import type { WaitingGoods } from './use-waiting-goods';

/** Doubts about goods that came before a purchase, and that it would count twice. */
export function findGoodsDoubts(lines: readonly BillLine[], waiting: WaitingGoods): BillProblem[] {
  if (!waiting.size) return [];
  const linked = new Map<string, number>();
  for (const { movement_id, quantity } of lines.flatMap(line => line.goods_allocations)) {
    linked.set(movement_id, roundQuantity((linked.get(movement_id) ?? 0) + quantity));
  }
  const told = new Set<string>();
  return lines.flatMap(line => {
    if (!isItemLine(line) || line.calculation_mode === 'amount') return [];
    const open = linkableGoods(line, waiting.get(line.product_id) ?? [])
      .map(entry => ({
        ...entry,
        pending_quantity: roundQuantity(entry.pending_quantity - (linked.get(entry.id) ?? 0)),
      }))
      .filter(({ pending_quantity }) => pending_quantity > 0);
    if (!open.length || told.has(line.product_id) || lineUnits(line) <= linkedUnits(line)) return [];
    told.add(line.product_id);
    return [{ text: unlinkedText(line.name, open), at: 'dc', line: line.id }];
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

function unlinkedText(name: string, entries: readonly ListedInventoryMovement[]): string {
  const units = pendingUnits(entries);
  const numbers = new Set(entries.flatMap(entry => calledNumber(goodsNumber(entry)) || []));
  const days = new Set(entries.flatMap(entry => (goodsNumber(entry) ? [] : formatDate(entry.movement_date))));
  const came = [
    numbers.size && `with ${[...numbers].join(', ')}`,
    days.size && `on ${[...days].join(', ')}`,
  ].filter(Boolean);
  return `${formatGridQuantity(units)} ${name} came ${came.join(' and ')} and ${units === 1 ? "isn't" : "aren't"} linked.`;
}

/** A delivery note's number with "D.C." before it, unless somebody has typed that with the number. */
function calledNumber(number: string): string {
  return number && !/^d\.?\s?c/i.test(number) ? `D.C. ${number}` : number;
}
