import {
  type BillLine,
  type BillTax,
  isInwardType,
  lineUnits,
  roundQuantity,
} from '@zarvo/bill-model/bill-line';
import { recomputeLine } from '@zarvo/bill-model/line-figures';
import type { BillType } from '@zarvo/native-contract/books/document-fields';
import type { ListedInventoryMovement } from '@zarvo/native-contract/books/goods-movements/inventory-movements';
import { formatGridQuantity } from '~/entry/grid-formats';

// Goods that came or went before their bill. A line that takes them doesn't move them a second time.

export type GoodsKind = 'receipt' | 'delivery';

export function goodsKind(docType: BillType): GoodsKind {
  return isInwardType(docType) ? 'receipt' : 'delivery';
}

export function linkedUnits({ goods_allocations }: Pick<BillLine, 'goods_allocations'>): number {
  return goods_allocations.reduce((sum, { quantity }) => roundQuantity(sum + quantity), 0);
}

/** The entries that the line can still take: the party's own or nobody's, and all of one batch. */
export function offeredGoods(
  line: BillLine,
  entries: readonly ListedInventoryMovement[],
  kind: GoodsKind,
  party: string,
): ListedInventoryMovement[] {
  const [first] = line.goods_allocations;
  const firstEntry = first && entries.find(({ id }) => id === first.movement_id);
  const batch = firstEntry ? firstEntry.stock_batch : line.batch_id;
  const taken = new Set(line.goods_allocations.map(({ movement_id }) => movement_id));
  return entries.filter(
    entry =>
      entry.movement_type === kind &&
      (!entry.party_account || entry.party_account === party) &&
      !taken.has(entry.id) &&
      entry.pending_quantity > 0 &&
      (!first || entry.stock_batch === batch),
  );
}

/** Takes what the line still lacks, or all of the entry for a line that lacks nothing; the line grows to hold it. */
export function linkGoods(line: BillLine, entry: ListedInventoryMovement, tax: BillTax): BillLine {
  const linked = linkedUnits(line);
  const lacking = Math.max(0, roundQuantity(lineUnits(line) - linked));
  const quantity = Math.min(entry.pending_quantity, lacking) || entry.pending_quantity;
  const { id: movement_id, reference, movement_date } = entry;
  const grown = withUnits(line, roundQuantity(linked + quantity));
  return recomputeLine(
    {
      ...grown,
      goods_allocations: [...line.goods_allocations, { movement_id, quantity, reference, movement_date }],
      batch_id: entry.stock_batch,
      batch_number: entry.batch_number,
      manufactured: entry.manufactured,
      expiry: entry.expiry,
    },
    tax,
  );
}

/** A line that grows counts in units: its cases no longer tell how many there are. */
function withUnits(line: BillLine, least: number): BillLine {
  if (lineUnits(line) >= least) return line;
  return { ...line, quantity: least, case_quantity: 0, conversion_basis: 'units' };
}

export function setLinkedQuantity(line: BillLine, index: number, units: number, tax: BillTax): BillLine {
  const quantity = roundQuantity(units);
  const links = line.goods_allocations.map((link, place) => (place === index ? { ...link, quantity } : link));
  return recomputeLine({ ...line, goods_allocations: links }, tax);
}

export function unlinkGoods(line: BillLine, index: number, tax: BillTax): BillLine {
  return recomputeLine({ ...line, goods_allocations: line.goods_allocations.toSpliced(index, 1) }, tax);
}

export function waitingGoodsText(units: number): string {
  return `${formatGridQuantity(units)} came before this bill. Link them, or they count twice.`;
}
