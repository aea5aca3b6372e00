import * as z from 'zod/mini';
import { endpoint } from '../../../endpoint';
import { stockRowQuery } from './stock-row';

/** A batch as one line of a purchase bill has it. */
export interface ExpiryRow {
  invoice_id: string;
  item_id: string;
  item_name: string;
  batch_number: string;
  manufactured: string;
  expiry: string;
}

/** What expires first comes first, what never does last. */
export const getExpiryRegister = endpoint(
  'GET',
  '/api/zarvo/stock-reports/extended?variant=expiry_register',
  { query: z.object({ ...stockRowQuery, category: z.optional(z.string()) }) },
).answers<{ data: { rows: ExpiryRow[] } }>();
