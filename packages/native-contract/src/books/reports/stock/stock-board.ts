import * as z from 'zod/mini';
import { endpoint } from '../../../endpoint';
import { flag } from '../report-query';

export interface StockBoardRow {
  item_id: string;
  item_name: string;
  category_id: string;
  company_name: string;
  technical_name: string;
  packing_label: string;
  board_quantity: number;
  /** The same in litres or kilograms; 0 for what is counted. */
  bulk_quantity: number;
  mrp: number;
  /** Of the year; what came and went is counted from there on. */
  opening_stock: number;
  inward_qty: number;
  outward_qty: number;
  quantity_on_hand: number;
}

export const getStockBoard = endpoint('GET', '/api/zarvo/stock-reports/stock-board', {
  query: z.object({
    as_of: z.iso.date(),
    /** The order of the rows; those without a company or technical name stand last. */
    variant: z._default(z.enum(['alphabetical', 'company', 'technical']), 'alphabetical'),
    /** Also items without stock. */
    include_zero: flag,
    /** Before the day's first bill, or after its last. */
    balance_at: z._default(z.enum(['start', 'end']), 'start'),
  }),
}).answers<{ data: StockBoardRow[] }>();
