/*
 * Builds the column table of the party and product reports for a kind, a view and the current
 * choices. The text columns are always in the table and are switched by `shown`, while the figures
 * are picked from a full set by side and view. Lines carry their main name in `name`, so one
 * `item` column serves products, groups and parties alike.
 */
import { formatDate } from '@zarvo/values/format';
import {
  blankZero,
  formatReportAmount,
  formatReportQuantity,
  formatThreeDecimals,
} from '~/kit/figures/formats';
import {
  type ColumnTable,
  type FigureColumn,
  figureColumn,
  serialColumn,
  textColumn,
} from '~/kit/report/list-columns';
import { averagePrice } from '../average-price';
import { type PartyProductKind, type partyProductFigureKeys, partyProductKinds } from './choices';
import type { PartyProductLine } from './lines';
import type { PartyProductSearch } from './route';

type FigureKey = (typeof partyProductFigureKeys)[number];

/**
 * Keyed by side and view, in the order in which the columns stand. The keys are plain strings, so
 * the compiler won't notice a misspelt one: its view would just show no figures.
 */
const FIGURES: Record<string, readonly FigureKey[]> = {
  'party:detail': ['qty', 'ltkg', 'price', 'amount'],
  'party:summary': ['qty', 'returned', 'net', 'ltkg', 'amount', 'netAmount'],
  'party:group': ['ltkg', 'price', 'netAmount'],
  'product:detail': ['qty', 'price', 'amount'],
  'product:summary': ['qty', 'ltkg', 'amount'],
};

/**
 * The printed report uses these words too.
 */
export const partyWords = { sales: 'Customer', purchases: 'Supplier' } as const;

type Shape = Pick<PartyProductSearch, 'view' | 'order' | 'returns'> & {
  /** The column of phones is hidden: paper then tells them beside the names. */
  hidesPhones: boolean;
};

/**
 * Screen and paper share this table; the `paper` parts hold what differs in print.
 */
export function partyProductColumns(
  kind: PartyProductKind,
  { view, order, returns, hidesPhones }: Shape,
): ColumnTable<PartyProductLine> {
  const { side, trade } = partyProductKinds[kind];
  const ofParty = side === 'party';
  const isDetail = view === 'detail';
  const party = partyWords[trade];
  // A pair without an entry, such as `product:group`, gets no figure columns.
  const figures = FIGURES[`${side}:${view}`] ?? [];
  const table = figureColumns(kind, view);
  const product = view === 'group' ? 'Group' : 'Product';
  return {
    serial: serialColumn(),
    item: {
      title: ofParty ? product : party,
      width: 'minmax(14rem, 1fr)',
      fill: true,
      text: line => line.name,
      paper: {
        title: ofParty ? (view === 'group' ? 'Product Group' : 'Product Name') : `${party} Name`,
        minEm: 12,
        maxEm: 24,
        // Joins the phone to the name only in detail, and only where the line has one, so that no
        // name ends in a bare dash.
        value: ({ name, text }) => (hidesPhones && isDetail && text.phone ? `${name} - ${text.phone}` : name),
      },
    },
    type: textColumn('Type', '4.5rem', { muted: true, shown: isDetail && ofParty && returns }),
    area: textColumn('City', '9rem', {
      muted: true,
      shown: !ofParty && order !== 'area',
      paper: { minEm: 5, maxEm: 10 },
    }),
    phone: textColumn('Mobile', '7.5rem', {
      muted: true,
      phone: 'late',
      shown: !ofParty,
      paper: { kind: 'code' },
    }),
    batch: textColumn('Bat.No.', '7rem', {
      muted: true,
      shown: ofParty && isDetail,
      paper: { title: 'Bat.No' },
    }),
    invoice: textColumn('Inv.No.', '7rem', { muted: true, shown: isDetail, paper: { title: 'Inv.No' } }),
    date: textColumn('Inv.Date', '6.5rem', {
      muted: true,
      shown: isDetail,
      // The line keeps the date as it came, because the model compares it to order the bills. It
      // is formatted only here, for display.
      text: line => formatDate(line.text.date),
      paper: { title: ofParty ? 'Inv.Date' : 'Date', kind: 'code' },
    }),
    ...Object.fromEntries(figures.map(key => [key, table[key]])),
  };
}

/**
 * Makes all seven figure columns whatever the view, and the caller takes those it needs. Titles
 * change with the view: `qty` reads Sales or Purch. where returns stand beside it, else Units.
 */
function figureColumns(
  kind: PartyProductKind,
  view: PartyProductSearch['view'],
): Record<FigureKey, FigureColumn<PartyProductLine>> {
  const { side, trade } = partyProductKinds[kind];
  const isSale = trade === 'sales';
  /** Whether returns have columns beside the party's sales. */
  const hasReturns = side === 'party' && view !== 'detail';
  const quantity = (title: string, more: Partial<FigureColumn<PartyProductLine>> = {}) =>
    figureColumn(title, formatReportQuantity, more);
  // `more` is spread last so that a column can undo these defaults, as `price` does with the red
  // colour and the place on phones.
  const amount = (title: string, more: Partial<FigureColumn<PartyProductLine>> = {}) =>
    figureColumn(title, formatReportAmount, {
      ...{ width: '8.5rem', redBelowZero: true, phone: 'main' },
      // Goods whose price nobody knows weren't free.
      isBlank: line => view === 'detail' && line.unpriced > 0,
      ...more,
    });
  return {
    qty: quantity(hasReturns ? (isSale ? 'Sales' : 'Purch.') : 'Units', { redBelowZero: true }),
    returned: quantity('Retns', {
      paper: { value: line => blankZero(formatReportQuantity)(line.figures.returned) },
    }),
    net: quantity('Net', { redBelowZero: true }),
    ltkg: quantity(view === 'detail' ? 'Lts/Kgs' : 'in Lts/Kgs', { format: formatThreeDecimals }),
    price: amount(view === 'group' ? 'Avg.Price' : 'Price', {
      width: '7rem',
      redBelowZero: false,
      phone: undefined,
      summed: view === 'group',
      ...(view === 'group' && {
        sums: { pricedLtkg: line => line.figures.pricedLtkg ?? 0 },
        // A total's price comes from the summed amounts and quantities, since averaging the prices
        // would weigh all groups alike. 10 litres for 1,000 and 30 litres for 6,000 make 7,000
        // over 40, or 175 a litre, while the prices 100 and 200 would average 150. `pricedLtkg`
        // leaves out goods whose amount isn't known.
        ofSums: sums => averagePrice(sums.netAmount, sums.pricedLtkg),
      }),
    }),
    amount: amount(hasReturns ? (isSale ? 'Sale.Amt' : 'Pur. Amt') : 'Amount', {
      bold: !hasReturns,
      sums: { pricedQty: line => line.figures.pricedQty ?? 0 },
    }),
    netAmount: amount(isSale ? 'Net Sales' : 'Net Purch.', { bold: true }),
  };
}
