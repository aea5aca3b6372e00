import { readJson } from '@zarvo/values/read-json';
import * as z from 'zod/mini';

/** What nearly every report is asked with; both days belong to the period. */
export const periodQuery = { start_date: z.iso.date(), end_date: z.iso.date() };

/** Yes or no, which travel as words; no when it is left out. */
export const flag = z._default(
  z.pipe(
    z.enum(['true', 'false']),
    z.transform(word => word === 'true'),
  ),
  false,
);

/** Whether stock is worth its price with GST or before it. */
export const taxMode = z._default(z.enum(['inclusive', 'exclusive']), 'inclusive');

/** A list of texts, which travels as JSON; empty when it is left out. */
export const textList = z._default(
  z.pipe(z.pipe(z.string(), z.transform(readJson)), z.array(z.string())),
  [],
);
