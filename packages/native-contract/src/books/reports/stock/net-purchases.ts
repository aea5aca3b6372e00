import * as z from 'zod/mini';
import { endpoint } from '../../../endpoint';
import { flag, textList } from '../report-query';
import { stockRowQuery } from './stock-row';

/** One product in all its packings, in litres or kilograms. */
export interface NetPurchasesRow {
  group: string;
  item_name: string;
  /** The year's opening with what was bought and given back before the period. */
  opening_stock: number;
  purchases: number;
  purchase_returns: number;
  /** The names of packings that were bought and add nothing, because nobody says how much they hold. */
  without_size: string[];
}

export const getNetPurchases = endpoint('GET', '/api/zarvo/stock-reports/extended?variant=net_purchases', {
  query: z.object({
    ...stockRowQuery,
    /** Ids; none for all. */
    categories: textList,
    /** Names; none for all. */
    companies: textList,
    with_opening: flag,
  }),
}).answers<{ data: { rows: NetPurchasesRow[] } }>();
