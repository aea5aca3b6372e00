import { formatReportAmount, formatReportQuantity } from '~/kit/figures/formats';
import { type ColumnTable, figureColumn, serialColumn } from '~/kit/report/list-columns';
import type { ReportLine } from '~/kit/report/report-view';
import type { BankStockSearch, bankStockSortKeys } from './route';

export function bankStockColumns(
  report: BankStockSearch['report'],
): ColumnTable<ReportLine, 'serial' | (typeof bankStockSortKeys)[number]> {
  return {
    serial: serialColumn(),
    item: {
      title: 'Item',
      width: 'minmax(16rem, 1fr)',
      fill: true,
      text: line => line.name,
      paper: { title: report === 'old' ? 'Product Name' : 'Item Name', minEm: 14, maxEm: 30 },
    },
    qty: figureColumn('Qty', formatReportQuantity, {
      redBelowZero: true,
      // Groups have no sums on paper: litres, kilograms and bags of a category add up to nothing that a bank could
      // count.
      paper: { groupText: () => '' },
    }),
    price: figureColumn('Price', formatReportAmount, { width: '7rem', summed: false }),
    amount: figureColumn('Stk. value', formatReportAmount, {
      width: '8.5rem',
      bold: true,
      phone: 'main',
      paper: { title: 'Amount' },
    }),
  };
}
