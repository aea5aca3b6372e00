/*
 * Describes the columns of both price reports in a single table, where `report` decides which of
 * them are shown and whether the batch is printed. Most cells take their value from a getter of
 * `PriceAnalysisLine`, which works it out at that moment, and the helpers at the top hold what
 * date and money columns share.
 */
import { formatDate } from '@zarvo/values/format';
import {
  blankZero,
  formatReportAmount,
  formatReportQuantity,
  formatThreeDecimals,
} from '~/kit/figures/formats';
import { type ColumnTable, type FigureColumn, figureColumn, textColumn } from '~/kit/report/list-columns';
import type { ReportLine } from '~/kit/report/report-view';
import type { PriceAnalysisLine, PriceReport } from './lines';

export function priceAnalysisColumns(report: PriceReport): ColumnTable<PriceAnalysisLine> {
  const isSupplier = report === 'supplier';
  // The column's key picks the date out of the line's texts, so one function serves all date
  // columns.
  const day = (line: ReportLine, key: string) => formatDate(line.text[key]);
  // `more` is spread last and can replace the width or the paper settings, the latter as a whole.
  // Prices pass `summed: false`, since a sum of unit prices means nothing.
  const amount = (title: string, paper: string, more: Partial<FigureColumn<PriceAnalysisLine>> = {}) =>
    figureColumn(title, formatReportAmount, { width: '5.25rem', paper: { title: paper }, ...more });
  // A line without a price gives 0 as its amount, which must not be shown as if the goods had cost
  // nothing.
  const isBlank = (line: PriceAnalysisLine) => !line.isPriced;
  // An agreed price of 0 means that none was agreed, so zeros are left blank here.
  const format = blankZero(formatReportAmount);
  return {
    item: {
      title: 'Product Name',
      width: 'minmax(14rem, 1fr)',
      fill: true,
      text: line => line.name,
      paper: { minEm: 12, maxEm: 24 },
    },
    // More than 10rem only of what is left once all others have theirs and the product's name has 20rem.
    company: textColumn('Company', 'minmax(6rem, clamp(10rem, 100% - 91rem, 14rem))', {
      muted: true,
      paper: { exportOnly: true },
    }),
    type: {
      title: 'Type',
      // These are mostly blank: the names beside them need the room.
      width: '3rem',
      text: line => (line.isReturn ? 'Return' : ''),
      paper: { exportOnly: true },
    },
    goods: textColumn('D.C.No', '4.5rem', {
      chooserTitle: 'D.C. No. and date',
      paper: { title: 'D.C. No.' },
    }),
    goodsDay: textColumn('D.C.Date', '6.25rem', {
      hiddenWith: 'goods',
      text: day,
      paper: { title: 'D.C. Date', kind: 'code' },
    }),
    bill: textColumn('Inv.No', '6rem', { paper: { title: 'Inv. No.' } }),
    date: textColumn('Inv.Date', '5.5rem', { text: day, paper: { title: 'Inv. Date', kind: 'code' } }),
    batch: textColumn('Batch No', '4.75rem', {
      paper: { title: 'Batch.No.', exportOnly: isSupplier },
    }),
    qty: figureColumn('Units', formatReportQuantity, { width: '4.75rem', figure: line => line.quantity }),
    ltkg: figureColumn('Lt/Kg', formatThreeDecimals, {
      width: '6.25rem',
      shown: !isSupplier,
      // Three units with a packing factor of 45 give 135, or −135 when returned. This getter is
      // asked directly, because `figures` would work out all the others too.
      figure: line => line.converted,
      paper: { title: 'LT/KG' },
    }),
    price: amount('N.Price', 'Net Price', { summed: false, isBlank }),
    amount: amount('Amount', 'Amount', {
      isBlank,
      width: '7.5rem',
      figure: line => line.amount,
      bold: true,
      phone: 'main',
    }),
    agreed: amount('Ac.Price', 'Act.Price', { format, figure: line => line.agreed, summed: false }),
    diff: amount('Diff.Amt', 'Diff.Amt', {
      width: '6rem',
      format,
      // Two units billed at 11 against an agreed price of 5 give 11 − 10 = 1, and −1 on a return.
      // Without an agreed price or a billed one it is 0.
      figure: line => line.difference,
      redBelowZero: true,
    }),
    made: textColumn('Mfg.Date', '5.5rem', {
      chooserTitle: 'Mfg. and expiry',
      shown: isSupplier,
      text: day,
      paper: { exportOnly: true },
    }),
    expiry: textColumn('Exp.Date', '5.5rem', {
      shown: isSupplier,
      hiddenWith: 'made',
      text: day,
      paper: { exportOnly: true },
    }),
  };
}
