import * as z from 'zod/mini';
import { endpoint } from '../../endpoint';
import { lineText, longText, textUpTo } from '../text-up-to';

export interface Godown {
  id: string;
  code: string;
  name: string;
}

const godown = {
  body: z.object({
    code: textUpTo(20),
    name: textUpTo(60).check(z.regex(/\S/, 'Enter the godown name.')),
  }),
};

export const listGodowns = endpoint('GET', '/api/zarvo/stock-pools/locations').answers<{ data: Godown[] }>();
export const createGodown = endpoint('POST', '/api/zarvo/stock-pools/locations', godown).answers<{
  data: Godown;
}>();
export const updateGodown = endpoint('PUT', '/api/zarvo/stock-pools/locations/:id', godown).answers<{
  data: Godown;
}>();
export const removeGodown = endpoint('DELETE', '/api/zarvo/stock-pools/locations/:id').answers();

/** Where the stock lies, for a bill under entry. */
export interface GodownStock {
  locations: Godown[];
  /** `location` is empty for stock in no godown. */
  balances: { product: string; location: string; quantity: number }[];
  /** Item id → the godown last used for it. */
  last_inward: Record<string, string>;
  last_outward: Record<string, string>;
}

export const readGodownStock = endpoint('GET', '/api/zarvo/stock-pools/godown-stock', {
  /** The bill under edit, whose own lines don't count. */
  query: z.object({ exclude_invoice: z._default(z.string(), '') }),
}).answers<{ data: GodownStock }>();

/** The pool that stock is sold from; empty for none. */
const tradeChannel = z.enum(['', 'wholesale', 'retail']);
export type TradeChannel = z.infer<typeof tradeChannel>;

const sourceType = z.enum(['opening_balance', 'invoice_item', 'inventory_movement', 'adjustment']);
export type StockSourceType = z.infer<typeof sourceType>;

/** Places a part of one stock entry in a godown, a pool or both. */
const stockAllocation = z.object({
  source_type: sourceType,
  /** The bill line, goods entry or adjustment; the item itself for its opening stock. */
  source_id: lineText,
  /** Empty for no godown. */
  location: lineText,
  /** Empty for the entry's own pool. */
  trade_channel: tradeChannel,
  quantity: z.number().check(z.gt(0, 'Enter a quantity more than zero.')),
});
export type StockAllocationFields = z.infer<typeof stockAllocation>;

export interface StockAllocation extends StockAllocationFields {
  id: string;
}

/** All that one bill line, goods entry, adjustment or the opening stock moved of an item. */
export interface StockPoolEntry {
  source_type: StockSourceType;
  source_id: string;
  /** Empty for the opening stock. */
  date: string;
  reference: string;
  /** Below zero for goods that went. */
  quantity: number;
  trade_channel: string;
  allocations: StockAllocation[];
  /** The item's page in the statutory registers. */
  register_page: string;
}

/** The opening stock first, then by date. */
export const listStockSources = endpoint('GET', '/api/zarvo/stock-pools/sources', {
  query: z.object({ product: lineText }),
}).answers<{ data: StockPoolEntry[] }>();

const allocation = { body: stockAllocation };

export const createStockAllocation = endpoint(
  'POST',
  '/api/zarvo/stock-pools/allocations',
  allocation,
).answers<{ data: StockAllocation }>();
export const updateStockAllocation = endpoint(
  'PUT',
  '/api/zarvo/stock-pools/allocations/:id',
  allocation,
).answers<{ data: StockAllocation }>();
export const removeStockAllocation = endpoint('DELETE', '/api/zarvo/stock-pools/allocations/:id').answers();

/** Stock that goes from one godown or pool to another; the item's total stays. */
const stockTransfer = z.object({
  product: lineText,
  transfer_date: z.iso.date(),
  quantity: z.number().check(z.gt(0, 'Enter a quantity more than zero.')),
  from_location: lineText,
  to_location: lineText,
  from_channel: tradeChannel,
  to_channel: tradeChannel,
  reference: lineText,
  narration: longText,
});
export type StockTransferFields = z.infer<typeof stockTransfer>;

export interface StockTransfer extends StockTransferFields {
  id: string;
  item_name: string;
}

export const listStockTransfers = endpoint('GET', '/api/zarvo/stock-pools/transfers', {
  /** Of every item, where nothing is said. */
  query: z.object({ product: z._default(lineText, '') }),
}).answers<{ data: StockTransfer[] }>();

const transfer = { body: stockTransfer };
const editedTransfer = z.extend(stockTransfer, {
  /** The transfer that the page knew: only what differs from it is changed. Without it, everything is. */
  laid_over: z.optional(stockTransfer),
});
type SavedTransfer = Omit<StockTransfer, 'item_name'>;

export const createStockTransfer = endpoint('POST', '/api/zarvo/stock-pools/transfers', transfer).answers<{
  data: SavedTransfer;
}>();
export const updateStockTransfer = endpoint('PUT', '/api/zarvo/stock-pools/transfers/:id', {
  body: editedTransfer,
}).answers<{ data: SavedTransfer; before: StockTransfer }>();
export const removeStockTransfer = endpoint('DELETE', '/api/zarvo/stock-pools/transfers/:id').answers();

export const saveRegisterPage = endpoint('PUT', '/api/zarvo/stock-pools/products/:id', {
  body: z.object({
    register_page: textUpTo(20),
    /** Stays as it is when left out. */
    register_sequence: z.optional(z.int()),
  }),
}).answers();
