/*
 * Builds the columns for every statement of bill lines from one table. The statement, the
 * grouping, the summary and the match decide which columns are shown, how wide they are and what
 * they are called. Columns that don't apply stay in the table with shown set to false, so the keys
 * are the same throughout. The column that carries the group labels is settled first, because it
 * gets the width that is left over.
 */
import type { BillLineKind } from '@zarvo/native-contract/books/reports/lines/bill-lines';
import { formatReportQuantity } from '~/kit/figures/formats';
import {
  type ColumnTable,
  type FigureColumn,
  figureColumn,
  labelWithCount,
  serialColumn,
  type TextColumn,
  textColumn,
} from '~/kit/report/list-columns';
import { formatStockQuantity } from '~/reports/stock/stock-figures';
import { formatBillLineDate, formatBillLineMoney } from '../line-formats';
import { type BillLineGrouping, type BillLineStatementKind, billLineGroupOptions } from './kinds';
import { type BillStatementLine, billLineAverageRate } from './model';
import type { BillLineStatementSearch, billLineHideable, billLineSortKeys } from './search';

export const billLineKindLabels: Readonly<Record<BillLineKind, string>> = {
  purchases: 'Purchase',
  'sales-returns': 'Sales return',
  sales: 'Sale',
  'purchase-returns': 'Purchase return',
};

/** The key of the column that has the groups' labels. It is one that the groups themselves don't stand for. */
export function labelColumnOf(kind: BillLineStatementKind, group: BillLineGrouping, summary: boolean) {
  if (summary) return 'group';
  // The item column is hidden when lines are grouped by item, so the labels need another. The
  // movement has no party column in view and uses the type; the other statements use the party.
  if (group !== 'item') return 'item';
  return kind.key === 'movement' ? 'type' : 'party';
}

/**
 * A grouping that isn't among the options gives an empty title.
 */
export function groupLabel(group: BillLineGrouping): string {
  return billLineGroupOptions.find(({ value }) => value === group)?.label ?? '';
}

type Named = (typeof billLineHideable)[number] | (typeof billLineSortKeys)[number];
/**
 * Takes its keys from the names that can be hidden or sorted by, so a name added there needs a
 * column here. The manufacturer is the exception, as it has no column of its own.
 */
type ColumnKey =
  Exclude<Named, 'manufacturer'> | 'group' | 'type' | `sale-${'date' | 'qty' | 'price' | 'amount'}`;

export function billLineColumns(
  kind: BillLineStatementKind,
  { group, summary, unit, match }: Pick<BillLineStatementSearch, 'group' | 'summary' | 'unit' | 'match'>,
): ColumnTable<BillStatementLine, ColumnKey> {
  const isMovement = kind.key === 'movement';
  const isOfParty = kind.keyLine === 'party';
  const label = labelColumnOf(kind, group, summary);
  const groupTitle = group === 'party' ? `${kind.partyTitle} Name` : groupLabel(group);
  const quantity = (title: string, shown: boolean, figure: (line: BillStatementLine) => number) =>
    figureColumn(title, quantity => formatStockQuantity(quantity, unit), {
      width: unit === 'units' ? '5.25rem' : '7.5rem',
      shown,
      figure,
      // In the movement a zero leaves the cell empty, so a line doesn't show zeros under the kinds
      // it isn't of. Elsewhere a zero is shown.
      isBlank: line => isMovement && !figure(line),
    });
  // The kind here is the kind of a bill and hides the statement's kind of the same name; whether
  // the column is shown still depends on the statement.
  const quantityOf = (kind: BillLineKind, title: string) => ({
    ...quantity(title, isMovement, line => line.quantityOf(kind)),
    // A year has 100,000 lines: nothing is added up for columns that aren't there.
    summed: isMovement,
  });
  // The average comes from sums and not from the rates of the lines. With 10 units of known amount
  // and 5 of unknown, amountQty is 10 and not 15, so the unknown line doesn't pull the average
  // down. A statement without a title for the column doesn't show it.
  const average = (which: 'rate' | 'price', title = '') =>
    figureColumn<BillStatementLine>(title, formatBillLineMoney, {
      shown: title !== '' && !isMovement,
      // Only lines with a known amount or value count for its average.
      sums:
        which === 'rate'
          ? { amountQty: line => (line.amountKnown ? line.quantity : 0) }
          : { valueQty: line => (line.valueKnown ? line.quantity : 0) },
      ofSums: sums => billLineAverageRate(sums, which),
    });
  const money = (which: 'amount' | 'value', title = ''): FigureColumn<BillStatementLine> => ({
    title,
    width: '7.5rem',
    shown: title !== '' && !isMovement,
    format: formatBillLineMoney,
    figure: line => line[which],
    // An amount that isn't known is left empty, while a known amount of 0 is shown.
    isBlank: line => !line[`${which}Known`],
    // A sum of 0 is shown if some quantity stands behind it, as with 10 units given for nothing,
    // and left empty if no amount was known. The quantity is the one that the average columns add
    // up, under the names amountQty and valueQty.
    isBlankSum: sums => !sums[which] && !sums[`${which}Qty`],
  });
  // The original sale belongs to single lines, so a summary has no such columns even with a match
  // chosen.
  const hasSale = match !== '' && !summary;
  // Only the column with the labels fills the remaining width; the others keep to 14rem.
  const wide = (key: string) => ({
    width: label === key ? 'minmax(14rem, 1fr)' : '14rem',
    fill: label === key,
  });
  return {
    serial: serialColumn({ shown: !summary }),
    date: textColumn('Date', '6.5rem', {
      shown: !summary,
      text: line => formatBillLineDate(line.text.date ?? ''),
      paper: { title: isMovement || isOfParty ? 'Tran.Dt.' : 'Date', kind: 'code' },
    }),
    bill: textColumn('Bill no', '7.5rem', {
      shown: !summary,
      paper: { title: isOfParty ? 'Ref.No.' : 'Inv.No', kind: 'code' },
    }),
    ref: textColumn('Book no', '6rem', {
      shown: !summary,
      muted: true,
      phone: 'late',
      paper: { title: 'No', kind: 'code' },
    }),
    type: {
      title: 'Bill type',
      ...wide('type'),
      shown: isMovement && !summary,
      text: line => billLineKindLabels[line.lineKind],
      paper: { title: 'Type' },
    },
    group: {
      title: groupLabel(group),
      ...wide('group'),
      shown: summary,
      // Lines have nothing to say in this column: it is shown in the summary alone, where the
      // labels of the groups stand in it.
      text: () => '',
      paper: { title: group === 'item' ? 'Product Name' : groupTitle, groupText: labelWithCount },
    },
    party: textColumn(kind.partyTitle, 'minmax(14rem, 0.4fr)', {
      ...(label === 'party' ? wide('party') : { phone: 'late' }),
      shown: !isMovement && group !== 'party' && !summary,
      paper: { title: `${kind.partyTitle} Name`, minEm: 6, maxEm: 14 },
    }),
    place: textColumn('Place', '8.5rem', {
      shown: kind.places && !summary,
      muted: true,
      paper: { title: 'Area', minEm: 6, maxEm: 14 },
    }),
    item: {
      title: 'Item',
      ...wide('item'),
      shown: group !== 'item' && !summary,
      text: line => line.name,
      paper: { title: 'Product Name' },
    },
    batch: textColumn('Batch', '7rem', {
      shown: !summary,
      muted: true,
      paper: { title: 'Bat.No.', kind: 'code' },
    }),
    purchases: quantityOf('purchases', 'Purchases'),
    salesReturns: { ...quantityOf('sales-returns', 'Sales ret.'), paper: { title: 'Sal.Ret' } },
    sales: quantityOf('sales', 'Sales'),
    purchaseReturns: { ...quantityOf('purchase-returns', 'Pur. ret.'), paper: { title: 'Pur.Ret' } },
    qty: { ...quantity('Units', !isMovement, line => line.quantity), phone: 'main' },
    rate: average('rate', kind.rateTitle),
    price: average('price', kind.priceTitle),
    amount: money('amount', kind.amountTitle),
    value: money('value', kind.valueTitle),
    sale: {
      ...saleText('Sale bill', 'Sale Inv.No', hasSale, line => line.sale?.bill),
      chooserTitle: 'Original sale',
    },
    'sale-date': {
      ...saleText('Sale date', 'Inv.Date', hasSale, line => formatBillLineDate(line.sale?.date ?? '')),
      hiddenWith: 'sale',
    },
    'sale-qty': saleFigure('Sale qty', formatReportQuantity, {
      shown: hasSale,
      // NaN stands for a line without an original sale. It isn't printed, since isBlank leaves
      // such a cell empty.
      figure: line => line.sale?.qty ?? Number.NaN,
      paper: { title: 'Qty' },
    }),
    'sale-price': saleFigure('Sale price', formatBillLineMoney, {
      shown: hasSale,
      figure: line => line.sale?.price ?? Number.NaN,
      paper: { title: 'Price' },
    }),
    'sale-amount': saleFigure('Sale amount', formatBillLineMoney, {
      shown: hasSale,
      figure: line => line.sale?.amount ?? Number.NaN,
      paper: { title: 'Amount' },
    }),
  };
}

function saleText(
  title: string,
  paperTitle: string,
  shown: boolean,
  text: (line: BillStatementLine) => string | undefined,
): TextColumn<BillStatementLine> {
  return {
    title,
    width: '7rem',
    shown,
    // A line without a sale gives an empty text instead of undefined.
    text: line => text(line) ?? '',
    paper: { title: paperTitle, kind: 'code' },
  };
}

function saleFigure(
  title: string,
  format: (figure: number) => string,
  more: Partial<FigureColumn<BillStatementLine>> & Pick<FigureColumn<BillStatementLine>, 'figure'>,
): FigureColumn<BillStatementLine> {
  // The quantity decides for the price and the amount too, so the three cells of a line are empty
  // together.
  const isBlank = (line: BillStatementLine) => typeof line.sale?.qty !== 'number';
  // The figures of the sale are hidden along with the sale column and aren't added up. What the
  // caller passes is spread last and would override these settings.
  return { title, format, hiddenWith: 'sale', summed: false, isBlank, ...more };
}
