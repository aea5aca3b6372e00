/*
 * Turns the rows of the ageing answer into report lines and arranges them in groups. The two steps
 * are apart so that the lines can be made once per answer, while a new search text or sort repeats
 * only the second.
 */
import type { BillAgeingRow } from '@zarvo/native-contract/books/reports/outstanding/bill-ageing';
import { compareCodeOrder, compareText } from '@zarvo/values/text-order';
import { rowMatcher } from '~/kit/choose/fuzzy-search';
import type { ColumnTable } from '~/kit/report/list-columns';
import type { ReportLine, ReportModelResult } from '~/kit/report/report-view';
import { buildVariantView } from '~/kit/report/variant-view';
import { type BillAgeingSearch, billAgeingSortKeys } from './route';

/**
 * The ranges go over by position, so r1 to r5 must stay in step with the columns. The group is
 * taken from the area of the row.
 */
export function toBillAgeingLines(rows: readonly BillAgeingRow[]): ReportLine[] {
  return rows.map(row => ({
    kind: 'line',
    id: row.account_id,
    item: '',
    name: row.account_name,
    text: { party: row.account_name, mobile: row.mobile, group: row.area },
    figures: {
      r1: row.range_1,
      r2: row.range_2,
      r3: row.range_3,
      r4: row.range_4,
      r5: row.range_5,
      closing: row.closing_balance,
    },
  }));
}

/**
 * A party is found by its name, mobile number or group.
 */
const partyMatcher = rowMatcher(({ name, text }: ReportLine) => [name, text.mobile ?? '', text.group ?? '']);

export function buildBillAgeingLines(
  lines: readonly ReportLine[],
  { q, sort }: Pick<BillAgeingSearch, 'q' | 'sort'>,
  table: ColumnTable<ReportLine>,
): ReportModelResult {
  return buildVariantView(lines.filter(partyMatcher(q)), {
    sort,
    sortKeys: billAgeingSortKeys,
    table,
    // Two parties can have the same name, so the id settles their order and keeps it steady
    // between renders.
    fallback: (a, b) => compareText(a.name, b.name) || compareCodeOrder(a.id, b.id),
    // The groups have an order of their own, and stay in it whatever their lines are sorted by.
    group: { of: line => line.text.group ?? '', label: group => group || '* General', sort: [] },
  });
}
