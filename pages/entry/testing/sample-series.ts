import type { DocumentSeries } from '@zarvo/native-contract/books/vouchers/vouchers';

/** A row of numbers for one book, which the test names. */
export function sampleSeries(changes: Partial<DocumentSeries>): DocumentSeries {
  return {
    id: 'series',
    series: '',
    current_number: 1,
    accounting_transaction_type: '',
    transaction_type: '',
    multi_key: '',
    ...changes,
  };
}
