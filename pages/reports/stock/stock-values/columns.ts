/*
 * Describes the columns of the stock statement with values for screen, paper and workbook, and
 * puts together the lines around the printed list. Figure keys tie it together: a column reads its
 * key from a line's figures, and VALUE_OF names the value printed beneath each quantity. The same
 * pairing places the value totals under the quantity columns at the end of the paper.
 */
import { formatReportAmount, formatReportQuantity } from '~/kit/figures/formats';
import { sumFigures } from '~/kit/figures/sum-figures';
import { type ColumnTable, type FigureColumn, figureColumn, serialColumn } from '~/kit/report/list-columns';
import type { PrintedList, ReportPaper } from '~/kit/report/list-prints';
import { dateRangeLine, notesBelow } from '~/kit/report/print/print-model';
import type { ReportLine } from '~/kit/report/report-view';
import { boldEnding } from '../bold-ending';
import { damageTotals } from '../damage-note';
import { unvaluedNotes } from '../unvalued-notes';
import type {
  StockValuesSearch,
  stockValuesAmountKeys,
  stockValuesHideable,
  stockValuesQuantityKeys,
} from './route';

/**
 * Both types are taken from the route's key lists. A quantity added there stops VALUE_OF from
 * compiling until it is given its value.
 */
type QuantityKey = (typeof stockValuesQuantityKeys)[number];
type AmountKey = (typeof stockValuesAmountKeys)[number];

/** The value that stands under each quantity on paper. */
const VALUE_OF: Readonly<Record<QuantityKey, AmountKey>> = {
  opening: 'openingValue',
  purchases: 'purchaseValue',
  salesReturns: 'salesReturnValue',
  inward: 'inwardValue',
  total: 'totalValue',
  sales: 'salesValue',
  purchaseReturns: 'purchaseReturnValue',
  outward: 'outwardValue',
  closing: 'closingValue',
};

/**
 * Builds the same set of columns for every choice and only marks some as not shown. `hide` is used
 * here for the profit line under the item name; it doesn't take the hidden columns out of the
 * table.
 */
export function stockValuesColumns({
  returns,
  hide,
}: Pick<StockValuesSearch, 'returns' | 'hide'>): ColumnTable<
  ReportLine,
  (typeof stockValuesHideable)[number] | 'item'
> {
  const amountText = (line: ReportLine, key: AmountKey) => formatReportAmount(line.figures[key]);
  // `more` is spread before `paper`, so a caller can change the width or add flags, but a `paper`
  // passed in it would be replaced.
  const quantity = (
    key: QuantityKey,
    title: string,
    paper: string,
    more: Partial<FigureColumn<ReportLine>> = {},
  ) =>
    figureColumn(title, formatReportQuantity, {
      width: '5.25rem',
      ...more,
      paper: {
        title: paper,
        // The value goes under the quantity in the same printed cell: a closing stock of 12 worth
        // 3,400 prints 12 with the amount below it. The workbook has the amounts in their own
        // columns, so its cell takes the quantity alone.
        detail: line => amountText(line, VALUE_OF[key]),
        exportValue: line => formatReportQuantity(line.figures[key]),
      },
    });
  // A column of values. On paper these stand under their quantities, in the workbook in columns of their own.
  const amount = (title: string, more: Partial<FigureColumn<ReportLine>> = {}) =>
    figureColumn(title, formatReportAmount, { width: '7.25rem', paper: { exportOnly: true }, ...more });
  // The two flags are opposites. With returns on, purchases, sales and their returns have four
  // columns; with returns off, inward and outward stand in their place. Quantity and value columns
  // use the same flag, so a pair appears or goes together.
  const own = { shown: returns };
  const combined = { shown: !returns };
  // The profit is printed under the item name only while returns are combined and the G.P. column
  // isn't hidden. The workbook has a column for it, so there the item cell keeps just the name.
  const tellsProfit = !returns && !hide.includes('gp');
  return {
    serial: serialColumn(),
    item: {
      title: 'Item',
      width: 'minmax(14rem, 1fr)',
      fill: true,
      text: line => line.name,
      paper: {
        title: 'Item Name',
        minEm: 12,
        maxEm: 24,
        ...(tellsProfit && {
          detail: line => `G.P./G.L. : ${amountText(line, 'gp')}`,
          exportValue: line => line.name,
        }),
      },
    },
    opening: quantity('opening', 'Opening', 'Op.Stock'),
    purchases: quantity('purchases', 'Purchases', 'Purchases', own),
    salesReturns: quantity('salesReturns', 'Sales ret.', 'Sal.Ret', own),
    inward: quantity('inward', 'Inward', 'Inward', combined),
    total: quantity('total', 'Total', 'Total'),
    sales: quantity('sales', 'Sales', 'Sales', own),
    purchaseReturns: quantity('purchaseReturns', 'Pur. ret.', 'Pur.Rets', own),
    outward: quantity('outward', 'Outward', 'Outward', combined),
    closing: quantity('closing', 'Closing', 'Cl.Stock', { bold: true, redBelowZero: true, phone: 'main' }),
    openingValue: amount('Op. value'),
    purchaseValue: amount('Pur. value', own),
    salesReturnValue: amount('S.R. value', own),
    inwardValue: amount('In. value', combined),
    totalValue: amount('Total value'),
    salesValue: amount('Sales value', own),
    purchaseReturnValue: amount('P.R. value', own),
    outwardValue: amount('Out. value', combined),
    closingValue: amount('Cl. value', { bold: true, phone: 'main' }),
    gp: amount('G.P.', { redBelowZero: true }),
  };
}

/** Says that the profit lacks the cost of goods whose purchase isn't entered yet. */
export function soldUnbilledNote(lines: readonly ReportLine[]): string {
  // A sum that is missing counts as 0. The other three counts are passed as 0 because this note is
  // about sold goods only. Joining an empty list gives an empty string, which the screen takes as
  // nothing to show.
  const sold_unbilled = sumFigures(lines, ['soldUnbilled']).soldUnbilled ?? 0;
  return unvaluedNotes({ unpriced: 0, unbilled: 0, gone_unbilled: 0, sold_unbilled }).join();
}

/**
 * The figures come from the printed list and not from the screen's view, so totals and notes
 * belong to what is on the paper.
 */
export function stockValuesPaper(
  { lines, marked, find, total, totals }: PrintedList<ReportLine>,
  { start_date, end_date, returns, zero, hide }: StockValuesSearch,
  category: string,
): ReportPaper {
  // Pairs each quantity column with the total of its value, for example `closing` with the
  // formatted closingValue. The totals line made from these pairs thus has its amounts under the
  // quantities, as the item lines do.
  const values = Object.entries(VALUE_OF).map(([quantity, value]) => [
    quantity,
    formatReportAmount(totals[value]),
  ]);
  const unbilled = soldUnbilledNote(lines);
  // The total profit goes into the label of the values line, because G.P. is a workbook column and
  // has no place of its own on paper. It depends on the hidden columns alone, so it is also
  // printed when returns have their own columns and the items show no profit line.
  const profit = hide.includes('gp') ? '' : ` · G.P./G.L. ${formatReportAmount(totals.gp)}`;
  return {
    title: returns ? 'STOCK STATEMENT' : 'SALES & STOCK STATEMENT',
    lines: [
      { label: boldEnding('Category : ', category) },
      {
        label: dateRangeLine(start_date, end_date),
        value: ['Quantities in units, values in rupees', marked].filter(Boolean).join(' · '),
      },
    ],
    choices: [
      returns ? '' : 'Returns in inward / outward',
      zero ? 'Items with zero balances included' : '',
      find,
    ],
    totals: [
      total,
      { label: `Values${profit}`, values: Object.fromEntries(values) },
      // Outward has it among its units.
      ...(returns ? damageTotals(lines) : []),
      ...notesBelow([unbilled]),
    ],
  };
}
