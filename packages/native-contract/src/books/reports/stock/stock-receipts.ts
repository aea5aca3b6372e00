import * as z from 'zod/mini';
import { endpoint } from '../../../endpoint';
import type { ColumnsByDay } from '../../columns';
import { type StockRow, stockRowQuery } from './stock-row';

/** One purchase, or what one customer gave back. */
interface StockReceipt {
  item_id: string;
  party_name: string;
  date: string;
  /** The number of its bill, else of its delivery note. */
  reference: string;
  batch_number: string;
  /** Empty without a bill. */
  invoice_id: string;
}

export interface MovementReceipt extends StockReceipt {
  manufactured: string;
  expiry: string;
  purchases: number;
  sales_returns: number;
}

export interface SourceReceipt extends StockReceipt {
  quantity: number;
}

export const getDailyMovement = endpoint('GET', '/api/zarvo/stock-reports/extended?variant=daily_movement', {
  query: z.object(stockRowQuery),
}).answers<{ data: { rows: StockRow[]; receipts: ColumnsByDay<MovementReceipt> } }>();

/** `outward` is what was sold and what went back to suppliers; `closing_stock` is without the damaged goods, too. */
export const getSourceStatement = endpoint(
  'GET',
  '/api/zarvo/stock-reports/extended?variant=source_statement',
  { query: z.object(stockRowQuery) },
).answers<{ data: { rows: StockRow[]; receipts: ColumnsByDay<SourceReceipt> } }>();
