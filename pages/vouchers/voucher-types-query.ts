import { queryOptions } from '@tanstack/react-query';
import { listRecords } from '~/runtime/books/list-records';

/** The voucher books. */
export const voucherTypesQuery = queryOptions({
  queryKey: ['accounting-transaction-types'],
  queryFn: asking => listRecords('accounting_transaction_types', asking),
});
