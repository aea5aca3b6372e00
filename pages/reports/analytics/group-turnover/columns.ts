/*
 * Makes the table of the group turnover report for the present choices. Three fixed columns come
 * first, then one for each group column that the model picked. Kind and view decide the title of
 * the first names, and the unit decides how quantities are written.
 */
import {
  blankZero,
  formatReportAmount,
  formatReportQuantity,
  formatThreeDecimals,
} from '~/kit/figures/formats';
import { type ColumnTable, figureColumn, serialColumn } from '~/kit/report/list-columns';
import type { ReportLine } from '~/kit/report/report-view';
import type { GroupTurnover } from './model';
import type { GroupTurnoverSearch } from './route';

export const groupTurnoverKinds = {
  sales: {
    title: 'Customer vs Product Group Sales',
    printTitle: 'CUSTOMER Vs PRODUCT GROUP wise SALES',
    party: 'Customer',
    parties: 'customers',
  },
  purchases: {
    title: 'Supplier vs Product Group Purchases',
    printTitle: 'SUPPLIER Vs PRODUCT GROUP wise PURCHASES',
    party: 'Supplier',
    parties: 'suppliers',
  },
} as const;

/** How quantities are written; units are mostly whole. */
export function groupQuantityFormat(unit: GroupTurnoverSearch['unit']): (quantity: number) => string {
  // Whole units can still make a broken weight: 3 units with a factor of 0.5 are 1.5.
  return unit === 'kg' ? formatThreeDecimals : formatReportQuantity;
}

export function groupTurnoverColumns(
  { columns, turnoverEnds }: Pick<GroupTurnover, 'columns' | 'turnoverEnds'>,
  { kind, view, unit }: Pick<GroupTurnoverSearch, 'kind' | 'view' | 'unit'>,
): ColumnTable<ReportLine> {
  const format = groupQuantityFormat(unit);
  // Group keys start with "g:", so the spread can't replace a fixed column. A zero quantity goes
  // through blankZero in the lines, while the total uses the plain format.
  return {
    serial: serialColumn(),
    item: {
      title: view === 'summary' ? 'Area Name' : `${groupTurnoverKinds[kind].party} Details`,
      width: 'minmax(15rem, 1fr)',
      fill: true,
      // Holds the party or, in the summary, the area.
      text: line => line.name,
      paper: { minEm: 12, maxEm: 22 },
    },
    turnover: figureColumn('Turn-Over', formatReportAmount, {
      width: '8.5rem',
      bold: true,
      redBelowZero: true,
      phone: 'main',
      ends: turnoverEnds,
    }),
    ...Object.fromEntries(
      columns.map(({ key, code, ends }) => [
        key,
        figureColumn(code, blankZero(format), {
          redBelowZero: true,
          paper: { title: code },
          formatTotal: format,
          ends,
        }),
      ]),
    ),
  };
}
