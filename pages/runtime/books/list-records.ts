import { queryOptions } from '@tanstack/react-query';
import type { Collections } from '@zarvo/native-contract/books/records/records';
import type { Query } from '@zarvo/native-contract/request-address';
import { apiFetch } from './books-client';
import { type AskingQuery, lastAnswerOf } from './last-answer';

/** Reads for a query one of the lists that many screens choose from, such as "item_categories"; at most 500 records. */
export async function listRecords<Name extends keyof Collections>(
  collection: Name,
  asking: AskingQuery,
  query: Query = {},
): Promise<Collections[Name][]> {
  const { items = [] } = await apiFetch<{ items?: Collections[Name][] }>(
    `/api/collections/${collection}/records`,
    { query: { perPage: 500, ...query }, last: lastAnswerOf(asking, collection) },
  );
  return items;
}

export const refSeriesQuery = queryOptions({
  queryKey: ['ref-series'],
  queryFn: asking => listRecords('document_series', asking, { expand: 'transaction_type' }),
});
