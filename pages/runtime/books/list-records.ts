import { queryOptions } from '@tanstack/react-query';
import type { Query } from '@zarvo/native-contract/request-address';
import { apiFetch } from './books-client';

/** The records of one of the lists that many screens choose from, such as "item_categories"; at most 500. */
export async function listRecords<Row>(collection: string, query: Query = {}): Promise<Row[]> {
  const { items = [] } = await apiFetch<{ items?: Row[] }>(`/api/collections/${collection}/records`, {
    query: { perPage: 500, ...query },
  });
  return items;
}

/** A series of document numbers, of a bill book or of a voucher book. */
export interface DocumentSeries {
  id: string;
  series: string;
  current_number: number;
  /** Joins sale books that bill one list of items together. */
  multi_key: string;
  transaction_type: string;
  accounting_transaction_type: string;
  expand?: { transaction_type?: { id: string; invoice_type: string } };
}

export const refSeriesQuery = queryOptions({
  queryKey: ['ref-series'],
  queryFn: () => listRecords<DocumentSeries>('document_series', { expand: 'transaction_type' }),
});
