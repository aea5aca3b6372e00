import { queryOptions } from '@tanstack/react-query';
import { listRecords } from '~/runtime/books/list-records';

/** The types of bills and notes: what each sells, and where it posts to. */
export const transactionTypesQuery = queryOptions({
  queryKey: ['transaction-types'],
  queryFn: asking => listRecords('transaction_types', asking),
});
