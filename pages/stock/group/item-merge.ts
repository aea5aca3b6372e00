/*
 * Narrows a list of stock items to possible merge targets for one of them, and puts the counts
 * that a merge reports into one readable line. Both functions only compute from their arguments.
 */
import type { ItemMerge } from '@zarvo/native-contract/books/items/item-merge';
import type { StockItem } from '@zarvo/native-contract/books/items/items';
import { compactCode } from '@zarvo/values/item-name';
import { compareText } from '@zarvo/values/text-order';
import { formatCount } from '~/kit/figures/formats';

/**
 * Conversion factors are fractions, so two equal ones may differ in their last digits; a gap below
 * this counts as none.
 */
const SAME_FACTOR = 1e-9;

/** The items that one can be merged into: those of its packing, by name. */
export function mergeCandidates(item: StockItem, items: readonly StockItem[]): StockItem[] {
  // The filter makes a new array, so sorting it leaves the caller's list in its order.
  return items
    .filter(
      other =>
        other.id !== item.id &&
        other.entry_type === 'ITEM' &&
        compactCode(other.packing_label) === compactCode(item.packing_label) &&
        Math.abs(other.quantity_conversion_factor - item.quantity_conversion_factor) < SAME_FACTOR,
    )
    .sort((a, b) => compareText(a.name, b.name));
}

/** What a merge moves, such as "1 bill line, 3 batches". */
export function describeMergeMoves(merge: ItemMerge): string {
  const joining = merge.batches_joined;
  const joined = joining
    ? ` (${formatCount(joining)} joining the kept item's batch of the same number and dates)`
    : '';
  // Joined batches count in the total too: 2 moved and 1 joining read "3 batches (1 joining …)".
  const moves: [count: number, one: string, many: string, more?: string][] = [
    [merge.invoice_lines, 'bill line', 'bill lines'],
    [merge.batches_moved + joining, 'batch', 'batches', joined],
    [merge.opening_lots, 'opening lot', 'opening lots'],
    [merge.goods_movements, 'goods in / out entry', 'goods in / out entries'],
    [merge.adjustments, 'damage / break', 'damages / breaks'],
    [merge.godown_entries, 'godown entry', 'godown entries'],
    [merge.transfers, 'godown transfer', 'godown transfers'],
    [merge.drafts, 'unfinished entry', 'unfinished entries'],
  ];
  const parts = moves
    .filter(([count]) => count !== 0)
    .map(([count, one, many, more = '']) => `${formatCount(count)} ${count === 1 ? one : many}${more}`);
  // With all counts zero the joined text is empty, and the sentence takes its place.
  return parts.join(', ') || 'it has no transactions';
}
