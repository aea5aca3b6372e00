import * as z from 'zod/mini';
import { endpoint } from '../../../endpoint';
import { periodQuery } from '../report-query';

/** A bill or a return on which a discount was given; amounts of returns are below zero. */
export interface ExtraDiscountRow {
  invoice_id: string;
  kind: 'SIN' | 'SR' | 'PIN' | 'PR';
  party_id: string;
  party_name: string;
  date: string;
  invoice_number: string;
  place: string;
  /** Of the item lines: charges are left out. */
  gross_amount: number;
  net_amount: number;
  /** What the second stage took, and what the others did: together the bill's discount. */
  extra_discount: number;
  discount_amount: number;
}

export const getExtraDiscounts = endpoint('GET', '/api/zarvo/analytical-reports/extra-discounts', {
  query: z.object({
    ...periodQuery,
    party_type: z._default(z.enum(['customer', 'supplier']), 'customer'),
    stage: z.optional(z.literal('both')),
    view: z.optional(z.literal('combined')),
    registration: z.optional(z.enum(['registered', 'unregistered'])),
  }),
}).answers<{ data: { rows: ExtraDiscountRow[] } }>();
