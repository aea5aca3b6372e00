import * as z from 'zod/mini';
import { endpoint } from '../../../endpoint';
import { periodQuery } from '../report-query';

/** Goods that came, or went back, on a delivery challan and wait for their bill. */
export interface PendingDeliveryNote {
  id: string;
  business_purpose: string;
  account_id: string;
  account_name: string;
  item_id: string;
  item_name: string;
  date: string;
  document_reference: string;
  reference: string;
  sku: string;
  /** What no bill has taken yet. */
  pending_quantity: number;
  quoted_unit_price: number;
  pending_value: number;
}

export const getPendingDeliveryNotes = endpoint('GET', '/api/zarvo/special-reports/pending-delivery-notes', {
  query: z.object({ ...periodQuery, business_purpose: z.enum(['purchase', 'purchase_return']) }),
}).answers<{ data: { rows: PendingDeliveryNote[] } }>();
