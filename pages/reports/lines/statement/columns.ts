import type { BillLineKind } from '@zarvo/native-contract/books/reports/lines/bill-lines';
import { formatReportQuantity } from '~/kit/figures/formats';
import {
  type ColumnTable,
  type FigureColumn,
  type Filled,
  figureColumn,
  labelWithCount,
  serialColumn,
  type TextColumn,
  textColumn,
} from '~/kit/report/list-columns';
import { formatStockQuantity } from '~/reports/stock/stock-figures';
import { formatBillLineDate, formatBillLineMoney } from '../line-formats';
import { type BillLineGrouping, type BillLineStatementKind, billLineGroupOptions } from './kinds';
import { type BillStatementLine, type BillStatementView, billLineAverageRate } from './model';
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
  if (group !== 'item') return 'item';
  return kind.key === 'movement' ? 'type' : 'party';
}

export function groupLabel(group: BillLineGrouping): string {
  return billLineGroupOptions.find(({ value }) => value === group)?.label ?? '';
}

type Named = (typeof billLineHideable)[number] | (typeof billLineSortKeys)[number];
/** The keys of the columns. Those of the quantities behind the averages are never shown. */
type ColumnKey =
  | Exclude<Named, 'manufacturer'>
  | 'group'
  | 'type'
  | `sale-${'date' | 'qty' | 'price' | 'amount'}`
  | 'amountQty'
  | 'valueQty';

type TableChoices = Pick<BillLineStatementSearch, 'group' | 'summary' | 'unit' | 'match'> & {
  /** Whether the columns of the original sale are hidden: they go together. */
  hidesSale: boolean;
};

export function billLineColumns(
  kind: BillLineStatementKind,
  has: BillStatementView['has'],
  { group, summary, unit, match, hidesSale }: TableChoices,
): ColumnTable<BillStatementLine, ColumnKey> {
  const isMovement = kind.key === 'movement';
  const isOfParty = kind.keyLine === 'party';
  const label = labelColumnOf(kind, group, summary);
  const groupTitle = group === 'party' ? `${kind.partyTitle} Name` : groupLabel(group);
  const quantity = (title: string, shown: boolean) =>
    figureColumn(title, figure => formatStockQuantity(figure, unit), {
      width: unit === 'units' ? '5.25rem' : '7.5rem',
      shown,
      isBlank: (line, key) => isMovement && !line.figures[key],
    });
  const average = (which: 'rate' | 'price', title = '', filled?: Filled) =>
    figureColumn(title, formatBillLineMoney, {
      shown: title !== '' && !isMovement,
      filled,
      ofSums: sums => billLineAverageRate(sums, which),
    });
  const money = (
    which: 'amount' | 'value',
    title = '',
    filled?: Filled,
  ): FigureColumn<BillStatementLine> => ({
    title,
    width: '7.5rem',
    shown: title !== '' && !isMovement,
    filled,
    format: formatBillLineMoney,
    figure: (line, key) => line.figures[key] ?? 0,
    isBlank: line => !line[`${which}Known`],
    isBlankSum: sums => !sums[which] && !sums[`${which}Qty`],
  });
  const hasSale = match !== '' && !summary;
  const hasAllOfSale = hasSale && !hidesSale;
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
      filled: has.refs,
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
      text: () => '',
      paper: { title: group === 'item' ? 'Product Name' : groupTitle, groupText: labelWithCount },
    },
    party: textColumn(kind.partyTitle, '14rem', {
      ...wide('party'),
      shown: !isMovement && group !== 'party' && !summary,
      paper: { title: `${kind.partyTitle} Name`, minEm: 6, maxEm: 14 },
    }),
    place: textColumn('Place', '8.5rem', {
      shown: kind.places && !summary,
      filled: has.places,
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
      filled: has.batches,
      muted: true,
      paper: { title: 'Bat.No.', kind: 'code' },
    }),
    purchases: quantity('Purchases', isMovement),
    salesReturns: { ...quantity('Sales ret.', isMovement), paper: { title: 'Sal.Ret' } },
    sales: quantity('Sales', isMovement),
    purchaseReturns: { ...quantity('Pur. ret.', isMovement), paper: { title: 'Pur.Ret' } },
    qty: { ...quantity('Units', !isMovement), phone: 'main' },
    rate: average('rate', kind.rateTitle),
    price: average('price', kind.priceTitle, has.prices),
    amount: money('amount', kind.amountTitle),
    value: money('value', kind.valueTitle, has.prices),
    sale: {
      ...saleText('Sale bill', 'Sale Inv.No', hasSale, line => line.sale?.bill),
      chooserTitle: 'Original sale',
    },
    'sale-date': saleText('Sale date', 'Inv.Date', hasAllOfSale, line =>
      formatBillLineDate(line.sale?.date ?? ''),
    ),
    'sale-qty': saleFigure('Sale qty', formatReportQuantity, {
      shown: hasAllOfSale,
      figure: line => line.sale?.qty ?? Number.NaN,
      paper: { title: 'Qty' },
    }),
    'sale-price': saleFigure('Sale price', formatBillLineMoney, {
      shown: hasAllOfSale,
      figure: line => line.sale?.price ?? Number.NaN,
      paper: { title: 'Price' },
    }),
    'sale-amount': saleFigure('Sale amount', formatBillLineMoney, {
      shown: hasAllOfSale,
      figure: line => line.sale?.amount ?? Number.NaN,
      paper: { title: 'Amount' },
    }),
    amountQty: figureColumn('', formatReportQuantity, { shown: false }),
    valueQty: figureColumn('', formatReportQuantity, { shown: false }),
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
    text: line => text(line) ?? '',
    paper: { title: paperTitle, kind: 'code' },
  };
}

function saleFigure(
  title: string,
  format: (figure: number) => string,
  more: Partial<FigureColumn<BillStatementLine>> & Pick<FigureColumn<BillStatementLine>, 'figure'>,
): FigureColumn<BillStatementLine> {
  return { title, format, summed: false, isBlank: line => typeof line.sale?.qty !== 'number', ...more };
}
