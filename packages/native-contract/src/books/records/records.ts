import * as z from 'zod/mini';
import { endpoint } from '../../endpoint';

/** Lists that many screens choose from, read as they stand in the books. */
export const listRecords = endpoint('GET', '/api/collections/:collection/records', {
  query: z.object({
    perPage: z._default(z.coerce.number().check(z.int(), z.gte(1), z.lte(500)), 500),
    /** Fields joined by commas, a leading "-" for falling; `created` is the order in which records were made. */
    sort: z.optional(z.string()),
    /** One condition, such as `adjustment_type='CNI'`. */
    filter: z.optional(z.string()),
    /** Fields joined by commas; all when it is left out. */
    fields: z.optional(z.string()),
    /** Adds the record that a field points at, under `expand`. */
    expand: z.optional(z.string()),
  }),
}).answers<{ items: Record<string, unknown>[] }>();
