/*
 * Describes the columns of a stock ledger once, for the screen and for paper. The table maps a key
 * to a column, and the cell functions read the line by that key, so keys must agree with the
 * fields of the line and its figures. For paper the same table is taken apart and put together in
 * another order, and the totals are split over two closing lines.
 */
import { counted, formatDate } from '@zarvo/values/format';
import {
  type ColumnTable,
  type FigureColumn,
  paperColumns,
  type TextColumn,
} from '~/kit/report/list-columns';
import type { PrintedList, ReportPaper } from '~/kit/report/list-prints';
import { dateRangeLine } from '~/kit/report/print/print-model';
import type { StockFigureKey } from '../stock-choices';
import { formatStockQuantity } from '../stock-figures';
import type { StockLedgerSearch, stockLedgerHideable } from '../stock-ledger-search';
import type { StockLedgerLine, StockLedgerView } from './model';

type TextKey = 'date' | (typeof stockLedgerHideable)[number];

interface LedgerColumnChoices {
  /**
   * When true, purchases, sales returns, sales, purchase returns and damage have columns of their
   * own; when false, the sums inward and outward stand in their place.
   */
  returns: boolean;
  /**
   * The column of particulars is hidden. It stays in its place all the same, since the label of the opening stands in
   * it, too.
   */
  hidesParticulars: boolean;
}

export function stockLedgerColumns(
  choices: LedgerColumnChoices,
): ColumnTable<StockLedgerLine, TextKey | StockFigureKey> {
  const { returns, hidesParticulars } = choices;
  const batchColumn = (title: string, width: string, paper: string): TextColumn<StockLedgerLine> => ({
    title,
    width,
    phone: 'late',
    // One builder serves three columns and learns which it is from the key, so they must stay
    // under batch, mfg and exp in the table.
    text: (line, key) => String(line[key as 'batch' | 'mfg' | 'exp']),
    paper: { title: paper, kind: 'code' },
  });
  return {
    date: {
      title: 'Date',
      width: '6.25rem',
      // The opening line does carry a date, the start of the period, but isn't an entry of that
      // day, so its cell stays blank.
      text: line => (line.kind === 'opening' ? '' : formatDate(line.date)),
      paper: { kind: 'code' },
    },
    opening: figure('Opening', 'Open.Stock'),
    particulars: {
      title: 'Particulars',
      width: 'minmax(12rem, 1fr)',
      fill: true,
      staysInPlace: true,
      text: line => (hidesParticulars && line.kind === 'line' ? '' : line.particulars),
      paper: { minEm: 10, maxEm: 24 },
    },
    bill: {
      title: 'Bill no',
      width: '6.5rem',
      text: line => line.bill,
      paper: { title: 'Inv.No', kind: 'code' },
    },
    purchases: figure('Purchases', 'Purchase Qty', returns),
    salesReturns: figure('Sales ret.', 'Sales Retns', returns),
    inward: figure('Inward', 'Inward Qty', !returns),
    total: figure('Total', returns ? 'Total Qty' : 'Total Stock'),
    sales: figure('Sales', 'Sales Qty', returns),
    purchaseReturns: figure('Pur. ret.', 'Purch. Retns', returns),
    damage: figure('Damage', 'Leaks', returns),
    outward: figure('Outward', 'Outward Qty', !returns),
    closing: { ...figure('Closing', 'Closing Stock'), bold: true, redBelowZero: true, phone: 'main' },
    batch: batchColumn('Batch', '6rem', 'Bat.No.'),
    mfg: batchColumn('Mfg', '6rem', 'Mfg Date'),
    exp: batchColumn('Exp', '6rem', 'Exp Date'),
  };
}

/**
 * Typed as plain strings so that includes takes any column key, while satisfies still has the
 * compiler check that these are stock figures.
 */
const STANDING: readonly string[] = ['opening', 'total', 'closing'] satisfies StockFigureKey[];

/** A column of quantities. The line of the opening has only those that stood there before the first entry. */
function figure(title: string, paper: string, shown = true): FigureColumn<StockLedgerLine> {
  return {
    title,
    width: '5.25rem',
    shown,
    figure: (line, key) => line.figures[key as StockFigureKey],
    format: quantity => formatStockQuantity(quantity, 'units'),
    // The opening line holds 0 for its movements, which would read as entries of nothing. They are
    // left blank there, whereas a 0 on an entry is printed.
    isBlank: (line, key) => line.kind === 'opening' && !STANDING.includes(key),
    paper: { title: paper },
  };
}

interface LedgerPaper {
  search: StockLedgerSearch;
  view: StockLedgerView;
  name: string;
  /** The item's page in the stock register. */
  page: string;
}

export function stockLedgerPaper(
  { rows, filled, total }: Pick<PrintedList<StockLedgerLine>, 'rows' | 'filled' | 'total'>,
  table: ReturnType<typeof stockLedgerColumns>,
  { search, view, name, page }: LedgerPaper,
): ReportPaper {
  // Paper wants the batch columns before the quantities, though the screen has them last. Taking
  // the named columns out leaves the quantities in movements, in their table order, to be spread
  // after them. A new text column must be named here too, or it lands among the quantities.
  const { date, opening, particulars, bill, batch, mfg, exp, ...movements } = table;
  // The opening already stands in the heading line, and the closing gets a line of its own below
  // the total, so neither belongs in the row of sums.
  const { opening: _, closing, ...moved } = total.values;
  const opened = `Opening Stock : ${formatStockQuantity(view.opening, 'units')}`;
  return {
    title: `${name.toUpperCase()}  STOCK REGISTER`,
    about: name,
    lines: [
      {
        label: dateRangeLine(search.start_date, search.end_date).replace('Date Range', 'Date From'),
        value: page ? `${opened}   Page No : ${page}` : opened,
      },
    ],
    choices: [
      search.mode === 'summary' ? 'Summary (sales per day)' : 'Bill wise',
      search.returns ? 'Returns in own columns' : 'Inward / outward',
    ],
    columns: paperColumns(
      { date, opening, particulars, bill, batch, mfg, exp, ...movements },
      { ...search, filled },
      rows,
    ),
    totals: [
      { label: `Total · ${counted(view.movements, 'entry')}`, values: moved },
      { label: 'Closing Stock', values: { closing: closing ?? '' } },
    ],
  };
}
