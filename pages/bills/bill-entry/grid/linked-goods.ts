import {
  type BillLine,
  type BillTax,
  isInwardType,
  lineUnits,
  roundQuantity,
} from '@zarvo/bill-model/bill-line';
import { hasBatchDetails, sameBatchNumber } from '@zarvo/bill-model/line-batches';
import { recomputeLine } from '@zarvo/bill-model/line-figures';
import { setLineGodown } from '@zarvo/bill-model/line-godowns';
import type { BillType } from '@zarvo/native-contract/books/document-fields';
import type { ListedInventoryMovement } from '@zarvo/native-contract/books/goods-movements/inventory-movements';
import { formatBatchDate } from '@zarvo/values/batch-dates';
import { formatGridQuantity } from '~/entry/grid-formats';

// Linking a line to goods that came or went before their bill. Such a line doesn't move them a second time.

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
  const ofParty = entries.filter(
    ({ movement_type, party_account }) =>
      movement_type === kind && (!party_account || party_account === party),
  );
  return linkableGoods(line, ofParty);
}

/** The goods among the party's entries that the line can still take. */
export function linkableGoods(
  line: BillLine,
  entries: readonly ListedInventoryMovement[],
): ListedInventoryMovement[] {
  const [first] = line.goods_allocations;
  const firstEntry = first && entries.find(({ id }) => id === first.movement_id);
  const batches = [line.batch_id, firstEntry?.stock_batch];
  const taken = new Set(line.goods_allocations.map(({ movement_id }) => movement_id));
  return entries.filter(
    ({ id, pending_quantity, stock_batch }) =>
      !taken.has(id) && pending_quantity > 0 && (!first || batches.includes(stock_batch)),
  );
}

export function pendingUnits(entries: readonly ListedInventoryMovement[]): number {
  return entries.reduce((sum, { pending_quantity }) => roundQuantity(sum + pending_quantity), 0);
}

/** The number by which people call a delivery note; empty where none was noted. */
export function goodsNumber({
  document_reference,
  reference,
}: Pick<ListedInventoryMovement, 'document_reference' | 'reference'>): string {
  return document_reference || reference;
}

/**
 * Links goods to a line. It takes what the line still lacks, or all of the entry for a line that lacks nothing; the
 * line grows to hold it. What is typed of the batch stays, and so does a godown that the user chose: otherwise the line
 * shows where the goods lie.
 */
export function linkGoods(line: BillLine, entry: ListedInventoryMovement, tax: BillTax): BillLine {
  const linked = linkedUnits(line);
  const lacking = Math.max(0, roundQuantity(lineUnits(line) - linked));
  const quantity = Math.min(entry.pending_quantity, lacking) || entry.pending_quantity;
  const { id: movement_id, movement_date } = entry;
  const link = { movement_id, quantity, reference: goodsNumber(entry), movement_date };
  const grown = withUnits(line, roundQuantity(linked + quantity));
  const showsGodown = !line.godown_chosen && linked + quantity >= lineUnits(grown);
  return recomputeLine(
    {
      ...(showsGodown ? placedAs(grown, entry) : grown),
      goods_allocations: [...line.goods_allocations, link],
      ...(!line.batch_id && !hasBatchDetails(line) && batchOf(entry)),
    },
    tax,
  );
}

function batchOf({ stock_batch, batch_number, manufactured, expiry }: ListedInventoryMovement) {
  return { batch_id: stock_batch, batch_number, manufactured, expiry };
}

function placedAs(line: BillLine, { stock_locations }: ListedInventoryMovement): BillLine {
  const [first, ...others] = stock_locations;
  if (!others.length) return setLineGodown(line, first?.location ?? '');
  const { stock_location: _, ...rest } = line;
  return { ...rest, recorded_godowns: stock_locations };
}

/** A line with at least these units. One that grows counts in units: its cases no longer tell how many there are. */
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

/** What a delivery note says of a batch that the bill calls otherwise; empty where they agree. */
export function otherBatchText(line: BillLine, entries: readonly ListedInventoryMovement[]): string {
  const number = line.batch_number.trim();
  const linked = new Set(line.goods_allocations.map(({ movement_id }) => movement_id));
  const other = entries.find(
    ({ id, batch_number, stock_batch }) =>
      linked.has(id) && number && batch_number && stock_batch !== line.batch_id,
  );
  if (!other) return '';
  const [came, billed] = [other, line].map(({ batch_number, expiry }) => {
    const until =
      sameBatchNumber(other.batch_number, number) && expiry && ` (exp ${formatBatchDate(expiry)})`;
    return `${batch_number}${until || ''}`;
  });
  return `the goods came as batch ${came}. This bill's batch ${billed} will count.`;
}
