import { formatFixedAmount } from '~/kit/figures/formats';
import { type ColumnTable, figureColumn, textColumn } from '~/kit/report/list-columns';
import type { PrintedList, ReportPaper } from '~/kit/report/list-prints';
import { dateRangeLine } from '~/kit/report/print/print-model';
import { isGroupRow, type ReportLine, type ReportRow } from '~/kit/report/report-view';
import { isPhoneLayout } from '~/runtime/appearance/input-mode';
import { basisNote } from '../purchase-basis';
import type { Gstr3bSearch } from './route';

const amount = (title: string, more = {}) =>
  figureColumn(title, formatFixedAmount, { width: '7.25rem', redBelowZero: true, ...more });
const rate = (title: string) => figureColumn(title, formatFixedAmount, { width: '4.25rem', summed: false });

function gstRate({ figures: { cgstRate = 0, sgstRate = 0, igstRate = 0 } }: ReportLine): string {
  return igstRate ? `IGST ${igstRate}%` : `GST ${cgstRate + sgstRate}%`;
}

export const gstr3bColumns: ColumnTable<ReportLine> = {
  type: textColumn('Type', '3.5rem', { paper: { kind: 'code' } }),
  account: {
    title: 'Trading A/c',
    width: 'minmax(11rem, 1fr)',
    fill: true,
    text: line => line.name,
    // A phone's line has no room for the columns of rates, so the name tells them: by these alone several lines of one
    // account differ.
    cell: line => (isPhoneLayout() ? `${line.name} · ${gstRate(line)}` : line.name),
    paper: { minEm: 10 },
  },
  // The value of the goods has no total: only the tax of both sides is set against each other.
  taxable: amount('Gross Amt', { summed: 'groups' }),
  igstRate: rate('IGST %'),
  igst: amount('IGST Amt'),
  cgstRate: rate('CGST %'),
  cgst: amount('CGST Amt'),
  sgstRate: rate('SGST %'),
  sgst: amount('SGST Amt'),
  tax: amount('Total Tax', { bold: true, phone: 'main' }),
};

export function gstr3bPaper(
  { shown, total }: PrintedList<ReportLine>,
  { start_date, end_date, basis }: Gstr3bSearch,
): ReportPaper {
  return {
    title: 'G S T  -  [GSTR-3B]',
    lines: [{ label: dateRangeLine(start_date, end_date), value: basisNote(basis) }],
    rows: sidesAboveTotals(shown),
    groupLabel: row => (isSide(row) ? `TOTAL ${row.value.toUpperCase()}` : undefined),
    totals: [{ ...total, label: 'Balance Input :' }],
  };
}

function isSide(row: unknown): row is Extract<ReportRow, { kind: 'group' }> {
  return typeof row === 'object' && row !== null && 'kind' in row && row.kind === 'group';
}

/** The rows as paper has them, where a sum stands below what it adds up. */
function sidesAboveTotals(rows: readonly ReportRow[]): ReportRow[] {
  const sides = rows.filter(isGroupRow);
  return sides.flatMap(side => [
    ...rows.filter(row => !isGroupRow(row) && row.text.side === side.value),
    side,
  ]);
}
