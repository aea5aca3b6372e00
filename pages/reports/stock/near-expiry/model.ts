import type { ExpiryRow } from '@zarvo/native-contract/books/reports/stock/expiry-register';
import { formatBatchDate, parseBatchDate } from '@zarvo/values/batch-dates';
import type { ColumnTable } from '~/kit/report/list-columns';
import { type ReportLine, type ReportModelResult, reportLineMatcher } from '~/kit/report/report-view';
import { buildVariantView } from '~/kit/report/variant-view';
import { type NearExpirySearch, nearExpirySortKeys } from './route';

export function buildNearExpiryLines(
  rows: readonly ExpiryRow[],
  { sort, q }: Pick<NearExpirySearch, 'sort' | 'q'>,
  table: ColumnTable<ReportLine>,
): ReportModelResult {
  const isFound = reportLineMatcher(q);
  return buildVariantView(expiryLines(rows).filter(isFound), {
    sort,
    sortKeys: nearExpirySortKeys,
    table,
  });
}

/** Whether a batch has expired. It can still be sold on its last day; one without a date never expires. */
export function isPastExpiry(expiry: string, day: string): boolean {
  const date = parseBatchDate(expiry);
  return date !== '' && date < day;
}

/** The lines of the list. A bill may have the same batch of an item on several lines, so their ids count them. */
function expiryLines(rows: readonly ExpiryRow[]): ReportLine[] {
  const met = new Map<string, number>();
  return rows.map(row => {
    const batch = row.batch_number.trim();
    const key = [row.invoice_id, row.item_id, batch].join(':');
    const count = (met.get(key) ?? 0) + 1;
    met.set(key, count);
    return {
      kind: 'line',
      id: count > 1 ? `${key}:${count}` : key,
      item: row.item_id,
      name: row.item_name,
      text: {
        batch,
        mfg: formatBatchDate(row.manufactured.trim()),
        exp: formatBatchDate(row.expiry.trim()),
      },
      figures: {},
    };
  });
}
