/*
 * Builds the column table of the stock statement, in units for items or in tonnes for technical
 * names. The screen rebuilds it when the view or the start date changes, as both alter titles and
 * formats. The model receives the same table for building its rows, and its figure keys must match
 * the ones used here.
 */
import { formatDate } from '@zarvo/values/format';
import { formatReportQuantity, formatThreeDecimals } from '~/kit/figures/formats';
import { type ColumnTable, figureColumn, serialColumn, textColumn } from '~/kit/report/list-columns';
import type { ReportLine } from '~/kit/report/report-view';
import type { fertilizerStockHideable } from './route';

/**
 * The return type joins item, which can't be hidden, with the route's hideable keys, so a key
 * added there needs a column here.
 */
export function fertilizerStockColumns(
  inTonnes: boolean,
  startDate: string,
): ColumnTable<ReportLine, 'item' | (typeof fertilizerStockHideable)[number]> {
  const day = formatDate(startDate);
  // Tonnes show three decimals, which is a kilogram; units take the usual quantity format. The
  // second title is for paper.
  const figure = (title: string, paper: string, width = '6.75rem') =>
    figureColumn(title, inTonnes ? formatThreeDecimals : formatReportQuantity, {
      width,
      paper: { title: paper },
    });
  // In tonnes a row stands for a technical name, so item shows that name and the technical and
  // manufacturer columns are not shown.
  return {
    serial: serialColumn({ paper: { title: 'S.No.' } }),
    item: {
      title: inTonnes ? 'Technical name' : 'Product',
      width: 'minmax(14rem, 1fr)',
      fill: true,
      text: line => line.name,
      paper: { title: inTonnes ? 'Technical Name' : 'Product Name' },
    },
    technical: textColumn('Technical name', '11rem', {
      shown: !inTonnes,
      muted: true,
      paper: { title: 'Technical Name', exportOnly: true },
    }),
    manufacturer: textColumn('Manufacturer', 'minmax(9rem, 0.4fr)', {
      shown: !inTonnes,
      muted: true,
      phone: 'late',
      paper: { exportOnly: true },
    }),
    yearOpening: figure('Op. stock', 'Op.Stock'),
    receivedBefore: figure(`Pur. < ${day}`, `Pur. Upto ${day}`, '8.75rem'),
    received: figure('Purchases', 'Purchases'),
    totalReceived: figure('Tot. pur.', 'Total Purchases'),
    issuedBefore: figure(`Sales < ${day}`, `Sales Upto ${day}`, '8.75rem'),
    issued: figure('Sales', 'Sales'),
    totalIssued: figure('Tot. sales', 'Total Sales'),
    closing: { ...figure('Closing', 'Closing Stock'), bold: true, redBelowZero: true, phone: 'main' },
  };
}
