import * as z from 'zod/mini';
import { endpoint } from '../../../endpoint';
import { periodQuery } from '../report-query';

/** What one party bought or supplied of one packing of a product. */
export interface GroupAnalysisRow {
  /** Empty for a counter bill, which goes by the name and the place on it. */
  party_id: string;
  party: string;
  party_display_name: string;
  place: string;
  phone: string;
  product_id: string;
  product: string;
  packing: string;
  quantity: number;
  return_quantity: number;
  /** In litres or kilograms, by the packing's present size. */
  current_pack_quantity: number;
  return_current_pack_quantity: number;
}

export const getGroupAnalysis = endpoint('GET', '/api/zarvo/analytical-reports/group-analysis', {
  query: z.object({
    ...periodQuery,
    type: z._default(z.enum(['SIN', 'PIN']), 'SIN'),
    /** The id of a stock group. */
    group: z._default(z.string(), ''),
    payment_mode: z.optional(z.enum(['cash', 'credit'])),
    registration: z.optional(z.enum(['registered', 'unregistered'])),
  }),
}).answers<{ data: GroupAnalysisRow[] }>();
