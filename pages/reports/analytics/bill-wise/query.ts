import {
  getBillWisePurchases,
  getBillWiseSales,
  getDailySalesDetail,
} from '@zarvo/native-contract/books/reports/analytics/bill-wise';
import { saleBillFilterParams } from '~/kit/filters/sale-bill-filters';
import { type ShownQuery, shownQuery } from '~/kit/report/report-answer';
import { booksQuery } from '~/runtime/books/call-books';
import { type BillWiseLines, toBillWiseLines } from './model';
import type { BillWiseSearch } from './route';
import type { BillWiseKind } from './titles';

type BillWiseChoices = Pick<BillWiseSearch, 'category' | 'returns' | 'pay' | 'gst'>;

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
  const query = billWiseQuery(kind, search, start, end);
  return shownQuery(booksQuery(ENDPOINTS[kind], { query }), ({ data }) => toBillWiseLines(kind, data));
}
