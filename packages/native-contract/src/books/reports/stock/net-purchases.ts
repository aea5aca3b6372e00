import * as z from 'zod/mini';
import { endpoint } from '../../../endpoint';
import { flag } from '../report-query';
import { stockRowQuery } from './stock-row';

/** One product in all its packings, in litres or kilograms. */
export interface NetPurchasesRow {
  group: string;
  item_name: string;
  /** The year's opening with what was bought and given back before the period. */
  opening_stock: number;
  purchases: number;
  purchase_returns: number;
}

/** A JSON array of texts. */
const texts = z._default(
  z.pipe(
    z.string().check(z.refine(text => readTexts(text) !== undefined, 'This is no list.')),
    z.transform((text): string[] => readTexts(text) ?? []),
  ),
  [],
);

function readTexts(text: string): string[] | undefined {
  try {
    const list: unknown = JSON.parse(text);
    return Array.isArray(list) ? list.map(String) : undefined;
  } catch {
    return undefined;
  }
}

export const getNetPurchases = endpoint('GET', '/api/zarvo/stock-reports/extended?variant=net_purchases', {
  query: z.object({
    ...stockRowQuery,
    /** Ids; none for all. */
    categories: texts,
    /** Names; none for all. */
    companies: texts,
    with_opening: flag,
  }),
}).answers<{ data: { rows: NetPurchasesRow[] } }>();
