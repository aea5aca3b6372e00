import * as z from 'zod/mini';
import { endpoint } from '../../../endpoint';
import { stockRowQuery } from './stock-row';

/** An item's stock at the close of the last day, with the price that a bank is told. */
export interface BankStockRow {
  item_id: string;
  item_name: string;
  /** The category's name. */
  group: string;
  closing_stock: number;
  rate: number;
}

const query = z.object(stockRowQuery);

/** At the items' purchase prices. */
export const getBankStock = endpoint('GET', '/api/zarvo/stock-reports/extended?variant=bank', {
  query,
}).answers<{ data: { rows: BankStockRow[] } }>();

/** At what each item last cost with GST; at its purchase price where it wasn't bought. */
export const getBankStockAtCost = endpoint('GET', '/api/zarvo/stock-reports/extended?variant=bank_old', {
  query,
}).answers<{ data: { rows: BankStockRow[] } }>();
