/*
 * Builds the request for the bills of a period and the cached query that fetches them. A long
 * period is asked for in parts, and their answers are joined into one list before the screen sees
 * them.
 */
import {
  getBillWisePurchases,
  getBillWiseSales,
  getDailySalesDetail,
} from '@zarvo/native-contract/books/reports/analytics/bill-wise';
import { saleBillFilterParams } from '~/kit/filters/sale-bill-filters';
import { askInParts } from '~/kit/report/ask-in-parts';
import type { ShownQuery } from '~/kit/report/report-answer';
import { booksQuery } from '~/runtime/books/call-books';
import { type BillWiseLines, joinBillWise } from './model';
import type { BillWiseSearch } from './route';
import type { BillWiseKind } from './titles';

type BillWiseChoices = Pick<BillWiseSearch, 'category' | 'returns' | 'pay' | 'gst'>;

/**
 * A spread of false adds nothing, so a choice that does not apply to the kind is left out of the
 * request altogether.
 */
export function billWiseQuery(kind: BillWiseKind, search: BillWiseChoices, start: string, end: string) {
  return {
    start_date: start,
    end_date: end,
    category: search.category,
    lines: 'none' as const,
    ...(search.returns && kind !== 'daily' && { type: 'returns' as const }),
    ...(kind !== 'purchases' && saleBillFilterParams(search)),
  };
}

const ENDPOINTS = { sales: getBillWiseSales, purchases: getBillWisePurchases, daily: getDailySalesDetail };

export function billWiseLinesQuery(
  kind: BillWiseKind,
  search: BillWiseChoices,
  start: string,
  end: string,
): ShownQuery<BillWiseLines> {
  // The query is part of the cache key, so a new period or category fetches again, while series,
  // channel, sort and search text work on the bills already here.
  const query = billWiseQuery(kind, search, start, end);
  return {
    queryKey: ['bill-wise', kind, query],
    queryFn: async asking => {
      // The fields of a part replace those of the whole query.
      const parts = await askInParts(query, part =>
        booksQuery(ENDPOINTS[kind], { query: { ...query, ...part } }).queryFn(asking),
      );
      return joinBillWise(
        kind,
        parts.map(({ data }) => data),
      );
    },
  };
}
