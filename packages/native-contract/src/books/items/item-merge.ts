import * as z from 'zod/mini';
import { endpoint } from '../../endpoint';

// An item that was entered twice is merged into the one that is kept.

export interface ItemMerge {
  from_name: string;
  into_name: string;
  /** The kept item. */
  into: string;
  /** What the kept item has in stock after the merge. */
  stock_on_hand: number;
  /** How many records of each kind move. */
  invoice_lines: number;
  batches_moved: number;
  /** Batches that become one with a batch of the kept item. */
  batches_joined: number;
  opening_lots: number;
  goods_movements: number;
  adjustments: number;
  godown_entries: number;
  transfers: number;
  drafts: number;
}

/** The id in the path is of the item that goes. */
const into = { body: z.object({ into: z.string() }) };

/** Changes nothing, and refuses what the merge would refuse. */
export const previewItemMerge = endpoint('POST', '/api/zarvo/items/:id/merge-preview', into).answers<{
  data: ItemMerge;
}>();
export const mergeItems = endpoint('POST', '/api/zarvo/items/:id/merge', into).answers<{
  data: ItemMerge;
}>();
