/*
 * Defines the columns of a final accounts statement: the name, the group and one amount column for
 * each side. The titles and the order of the sides come from finalAccountsSides for the
 * statement's kind.
 */
import { formatFixedAmount } from '~/kit/figures/formats';
import type { ColumnTable, FigureColumn } from '~/kit/report/list-columns';
import {
  type FinalAccountsStatement,
  finalAccountsSides,
  type StatementLine,
  type StatementSide,
} from './model';
import type { balanceSheetHideable } from './route';

type ColumnKey = (typeof balanceSheetHideable)[number] | 'name' | StatementSide;

export function finalAccountsColumns({
  kind,
  lines,
}: FinalAccountsStatement): ColumnTable<StatementLine, ColumnKey> {
  const sides = finalAccountsSides[kind];
  const name = {
    title: 'Particulars',
    width: 'minmax(18rem, 1fr)',
    fill: true,
    text: (line: StatementLine) => line.name,
    paper: { title: 'A/c Name', minEm: 16 },
  };
  // Without a single line that has a group, the column isn't shown.
  const group = {
    title: 'Group',
    width: 'minmax(12rem, 14rem)',
    text: (line: StatementLine) => line.group,
    shown: lines.some(line => line.group !== ''),
    phone: 'late',
    paper: { exportOnly: true },
  } as const;
  const dr = sideColumn('dr', sides.dr);
  const cr = sideColumn('cr', sides.cr);
  // The key order carries the order of the columns, so both variants are spelled out.
  return sides.first === 'dr' ? { name, group, dr, cr } : { name, group, cr, dr };
}

/** The column of one side. A line has its amount here even when it is zero, and nothing on the other side. */
function sideColumn(side: StatementSide, title: string): FigureColumn<StatementLine> {
  const text = (line: StatementLine) => (line.side === side ? formatFixedAmount(line.amount) : '');
  return {
    title,
    width: '11rem',
    // The other side counts as 0 here while its text stays empty, so a zero on its own side can
    // still be told apart.
    figure: line => (line.side === side ? line.amount : 0),
    format: formatFixedAmount,
    cell: text,
    paper: { value: text, comfortEm: 9 },
  };
}
