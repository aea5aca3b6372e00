import * as z from 'zod/mini';
import { endpoint, LIST_BYTES } from '../../endpoint';

export interface Packing {
  id: string;
  /** As bills print it. */
  label: string;
  /** How much one pack holds. */
  quantity: number;
  unit: 'ml' | 'l' | 'g' | 'kg' | 'nos';
  /** The number of items in it. */
  items: number;
}

/** A removal, a change, or a new packing, which has no id yet. */
const packingChange = z.union([
  z.object({ id: z.string(), delete: z.literal(true) }),
  z.object({ id: z.optional(z.string()), label: z.string(), quantity: z.number(), unit: z.string() }),
]);

export type PackingChange = z.infer<typeof packingChange>;

/** Volumes, weights, then counts, each by size. */
export const listPackings = endpoint('GET', '/api/zarvo/packings').answers<{ data: Packing[] }>();

/** Takes what changed only, and saves all of it or nothing. */
export const savePackings = endpoint('PUT', '/api/zarvo/packings', {
  body: z.object({ packings: z.array(packingChange) }),
  maxBodyBytes: LIST_BYTES,
}).answers();
