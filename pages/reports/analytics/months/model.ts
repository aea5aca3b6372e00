/*
 * Turns the rows of a monthly answer into report lines and arranges them for view. `monthlyLines`
 * rounds and totals each row; `buildMonthlyLines` then applies the chosen groups and parties, the
 * search text, the sort and, for money reports, the grouping. `monthlyFilterChoices` draws the
 * options of the filters from the same lines, so both go by the same keys.
 */
import type { MonthlyRow } from '@zarvo/native-contract/books/reports/analytics/monthly';
import { financialYearMonths } from '@zarvo/values/months';
import { compareText } from '@zarvo/values/text-order';
import type { ColumnTable } from '~/kit/report/list-columns';
import {
  distinctNames,
  type ReportLine,
  type ReportModelResult,
  reportLineMatcher,
  undefinedGroupLabel,
} from '~/kit/report/report-view';
import { buildVariantView, type VariantGrouping } from '~/kit/report/variant-view';
import { monthlyReportKinds } from './kinds';
import { type MonthlyReport, type MonthlySearch, monthlySortKeys } from './route';

/**
 * Makes names that differ only in case or outer spaces equal: 'TENALI ' and 'Tenali' both give
 * 'TENALI'.
 */
const inCapitals = (name: string) => name.trim().toUpperCase();

/** The line of a row. Its total is that of the rounded months, so that the line adds up as it stands there. */
function monthlyLine(report: MonthlyReport, rows: MonthlySearch['rows'], row: MonthlyRow): ReportLine {
  const decimals = monthlyReportKinds[report].money ? 2 : 5;
  const round = (figure: number) => Math.round(figure * 10 ** decimals) / 10 ** decimals;
  const months = financialYearMonths.map(month => [month, round(row[month])] as const);
  // Rounded once more, since adding binary fractions leaves a residue: 0.1 + 0.2 gives
  // 0.30000000000000004.
  const total = round(months.reduce((sum, [, figure]) => sum + figure, 0));
  // A blank name is replaced by the common label, which also serves as the id when the row has
  // none.
  const name = row.name.trim() || undefinedGroupLabel;
  return {
    kind: 'line',
    id: row.id || name,
    item: report === 'purchases' && rows === 'item' ? row.id : '',
    name,
    text: { group: row.group_name.trim() },
    figures: { ...Object.fromEntries(months), total },
  };
}

export function monthlyLines(
  report: MonthlyReport,
  rows: MonthlySearch['rows'],
  answer: readonly MonthlyRow[],
): ReportLine[] {
  return answer.map(row => monthlyLine(report, rows, row));
}

/** The groups of customers; those whose accounts name none stand last. */
const BY_GROUP: VariantGrouping = {
  // An account without a group gives the empty key.
  of: line => inCapitals(line.text.group ?? ''),
  label: (_, first) => first.text.group || '* General',
  sort: [],
};

/** The key by which a row is chosen: technical names stand for themselves. */
const rowKey = (report: MonthlyReport, line: ReportLine) => (report === 'products' ? line.name : line.id);

export function buildMonthlyLines(
  report: MonthlyReport,
  lines: readonly ReportLine[],
  { q, sort, group, party }: Pick<MonthlySearch, 'q' | 'sort' | 'group' | 'party'>,
  table: ColumnTable<ReportLine>,
): ReportModelResult {
  // Compared in capitals, so an address with 'tenali' finds 'Tenali'. Parties must match exactly.
  // An empty set lets every line through.
  const groups = new Set(group.map(inCapitals));
  const parties = new Set(party);
  const chosen = lines.filter(
    line =>
      (!groups.size || groups.has(inCapitals(line.text.group ?? ''))) &&
      (!parties.size || parties.has(rowKey(report, line))),
  );
  return buildVariantView(chosen.filter(reportLineMatcher(q)), {
    sort,
    sortKeys: monthlySortKeys,
    table,
    // Settles the order of lines that the sort leaves equal.
    fallback: (a, b) => compareText(a.name, b.name),
    group: monthlyReportKinds[report].money ? BY_GROUP : undefined,
  });
}

export interface MonthlyFilterChoices {
  /** The names of groups in capitals. */
  groups: string[];
  /**
   * `value` is what `search.party` holds: the name for products, the id for the others.
   */
  parties: { value: string; label: string }[];
}

export function monthlyFilterChoices(
  report: MonthlyReport,
  lines: readonly ReportLine[],
): MonthlyFilterChoices {
  // Rows with the same key make one choice, under the name of the last of them.
  const parties = new Map(lines.map(line => [rowKey(report, line), line.name]));
  return {
    groups: distinctNames(lines.map(line => inCapitals(line.text.group ?? ''))),
    parties: Array.from(parties, ([value, label]) => ({ value, label })).sort((a, b) =>
      compareText(a.label, b.label),
    ),
  };
}
