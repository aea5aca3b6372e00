import type {
  GroupedBalanceSheet,
  GroupedBalanceSheetEntry,
} from '@zarvo/native-contract/books/reports/financial/grouped-balance-sheet';
import { roundToPaise } from '@zarvo/values/rounding';
import type { ListLine, ReportGroup, ReportModelResult, ReportRow } from '~/kit/report/report-view';
import type { GroupedBalanceSheetView } from './route';

export interface GroupedBalanceSheetLine extends ListLine {
  kind: 'line';
  name: string;
  /** The account's id; empty for a line that is no single account. */
  accountId: string;
  entryKind: GroupedBalanceSheetEntry['kind'];
  group: string;
  /** The schedule of the account's group; "0" for none. */
  schedule: string;
  /** The account's type. */
  category: string;
  debit: number;
  credit: number;
}

const ENTRIES = {
  accounts: 'account_entries',
  groups: 'group_entries',
  schedules: 'schedule_entries',
} as const;

export function buildGroupedBalanceSheet(
  answer: GroupedBalanceSheet | undefined,
  view: GroupedBalanceSheetView,
): ReportModelResult<GroupedBalanceSheetLine> {
  const entries = answer?.[ENTRIES[view]].map(groupedBalanceSheetLine) ?? [];
  const lines = view === 'groups' ? entries.map(groupLine) : entries;
  const totals = { debit: 0, credit: 0 };
  for (const line of lines) {
    totals.debit = roundToPaise(totals.debit + line.debit);
    totals.credit = roundToPaise(totals.credit + line.credit);
  }
  const rows = {
    accounts: () => groupConsecutiveLines(lines, line => line.category),
    groups: () => lines,
    schedules: () => groupConsecutiveLines(lines, line => line.group),
  }[view]();
  return { rows, lines, totals, count: lines.length };
}

function groupedBalanceSheetLine(entry: GroupedBalanceSheetEntry, place: number): GroupedBalanceSheetLine {
  return {
    kind: 'line',
    id: entry.account_id || `${entry.kind}:${entry.group_name}:${place}`,
    name: entry.account_name,
    accountId: entry.account_id,
    entryKind: entry.kind,
    group: entry.group_name,
    schedule: entry.schedule,
    category: entry.category,
    debit: roundToPaise(entry.debit),
    credit: roundToPaise(entry.credit),
  };
}

/**
 * The heading over a group's lines. Its id is made of the group, so that it stays current when other headings come to
 * stand above it.
 */
function groupLine(line: GroupedBalanceSheetLine): GroupedBalanceSheetLine {
  return { ...line, id: `group:${line.group || line.name}:${line.schedule}` };
}

/** Puts a heading over each run of lines of one group; a line without a group ends the run and stands alone. */
export function groupConsecutiveLines(
  lines: readonly GroupedBalanceSheetLine[],
  groupOf: (line: GroupedBalanceSheetLine) => string,
): ReportRow<GroupedBalanceSheetLine>[] {
  const rows: ReportRow<GroupedBalanceSheetLine>[] = [];
  let open: ReportGroup | undefined;
  for (const line of lines) {
    const value = groupOf(line);
    if (!value) open = undefined;
    else if (open?.value !== value) {
      const id = `group:${value}:${rows.length}`;
      const figures = { debit: 0, credit: 0 };
      open = { kind: 'group', id, label: value, value, note: scheduleText(line), count: 0, figures };
      rows.push(open);
    }
    if (open) {
      open.count += 1;
      open.figures.debit = roundToPaise((open.figures.debit ?? 0) + line.debit);
      open.figures.credit = roundToPaise((open.figures.credit ?? 0) + line.credit);
    }
    rows.push(line);
  }
  return rows;
}

/** The text of a group's schedule; empty where it has none. */
export function scheduleText({ schedule }: Pick<GroupedBalanceSheetLine, 'schedule'>): string {
  return schedule === '0' ? '' : schedule;
}
