import type {
  StockPoolColumn,
  StockPoolReport,
} from '@zarvo/native-contract/books/reports/goods/stock-pool-report';
import { counted } from '@zarvo/values/format';
import { compareText } from '@zarvo/values/text-order';
import { formatReportQuantity, formatThreeDecimals } from '~/kit/figures/formats';
import { type ColumnTable, figureColumn, serialColumn, textColumn } from '~/kit/report/list-columns';
import { type ReportLine, type ReportModelResult, reportLineMatcher } from '~/kit/report/report-view';
import { buildVariantView } from '~/kit/report/variant-view';

// The statements of godowns and pools: the books say which columns they have, so that a new one needs no new page.

type PoolReport = Pick<StockPoolReport, 'columns' | 'rows'>;

interface PoolViewChoices {
  q: string;
  sort: string;
  /** The column whose values head the lines. */
  groupKey?: string;
}

export const isName = ({ key }: StockPoolColumn) => key === 'item_name';

export function poolSortKeys(columns: readonly StockPoolColumn[]): string[] {
  return columns.map(({ key }) => key);
}

export function buildPoolReportView(
  { columns, rows }: PoolReport,
  { q, sort, groupKey }: PoolViewChoices,
  table: ColumnTable<ReportLine>,
): ReportModelResult {
  const lines = rows.map((row, place) => poolLine(columns, row, place));
  const found = lines.filter(reportLineMatcher(q));
  const groupOf = (line: ReportLine) => (groupKey && line.text[groupKey]) || '';
  const hasGroups = new Set(found.map(groupOf)).size > 1;
  const view = buildVariantView(found, {
    sort,
    sortKeys: poolSortKeys(columns),
    table,
    // The goods that lie in no godown come first, since they wait to be assigned.
    group: hasGroups
      ? {
          of: groupOf,
          label: value => value || 'Unassigned',
          compare: (a, b) =>
            Number(Boolean(a.value)) - Number(Boolean(b.value)) || compareText(a.value, b.value),
          sort: [],
        }
      : undefined,
  });
  // Where the groups' headings say what they have in common, its column doesn't.
  return hasGroups && groupKey ? { ...view, filled: { [groupKey]: { listed: false, found: false } } } : view;
}

function poolLine(
  columns: readonly StockPoolColumn[],
  row: PoolReport['rows'][number],
  place: number,
): ReportLine {
  const values = new Map<string, unknown>(Object.entries(row));
  const text: Record<string, string> = {};
  const figures: Record<string, number> = {};
  for (const { key, numeric } of columns) {
    if (numeric) figures[key] = Number(values.get(key)) || 0;
    else text[key] = String(values.get(key) ?? '');
  }
  return {
    kind: 'line',
    id: `${row.item_id}:${place}`,
    item: row.item_id,
    name: row.item_name,
    text,
    figures,
  };
}

/** The column of the stock that is there, by the names that it has in these statements. */
const MAIN_FIGURES: readonly string[] = ['quantity', 'closing'];

/** The columns in litres, kilograms or cases, whatever the statement's own unit is. */
const CONVERTED: readonly string[] = ['bulk_quantity', 'case_quantity'];

/** The columns of a statement; `paperTitles` has, by key, the titles that are others on paper. */
export function poolColumns(
  columns: readonly StockPoolColumn[],
  paperTitles: Readonly<Record<string, string>>,
  unit: string,
): ColumnTable<ReportLine> {
  const table: Record<string, ColumnTable<ReportLine>[string]> = { serial: serialColumn({ screen: false }) };
  for (const column of columns) {
    const { key, label, numeric } = column;
    const paper = { title: paperTitles[key] ?? label };
    if (isName(column)) {
      const width = 'minmax(14rem, 1fr)';
      table[key] = textColumn(label, width, { fill: true, paper: { ...paper, minEm: 12, maxEm: 26 } });
    } else if (numeric) {
      const isWhole = unit === 'units' && !CONVERTED.includes(key);
      const format = isWhole ? formatReportQuantity : formatThreeDecimals;
      const phone = MAIN_FIGURES.includes(key) ? 'main' : undefined;
      const look = { width: '6.5rem', redBelowZero: true, phone } as const;
      table[key] = figureColumn(label, format, { ...look, paper });
    } else {
      table[key] = textColumn(label, '9rem', { paper: { ...paper, kind: 'code' } });
    }
  }
  return table;
}

/** The text below the list: how many items, by which date and in which unit. */
export function poolStatus(count: number, report: StockPoolReport | undefined): string {
  const items = counted(count, 'item');
  return report ? `${items} · ${report.date_basis} · quantities in ${report.quantity_unit}` : items;
}
