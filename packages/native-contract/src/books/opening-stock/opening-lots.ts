import * as z from 'zod/mini';
import { endpoint, LIST_BYTES } from '../../endpoint';
import { textUpTo } from '../text-up-to';

const openingLot = z.object({
  /** Left out for a lot that was never saved. */
  id: z.optional(z.string()),
  /** The item's batch; empty for one that is only typed. */
  stock_batch: z.string(),
  /** Its number, empty for stock without a batch. */
  batch: textUpTo(30),
  /** YYYY-MM-DD, or empty. */
  manufactured: textUpTo(40),
  expiry: textUpTo(40),
  quantity: z
    .number('Enter a quantity.')
    .check(z.gte(0, 'Enter a quantity of 0 or more.'), z.lte(1e9, 'This quantity is too large.')),
});

export type OpeningLotFields = z.infer<typeof openingLot>;

export interface OpeningLot extends OpeningLotFields {
  id: string;
  /** Lines of bills and stock documents on the batch: from the first one on, its number and dates are fixed. */
  lines: number;
  /** What has gone out of the batch and no other receipt covers: it can't open with less. */
  out: number;
  on_hand: number;
}

export interface OpeningLots {
  /** The item's opening stock as booked, what its lots hold, and the first less the second. */
  declared_quantity: number;
  allocated_quantity: number;
  difference: number;
  lots: OpeningLot[];
}

export const readOpeningLots = endpoint('GET', '/api/zarvo/items/:id/opening-lots').answers<{
  data: OpeningLots;
}>();

/** Takes all lots of the item: they replace those it had. */
export const saveOpeningLots = endpoint('PUT', '/api/zarvo/items/:id/opening-lots', {
  body: z.array(openingLot).check(z.maxLength(10_000)),
  maxBodyBytes: LIST_BYTES,
}).answers();
