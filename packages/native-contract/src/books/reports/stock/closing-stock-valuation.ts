import * as z from 'zod/mini';
import { endpoint } from '../../../endpoint';
import { taxMode } from '../report-query';
import type { UnvaluedStock } from './unvalued-stock';

/** One item at the close of a day; at zero and below it is worth nothing. */
export interface ValuedItem extends UnvaluedStock {
  item_id: string;
  item_name: string;
  category: string;
  quantity_on_hand: number;
  /** Of the units that are valued. */
  cost_rate: number;
  valuation: number;
  /** What the value is made of: "[10 × 265.00, 4 × 250.00]". */
  cost_layers: string;
}

export const getClosingStockValuation = endpoint('GET', '/api/zarvo/stock-reports/closing-stock-valuation', {
  query: z.object({
    as_on_date: z.iso.date(),
    /** By what the newest purchases cost, or all at the item's purchase price. */
    method: z._default(z.enum(['purchase_layers', 'current_cost']), 'current_cost'),
    tax_mode: taxMode,
  }),
}).answers<{ data: ValuedItem[] }>();
