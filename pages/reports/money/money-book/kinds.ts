export const moneyBookFigures = ['receipt', 'credit', 'debit', 'payment'] as const;
export type MoneyFigure = (typeof moneyBookFigures)[number];
export type MoneyFigures = Record<MoneyFigure, number>;

interface FigureTitles {
  key: MoneyFigure;
  title: string;
  /** The title on paper; without it, that of the screen. */
  printTitle?: string;
}

interface MoneyBookShape {
  figures: readonly FigureTitles[];
  /** How many of the figures stand before the account. */
  lead: number;
  printOrder: readonly MoneyFigure[];
  /** The columns in which balances, and what moves them, stand; a book without balances has none. */
  sides?: { debit: MoneyFigure; credit: MoneyFigure };
  /** The lines stand under a heading for each day. */
  byDay: boolean;
  /** The heading of a day bears the balance that it begins with. */
  dayOpening?: boolean;
  /** Each day ends with its totals; "folded" adds the day's opening on its side. */
  dayTotals?: 'plain' | 'folded';
  dayClose?: boolean;
  /** The list begins with the opening balance of the book. */
  openingLine?: boolean;
}

const FOUR_COLUMNS = {
  figures: [
    { key: 'receipt', title: 'Receipts' },
    { key: 'credit', title: 'Credit' },
    { key: 'debit', title: 'Debit' },
    { key: 'payment', title: 'Payments' },
  ],
  lead: 2,
  printOrder: moneyBookFigures,
  byDay: true,
} as const satisfies MoneyBookShape;

const WITH_CASH = {
  ...FOUR_COLUMNS,
  sides: { debit: 'receipt', credit: 'payment' },
  dayOpening: true,
  dayTotals: 'folded',
  dayClose: true,
} as const satisfies MoneyBookShape;

export type MoneyBookKind = 'cash' | 'bank' | 'four' | 'cashday' | 'bills' | 'journal';

/** How the six books are laid out. */
export const moneyBookKinds: Record<MoneyBookKind, MoneyBookShape> = {
  cash: {
    figures: [
      { key: 'receipt', title: 'Receipt', printTitle: 'Debit' },
      { key: 'payment', title: 'Payment', printTitle: 'Credit' },
    ],
    lead: 0,
    printOrder: ['payment', 'receipt'],
    sides: { debit: 'receipt', credit: 'payment' },
    byDay: true,
    dayTotals: 'plain',
    dayClose: true,
    openingLine: true,
  },
  bank: {
    figures: [
      { key: 'debit', title: 'Debit' },
      { key: 'credit', title: 'Credit' },
    ],
    lead: 0,
    printOrder: ['credit', 'debit'],
    sides: { debit: 'debit', credit: 'credit' },
    byDay: false,
    openingLine: true,
  },
  four: WITH_CASH,
  cashday: WITH_CASH,
  bills: { ...FOUR_COLUMNS, dayTotals: 'plain' },
  journal: {
    figures: [
      { key: 'credit', title: 'Credit' },
      { key: 'debit', title: 'Debit' },
    ],
    lead: 0,
    printOrder: ['credit', 'debit'],
    byDay: true,
  },
};
