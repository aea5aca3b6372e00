import type {
  Godown,
  StockAllocation,
  StockPoolEntry,
  StockSourceType,
  StockTransfer,
  TradeChannel,
} from '@zarvo/native-contract/books/stock-pools/stock-pools';
import { optionsOf } from '~/kit/choose/options-of';
import type { SelectOption } from '~/kit/fields/select';
import { formatReportQuantity } from '~/kit/figures/formats';
import { workingDate } from '~/runtime/working-date';
import { remainingQuantity } from '../stock-operations';

export const stockSourceTypeLabels: Record<StockSourceType, string> = {
  opening_balance: 'Opening',
  invoice_item: 'Bill line',
  inventory_movement: 'Goods in / out',
  adjustment: 'Adjustment',
};

export const poolChannelOptions: readonly SelectOption<TradeChannel>[] = [
  { value: '', label: '—' },
  { value: 'wholesale', label: 'Wholesale' },
  { value: 'retail', label: 'Retail' },
];

export function poolLabel(channel: string): string {
  return poolChannelOptions.find(({ value }) => value === channel)?.label ?? channel;
}

export function godownChoices(godowns: readonly Godown[]): SelectOption[] {
  return [{ value: '', label: '—' }, ...optionsOf(godowns)];
}

/** A stock entry as the grid lists it. */
export interface EntryLine extends StockPoolEntry {
  id: string;
}

export function entryLines(entries: readonly StockPoolEntry[]): EntryLine[] {
  return entries.map(entry => ({ ...entry, id: stockSourceKey(entry) }));
}

export function stockSourceKey({ source_type, source_id }: StockPoolEntry): string {
  return `${source_type}:${source_id}`;
}

/** What of an entry lies in no godown or pool yet; below zero when more was assigned than it moved. */
export function quantityToPlace(
  { quantity }: StockPoolEntry,
  allocations: readonly Pick<StockAllocation, 'id' | 'quantity'>[],
): number {
  return remainingQuantity(quantity, allocations);
}

/** Why lines can't be saved; empty when they can. */
export function allocationProblem(entry: StockPoolEntry, lines: readonly StockAllocation[]): string {
  if (lines.some(({ location, trade_channel }) => !location && !trade_channel)) {
    return 'Choose a godown or a wholesale / retail pool on every line.';
  }
  if (quantityToPlace(entry, lines) >= 0) return '';
  const held = lines.reduce((sum, { quantity }) => sum + quantity, 0);
  const moved = formatReportQuantity(Math.abs(entry.quantity));
  return `The lines hold ${formatReportQuantity(held)}, more than the entry's ${moved}.`;
}

/**
 * The lines in the order in which they are saved. Those that shrink go before those that grow: at no moment do they
 * hold more than the entry, which the books would refuse.
 */
export function inSavingOrder(
  lines: readonly StockAllocation[],
  saved: readonly StockAllocation[],
): StockAllocation[] {
  const before = new Map(saved.map(({ id, quantity }) => [id, quantity]));
  const growth = ({ id, quantity }: StockAllocation) => quantity - (before.get(id) ?? 0);
  return lines.toSorted((a, b) => growth(a) - growth(b));
}

export function blankTransfer(product: string): StockTransfer {
  return {
    id: '',
    product,
    item_name: '',
    transfer_date: workingDate(),
    quantity: 0,
    from_location: '',
    to_location: '',
    from_channel: '',
    to_channel: '',
    reference: '',
    narration: '',
  };
}

export function transferProblem(transfer: StockTransfer): string {
  const { transfer_date, quantity, from_location, from_channel, to_location, to_channel } = transfer;
  if (!transfer_date || !(quantity > 0)) return 'Enter the date and a quantity more than zero.';
  return from_location === to_location && from_channel === to_channel
    ? 'Choose a different godown or pool to move the stock to.'
    : '';
}

/** A place such as "Main · Wholesale". */
export function placeText(godown: string, channel: string): string {
  return [godown, channel && poolLabel(channel)].filter(Boolean).join(' · ') || '—';
}
