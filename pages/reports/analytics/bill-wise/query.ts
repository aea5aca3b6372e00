import { saleBillFilterParams } from '~/kit/filters/sale-bill-filters';
import type { BillWiseSearch } from './route';

export type BillWiseKind = 'sales' | 'purchases' | 'daily';

const PATHS: Record<BillWiseKind, string> = {
  sales: 'bill-wise-sales',
  purchases: 'bill-wise-purchases',
  daily: 'daily-sales-detail',
};

export function billWiseReportPath(kind: BillWiseKind): string {
  return `/api/zarvo/analytical-reports/${PATHS[kind]}`;
}

export function billWiseQuery(
  kind: BillWiseKind,
  search: BillWiseSearch,
  start: string,
  end: string,
): Record<string, string> {
  return {
    start_date: start,
    end_date: end,
    category: search.category,
    lines: 'none',
    ...(search.returns && kind !== 'daily' && { type: 'returns' }),
    ...(kind !== 'purchases' && saleBillFilterParams(search)),
  };
}
