import * as z from 'zod/mini';
import { endpoint } from '../../endpoint';

export interface Godown {
  id: string;
  code: string;
  name: string;
}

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
