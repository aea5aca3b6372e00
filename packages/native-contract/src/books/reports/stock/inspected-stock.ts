import * as z from 'zod/mini';
import { endpoint } from '../../../endpoint';
import { type StockRow, stockRowQuery } from './stock-row';

// The two statements of stock in the form that the agriculture department inspects.

const query = z.object({ ...stockRowQuery, invoice_type: z.optional(z.literal('SIN')) });

export const getDepartmentStock = endpoint(
  'GET',
  '/api/zarvo/stock-reports/extended?variant=department_stock',
  { query },
).answers<{ data: { rows: StockRow[] } }>();

/** What came and went since the year began, before the period and in it. */
export interface FertilizerStockRow
  extends Pick<
    StockRow,
    | 'item_id'
    | 'item_name'
    | 'company_name'
    | 'technical_name'
    | 'packing_factor'
    | 'inward'
    | 'outward'
    | 'closing_stock'
  > {
  /** At the start of the year. */
  standing_opening: number;
  before_inward: number;
  /** Without the opening. */
  total_receipts: number;
  before_outward: number;
  total_issues: number;
}

export const getFertilizerStock = endpoint('GET', '/api/zarvo/stock-reports/extended?variant=fertilizer', {
  query,
}).answers<{ data: { rows: FertilizerStockRow[] } }>();
