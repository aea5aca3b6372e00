import { type BooksDatabase, values } from '@zarvo/service/database';
import { GST_RATES } from '@zarvo/values/gst-rates';

/** In percent, rising. A rate that is newer than the books isn't in their table. */
export function listGstRates(database: BooksDatabase): number[] {
  const own = values<number>(database, 'SELECT rate FROM gst_rates');
  return [...new Set([...GST_RATES, ...own])].sort((a, b) => a - b);
}
