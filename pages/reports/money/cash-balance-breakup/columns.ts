/*
 * Defines the columns of the cash balance breakup: a name and four money figures. The chosen view
 * changes just the name column, its title and its width on paper. The money columns start from
 * amount, which balance then adapts for opening and closing.
 */
import { formatAmountOrBlank, formatBalance, formatFixedAmount } from '~/kit/figures/formats';
import type { ColumnTable, FigureColumn } from '~/kit/report/list-columns';
import type { BreakupRow } from './model';
import type { CashBreakupSearch } from './route';

type BreakupFigure = 'opening' | 'receipts' | 'payments' | 'closing';

export function cashBreakupColumns(
  view: CashBreakupSearch['view'],
): ColumnTable<BreakupRow, 'name' | BreakupFigure> {
  return {
    name: {
      title: view === 'day' ? 'Date' : 'Month & Year',
      width: '11rem',
      fill: true,
      text: row => row.name,
      paper: view === 'day' ? { minEm: 6, maxEm: 14 } : { minEm: 10, maxEm: 14 },
    },
    opening: balance('opening', 'Op.Balance', 'Opening'),
    receipts: amount('receipts', 'Receipts'),
    payments: amount('payments', 'Payments'),
    closing: {
      ...balance('closing', 'Cl.Balance', 'Closing'),
      bold: true,
      redBelowZero: true,
      phone: 'main',
    },
  };
}

/**
 * The spread must come first, since format and paper replace what amount has set.
 */
function balance(key: BreakupFigure, title: string, printTitle: string): FigureColumn<BreakupRow> {
  return { ...amount(key, title), format: formatBalance, paper: { title: printTitle, comfortEm: 11 } };
}

/**
 * The key serves as the row's field and also picks the format of the total, because the totals of
 * opening and closing are balances and those of receipts and payments are sums.
 */
function amount(key: BreakupFigure, title: string): FigureColumn<BreakupRow> {
  return {
    title,
    width: '10rem',
    figure: row => row[key],
    format: formatAmountOrBlank,
    formatTotal: key === 'receipts' || key === 'payments' ? formatFixedAmount : formatBalance,
    paper: { comfortEm: 11 },
  };
}
