import * as z from 'zod/mini';
import { endpoint, LIST_BYTES } from '../../../endpoint';
import type { BillType } from '../../document-fields';
import type { SavedInvoice } from '../../documents/saved-invoice';
import { lineText } from '../../text-up-to';
import { periodQuery, textList } from '../report-query';

/** A line billed with a party, and the price that was agreed for it afterwards. */
export interface RateDifferenceRow {
  line_id: string;
  invoice_id: string;
  invoice_number: string;
  invoice_date: string;
  /** The day on which the books took the bill. */
  date: string;
  kind: BillType;
  account_id: string;
  product_id: string;
  product_name: string;
  company: string;
  batch: string;
  quantity: number;
  /** For a unit with its GST, as prices are agreed. */
  billed_rate: number;
  /** 0 where none was agreed. */
  agreed_rate: number;
  /** The note that credits the difference; empty for none. */
  credited_note_id: string;
  /** 2025-26 for a line of last year's books; empty for one of these. */
  year: string;
}

interface PartyBalance {
  account_id: string;
  /** Above zero in debit. */
  closing: number;
  /** The side on which a balance of zero stands. */
  zero_direction: 'credit' | 'debit';
}

export const getRateDifference = endpoint(
  'GET',
  '/api/zarvo/special-reports/extended?report=rate-difference',
  {
    query: z.object({
      ...periodQuery,
      view: z.optional(z.literal('detail')),
      kind: z.optional(z.literal('all')),
      /** The parties' ids. A period that begins before the year has last year's lines, too. */
      accounts: textList,
      order: z._default(z.enum(['date', 'product', 'invoice']), 'date'),
    }),
  },
).answers<{
  data: {
    rows: RateDifferenceRow[];
    account_balances: PartyBalance[];
    /** Why last year's lines are missing; empty where none are. */
    notice: string;
  };
}>();

/** A bill with such lines, be it of last year: then it names the party and its items as these books know them. */
export const getRateDifferenceBill = endpoint(
  'GET',
  '/api/zarvo/special-reports/rate-difference/bills/:id',
).answers<SavedInvoice>();

const agreedPrice = z.object({
  line_id: lineText,
  invoice_id: lineText,
  /** What the page had read: whoever changed the line meanwhile is not overruled. */
  expected_agreed_price: z.number(),
  expected_quantity: z.number(),
  product_id: lineText,
  batch: lineText,
  agreed_price: z.number(),
});
export type AgreedPriceChange = z.infer<typeof agreedPrice>;

/** All of them or none. */
export const saveAgreedPrices = endpoint('PUT', '/api/zarvo/special-reports/rate-difference/prices', {
  body: z.object({
    changes: z.array(agreedPrice),
    /** The user knows that a price of 0 clears it. */
    confirm_nonpositive: z.boolean(),
  }),
  maxBodyBytes: LIST_BYTES,
}).answers();
