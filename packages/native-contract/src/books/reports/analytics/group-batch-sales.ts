import * as z from 'zod/mini';
import { endpoint } from '../../../endpoint';
import { saleBillQuery } from '../lines/bill-lines';
import { periodQuery } from '../report-query';

export interface GroupBatchSale {
  id: string;
  product_id: string;
  party_name: string;
  invoice_number: string;
  /** The shop's own number, or the delivery note of goods without a bill. */
  book_reference: string;
  /** Empty for goods that aren't billed yet. */
  invoice_id: string;
  date: string;
  product_name: string;
  packing: string;
  batch: string;
  manufactured: string;
  expiry: string;
  quantity: number;
}

export const getGroupBatchSales = endpoint('GET', '/api/zarvo/analytical-reports/group-batch-sales', {
  query: z.object({
    ...periodQuery,
    ...saleBillQuery,
    /** The id of a stock group. */
    group_id: z._default(z.string(), ''),
  }),
}).answers<{ data: { rows: GroupBatchSale[] } }>();
