import {
  type BillLine,
  type BillTax,
  isInwardType,
  isItemLine,
  lineUnits,
  linkedUnits,
  roundQuantity,
} from '@zarvo/bill-model/bill-line';
import { hasBatchDetails, sameBatchNumber, splitLineByBatch } from '@zarvo/bill-model/line-batches';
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

/** Tells what is left of goods entries after all that the lines of the bill take from them. */
export function goodsLeft(lines: readonly BillLine[]) {
  const taken = new Map<string, number>();
  for (const { movement_id, quantity } of lines.flatMap(line => line.goods_allocations)) {
    taken.set(movement_id, roundQuantity((taken.get(movement_id) ?? 0) + quantity));
  }
  return (entries: readonly ListedInventoryMovement[]): ListedInventoryMovement[] =>
    entries
      .map(entry => ({
        ...entry,
        pending_quantity: roundQuantity(entry.pending_quantity - (taken.get(entry.id) ?? 0)),
      }))
      .filter(({ pending_quantity }) => pending_quantity > 0);
}

/** What the bill can still take of goods that the party moved, or nobody named. */
export function offeredGoods(
  lines: readonly BillLine[],
  entries: readonly ListedInventoryMovement[],
  kind: GoodsKind,
  party: string,
): ListedInventoryMovement[] {
  const ofParty = entries.filter(
    ({ movement_type, party_account }) =>
      movement_type === kind && (!party_account || party_account === party),
  );
  return goodsLeft(lines)(ofParty);
}

/** How far goods are from a line's batch: 0 are of that batch, 1 of its number with other dates, 2 of another one. */
export function batchMisfit(
  { batch_id, batch_number }: BillLine,
  entry: Pick<ListedInventoryMovement, 'stock_batch' | 'batch_number'>,
): number {
  if (batch_id && entry.stock_batch === batch_id) return 0;
  return batch_number.trim() && sameBatchNumber(entry.batch_number, batch_number) ? 1 : 2;
}

/**
 * The goods that fit the line stand first, since Enter takes the first: those of its own batch, then of the delivery
 * note that it names, then of the bill's party. Among those of its batch, note and party decide as well.
 */
export function fittingFirst(
  line: BillLine,
  entries: readonly ListedInventoryMovement[],
): ListedInventoryMovement[] {
  const number = plainNumber(line.delivery_reference);
  const misfit = (entry: ListedInventoryMovement) => {
    const isOfNote = number !== '' && plainNumber(goodsNumber(entry)) === number;
    const ofParty = entry.party_account ? 1 : 2;
    return 3 * batchMisfit(line, entry) + (isOfNote ? 0 : ofParty);
  };
  return entries.toSorted((one, other) => misfit(one) - misfit(other));
}

/** "D.C. No. 72" is the delivery note 72. */
function plainNumber(text: string): string {
  return text
    .trim()
    .toUpperCase()
    .replace(/^D\.?\s?C(NO|[\s.:/-])*/, '');
}

/** The units that the bill itself would move. */
export function unlinkedUnits(line: BillLine): number {
  return isItemLine(line) && line.calculation_mode !== 'amount'
    ? roundQuantity(lineUnits(line) - linkedUnits(line))
    : 0;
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

interface LinkedEntry {
  /** With what is left of it. */
  entry: ListedInventoryMovement;
  /** All entries of the item, which tell of what batch the goods are that the line has already. */
  others: readonly ListedInventoryMovement[];
}

/**
 * Links goods to a line, which takes what it still lacks, or all of the entry where it lacks nothing. Goods of another
 * batch than those that it has linked already go to a line of their own, and take their units along.
 */
export function linkGoods(
  lines: readonly BillLine[],
  id: string,
  { entry, others }: LinkedEntry,
  newId: string,
  tax: BillTax,
): BillLine[] {
  const before = lines.find(other => other.id === id);
  if (!before) return [...lines];
  const line = withRoomFor(before, entry, others);
  const lacking = Math.max(0, unlinkedUnits(line));
  const quantity = Math.min(entry.pending_quantity, lacking) || entry.pending_quantity;
  const grown = withUnits(line, roundQuantity(linkedUnits(line) + quantity));
  if (!isOtherBatch(line, entry, others)) {
    return lines.map(other => (other === before ? withLink(grown, entry, quantity, tax) : other));
  }
  const [first, rest] = splitLineByBatch(grown, roundQuantity(lineUnits(grown) - quantity), newId, tax);
  const own = withLink(rest, entry, quantity, tax);
  return lines.flatMap(other => (other === before ? [first, own] : other));
}

/** On a line that lacks nothing, goods of its batch take the place of those that came as another one. */
function withRoomFor(
  line: BillLine,
  entry: ListedInventoryMovement,
  others: readonly ListedInventoryMovement[],
): BillLine {
  if (unlinkedUnits(line) > 0) return line;
  const misfit = batchMisfit(line, entry);
  const replaced = new Set(
    others.filter(other => other.batch_number && batchMisfit(line, other) > misfit).map(({ id }) => id),
  );
  return {
    ...line,
    goods_allocations: line.goods_allocations.filter(({ movement_id }) => !replaced.has(movement_id)),
  };
}

/** The bill itself names the batch of goods that came without one. */
function isOtherBatch(
  { goods_allocations: links, batch_id, batch_number }: BillLine,
  entry: ListedInventoryMovement,
  others: readonly ListedInventoryMovement[],
): boolean {
  if (!links.length || !entry.batch_number.trim()) return false;
  const linked = others.filter(({ id }) => links.some(link => link.movement_id === id));
  const batches = [batch_id, ...linked.map(({ stock_batch }) => stock_batch)];
  return !batches.includes(entry.stock_batch) && !sameBatchNumber(entry.batch_number, batch_number);
}

/** What is typed of the batch stays, and so does a godown that the user chose: otherwise the line shows where the goods lie. */
function withLink(line: BillLine, entry: ListedInventoryMovement, quantity: number, tax: BillTax): BillLine {
  const { id: movement_id, movement_date } = entry;
  const links = line.goods_allocations;
  const before = links.find(link => link.movement_id === movement_id);
  const link = { movement_id, quantity, reference: goodsNumber(entry), movement_date };
  const showsGodown = !line.godown_chosen && linkedUnits(line) + quantity >= lineUnits(line);
  return recomputeLine(
    {
      ...(showsGodown ? placedAs(line, entry) : line),
      goods_allocations: before
        ? links.map(old =>
            old === before ? { ...old, quantity: roundQuantity(old.quantity + quantity) } : old,
          )
        : [...links, link],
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
  const other = findOtherBatch(line, entries);
  return other ? `the goods came as batch ${other.came}. This bill's batch ${other.billed} will count.` : '';
}

interface OtherBatch {
  entry: ListedInventoryMovement;
  /** What the delivery note and the bill call the batch. */
  came: string;
  billed: string;
}

/** The goods of a line that came as another batch than the bill calls them. */
export function findOtherBatch(
  line: BillLine,
  entries: readonly ListedInventoryMovement[],
): OtherBatch | undefined {
  const number = line.batch_number.trim();
  const linked = new Set(line.goods_allocations.map(({ movement_id }) => movement_id));
  const entry = entries.find(
    ({ id, batch_number, stock_batch }) =>
      linked.has(id) && number && batch_number && stock_batch !== line.batch_id,
  );
  if (!entry) return undefined;
  const [came = '', billed = ''] = [entry, line].map(({ batch_number, expiry }) => {
    const until =
      sameBatchNumber(entry.batch_number, number) && expiry && ` (exp ${formatBatchDate(expiry)})`;
    return `${batch_number}${until || ''}`;
  });
  return { entry, came, billed };
}
