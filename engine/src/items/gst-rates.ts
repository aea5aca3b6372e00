import { type BooksDatabase, values } from '@zarvo/service/database';

/** In percent, rising. */
export function listGstRates(database: BooksDatabase): number[] {
  return values<number>(database, 'SELECT rate FROM gst_rates ORDER BY rate');
}
