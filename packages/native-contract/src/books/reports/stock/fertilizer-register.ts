import * as z from 'zod/mini';
import { endpoint } from '../../../endpoint';
import { periodQuery } from '../report-query';

/** A fertiliser over a period, in bags. */
export interface FertilizerRegisterRow {
  item_id: string;
  item_name: string;
  product_name: string;
  packing_label: string;
  /** A litre counts as a kilogram; 0 where the packing tells neither. */
  pack_weight_kg: number;
  opening_stock: number;
  purchase_quantity: number;
  sale_quantity: number;
  sale_return_quantity: number;
  purchase_return_quantity: number;
  leakage: number;
  closing_stock: number;
}

export const getFertilizerRegister = endpoint('GET', '/api/zarvo/stock-reports/fertilizer-register', {
  query: z.object({ ...periodQuery, category: z.optional(z.string()) }),
}).answers<{ data: FertilizerRegisterRow[] }>();
