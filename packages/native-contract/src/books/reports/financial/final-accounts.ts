import * as z from 'zod/mini';
import { endpoint } from '../../../endpoint';
import { taxMode } from '../report-query';
import type { UnvaluedStock } from '../stock/unvalued-stock';

export type FinalAccountsEntryKind =
  | 'account'
  | 'closing_stock'
  | 'gross_profit'
  | 'gross_loss'
  | 'net_result'
  | 'trade_debtors'
  | 'trade_creditors'
  | 'other_debtors'
  | 'other_creditors';

/** One line of a statement; its amount stands on one side. */
export interface FinalAccountsEntry {
  kind: FinalAccountsEntryKind;
  /** Empty for all that is no single account. */
  account_id: string;
  account_name: string;
  /** The account's type; empty for all that is no single account. */
  category: string;
  debit: number;
  credit: number;
}

export interface ProfitAndLossEntry {
  account_id: string;
  account_name: string;
  particulars: string;
  amount: number;
}

/** Opening stock whose goods are worth another amount than its accounts have: the result is wrong by the difference. */
export interface UnbookedOpeningStock {
  /** The account "Opening Stock", of several the first; empty without one. */
  account_id: string;
  /**
   * What the accounts have on the day, all together, with what those for closing stock opened with; below zero in credit.
   */
  booked: number;
  /** What the goods are worth. */
  value: number;
  /** With which opening balance of the account the two agree; none where the year before this one tells it. */
  opening_balance: number | null;
}

/** What a reader has to know of the stock behind a profit. */
export interface StockNotes {
  /** What the closing stock's value leaves out; nothing of a typed one. */
  unvalued_stock?: UnvaluedStock | undefined;
  /** The closing stock counts on another tax basis than the books do, and makes the profit larger by so much. */
  other_basis?: { basis: 'inclusive' | 'exclusive'; profit: number } | undefined;
  /** Closing stock that an entry has booked, too: the profit has it twice. */
  booked_closing_stock?: number | undefined;
  unbooked_opening_stock?: UnbookedOpeningStock | undefined;
}

/** Of profit and loss, one is 0. */
export interface ProfitAndLoss extends StockNotes {
  indirect_expenses: ProfitAndLossEntry[];
  indirect_incomes: ProfitAndLossEntry[];
  gross_profit: number;
  gross_loss: number;
  net_profit: number;
  net_loss: number;
  closing_stock: number;
}

/** The day belongs to the statement. */
export const asOnQuery = {
  as_on_date: z.iso.date(),
  /** Typed by the user; without it, the stock is valued. */
  closing_stock: z.optional(z.coerce.number()),
};

const query = z.object({ ...asOnQuery, tax_mode: taxMode });

/** A trading account or a balance sheet. */
export interface FinalAccounts extends StockNotes {
  entries: FinalAccountsEntry[];
  closing_stock: number;
}

/** How the books count their stock: what a statement begins with. */
export const getStockBasis = endpoint('GET', '/api/zarvo/financial-reports/stock-basis').answers<{
  data: 'inclusive' | 'exclusive';
}>();

export const getTradingAccount = endpoint('GET', '/api/zarvo/financial-reports/trading-account', {
  query,
}).answers<{ data: FinalAccounts }>();

export const getProfitAndLoss = endpoint('GET', '/api/zarvo/financial-reports/profit-and-loss', {
  query,
}).answers<{ data: ProfitAndLoss }>();

export const getBalanceSheet = endpoint('GET', '/api/zarvo/financial-reports/balance-sheet', {
  query,
}).answers<{ data: FinalAccounts }>();
