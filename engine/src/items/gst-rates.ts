import { type BooksDatabase, prepared } from '@zarvo/service/database';

/** In percent, rising. */
export function listGstRates(database: BooksDatabase): number[] {
  return prepared(database, 'SELECT rate FROM gst_rates ORDER BY rate').pluck().all() as number[];
}
