/*
 * Builds the columns of the department stock list in a full and a summary form. All keys are in
 * the table in both forms; the summary merely marks opening, inward, total and outward as not
 * shown, so that closing is the one figure left.
 */
import { formatReportQuantity } from '~/kit/figures/formats';
import { type ColumnTable, figureColumn, serialColumn, textColumn } from '~/kit/report/list-columns';
import type { ReportLine } from '~/kit/report/report-view';
import type { departmentStockHideable } from './route';

export function departmentStockColumns(
  summary: boolean,
): ColumnTable<ReportLine, 'item' | (typeof departmentStockHideable)[number]> {
  // A figure is shown by default when the list is not a summary. Closing passes true to stay in
  // both forms.
  const figure = (title: string, paper: string, shown = !summary) =>
    figureColumn(title, formatReportQuantity, { shown, paper: { title: paper } });
  return {
    serial: serialColumn(),
    technical: textColumn('Technical name', '13rem', {
      muted: true,
      paper: { title: 'Technical Name', minEm: 8, maxEm: 18 },
    }),
    item: {
      title: 'Trade name',
      width: 'minmax(12rem, 1fr)',
      fill: true,
      // The name is the trade name, or the item's name where the product has none; departmentLine
      // has already chosen.
      text: line => line.name,
      paper: { title: 'Trade Name' },
    },
    manufacturer: textColumn('MFG company', 'minmax(10rem, 0.4fr)', {
      muted: true,
      phone: 'late',
      paper: { title: 'MFG Company', minEm: 6, maxEm: 12 },
    }),
    packing: textColumn('Packing', '6.5rem', { muted: true, paper: { kind: 'code' } }),
    opening: figure('Opening', 'Op.Stock'),
    inward: figure('Inward', 'Inward'),
    total: figure('Total', 'Total'),
    outward: figure('Outward', 'Outward'),
    closing: { ...figure('Closing', 'Cl.Stock', true), bold: true, redBelowZero: true, phone: 'main' },
  };
}
