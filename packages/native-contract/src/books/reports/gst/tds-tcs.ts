import * as z from 'zod/mini';
import { endpoint } from '../../../endpoint';
import { periodQuery } from '../report-query';

/** What a party bought or supplied on credit. */
export interface TdsTcsRow {
  account_id: string;
  name: string;
  city: string;
  pan: string;
  /** Of the goods, before discounts. */
  gross: number;
  /** The totals of the bills. */
  net: number;
}

export const getTdsTcs = endpoint('GET', '/api/zarvo/reports/tds-tcs', {
  query: z.object({
    ...periodQuery,
    /** Sales or purchases. */
    direction: z.enum(['S', 'P']),
    basis: z.optional(z.literal('T')),
    rate: z.optional(z.literal('0')),
    minimum: z.optional(z.literal('0')),
  }),
}).answers<{ data: TdsTcsRow[] }>();
