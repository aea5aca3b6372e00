/*
 * Builds the column table of an outstanding statement for the screen, the phone and paper. The
 * whole set of columns is defined for every kind, and a list of figure keys decides which amounts
 * are shown. The remaining differences between kinds lie in titles, widths and what paper leaves
 * out. The keys must match the figures that the answers put on their lines, or a column stays
 * without its amounts.
 */
import { formatDate } from '@zarvo/values/format';
import { formatAmountOrBlank, formatBalance } from '~/kit/figures/formats';
import { type ColumnTable, type FigureColumn, figureColumn, textColumn } from '~/kit/report/list-columns';
import type { ReportLine } from '~/kit/report/report-view';
import type { OutstandingSearch, outstandingFigureKeys, outstandingSortKeys } from './route';
import type { OutstandingKind } from './variants';

type FigureKey = (typeof outstandingFigureKeys)[number];

type ColumnChoices = Pick<OutstandingSearch, 'summary' | 'balance' | 'aged' | 'days'>;

/**
 * The kinds with a fixed set of figures return first, so the summary counts only for the customer,
 * supplier, representative and category statements. There a summary keeps just the closing
 * balance, on one side if the balance choice names one.
 */
function figuresOf(kind: OutstandingKind, { summary, balance, aged }: ColumnChoices): readonly FigureKey[] {
  if (kind === 'detail') {
    return ['opening', 'sales', 'other_debits', 'cash', 'bank', 'returns', 'other_credits', 'closing'];
  }
  if (kind === 'group' || kind === 'creditors') return ['closing_dr', 'closing_cr'];
  // With only the accounts below the limit asked for, the model drops any line that has an amount
  // above it, so that column would be empty.
  if (kind === 'book-debits') return aged === 'below' ? ['below'] : ['below', 'above'];
  if (!summary) return ['opening', 'debit', 'credit', 'closing_dr', 'closing_cr'];
  if (balance === 'debit') return ['closing_dr'];
  return balance === 'credit' ? ['closing_cr'] : ['closing_dr', 'closing_cr'];
}

export function outstandingColumns(
  kind: OutstandingKind,
  choices: ColumnChoices,
): ColumnTable<ReportLine, (typeof outstandingSortKeys)[number]> {
  const { balance, aged, days } = choices;
  const shown = figuresOf(kind, choices);
  const isPlain = kind === 'group' || kind === 'creditors';
  // The extra settings are spread last and override the defaults. Closing figures are bold and
  // come first on a phone, other figures come late, and those of book debits leave the phone
  // setting undefined.
  const figure = (key: FigureKey, title: string, more: Partial<FigureColumn<ReportLine>> = {}) =>
    figureColumn(title, formatAmountOrBlank, {
      width: '8rem',
      shown: shown.includes(key),
      phone: key.startsWith('closing') ? 'main' : kind === 'book-debits' ? undefined : 'late',
      bold: key.startsWith('closing'),
      ...more,
    });
  // Opening and closing are signed, so they need the balance format in one column, unlike the
  // split sides.
  const balanceColumn = { width: '9rem', format: formatBalance };
  /** Which of the two columns of sides paper has: a statement of one side has one. */
  const side = (isOther: boolean) => {
    // Applies to the creditors' print alone. For debit, closing_dr is printed under the title
    // Amount and closing_cr is left off the paper; for credit or unsecured it is the other way
    // round. With all balances both columns keep their usual titles.
    if (kind !== 'creditors' || balance === 'all') return {};
    return { paper: isOther ? (false as const) : { title: 'Amount' } };
  };
  const accountTitle = kind === 'creditors' ? 'A/c Name' : 'Account';
  return {
    date: {
      ...textColumn('Tr.Date', '6.5rem', { shown: kind === 'book-debits' }),
      text: line => formatDate(line.text.date),
      // Sorts by the timestamp, as the formatted date wouldn't sort in time order. Lines without
      // one rank as 0.
      rank: line => line.figures.date ?? 0,
      paper: { title: 'Tran.Dt', kind: 'code' },
    },
    name: {
      title: isPlain ? 'A/c Name' : kind === 'supplier' ? 'Supplier Name' : 'Customer Name',
      width: 'minmax(14rem, 1fr)',
      fill: true,
      text: line => line.name,
      paper: {
        title: kind === 'book-debits' || kind === 'detail' ? 'Customer Name' : accountTitle,
        minEm: 14,
      },
    },
    mobile: textColumn('Mobile', '7rem', {
      shown: kind !== 'group' && kind !== 'book-debits' && kind !== 'detail',
      phone: 'late',
      paper: { title: 'Mobile No.', kind: 'code' },
    }),
    opening: figure('opening', 'Op.Bal', {
      ...balanceColumn,
      ...(kind !== 'detail' && { paper: { title: 'Opening Balance' } }),
    }),
    debit: figure('debit', 'Tr.Debit'),
    credit: figure('credit', 'Tr.Credit'),
    sales: figure('sales', 'Sales'),
    other_debits: figure('other_debits', 'O.Debit'),
    cash: figure('cash', 'Cash Rec', { paper: { title: 'Cash' } }),
    bank: figure('bank', 'Bank Rec', { paper: { title: 'Bank' } }),
    returns: figure('returns', 'Sal.Ret', { paper: { title: 'Sl.Ret.' } }),
    other_credits: figure('other_credits', 'O.Credit'),
    closing: figure('closing', 'Cl.Balance', balanceColumn),
    closing_dr: figure('closing_dr', isPlain ? 'Debit' : 'Cl.Debit', side(balance !== 'debit')),
    closing_cr: figure('closing_cr', isPlain ? 'Credit' : 'Cl.Credit', side(balance === 'debit')),
    below: figure('below', `Below ${aged === 'below' ? 'to ' : ''}${days} days`, {
      width: '9.5rem',
      paper: { title: `Below ${aged === 'below' ? 'to ' : ''}${days} Days` },
    }),
    above: figure('above', `Above ${days} days`, {
      width: '9.5rem',
      paper: { title: `Above ${days} Days` },
    }),
  };
}
